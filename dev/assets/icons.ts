// Writes ui/assets/icons/icons.css from the installed lucide-static set: tsx dev/assets/icons.ts
// Menus, plug-ins and tables refer to icons by class, so keep the class when you change an icon.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

const ICONS = {
  'icon-file': 'file',
  'icon-folder': 'folder',
  'icon-folder-add': 'folder-plus',
  'icon-upload': 'upload',
  'icon-t-1-18youjianxitong': 'mail',
  'icon-t-24gl-fileText': 'file-text',
  'icon-t-24gl-minimization': 'minus',
  'icon-t-PC-Excel': 'monitor',
  'icon-t-a-306686312': 'list-ordered',
  'icon-t-add': 'plus',
  'icon-t-aixin': 'heart',
  'icon-t-bars1': 'panel-right',
  'icon-t-biaoqing1': 'smile',
  'icon-t-bumen': 'building-2',
  'icon-t-caogaoxiang1': 'file-pen-line',
  'icon-t-check-item': 'list-checks',
  'icon-t-close': 'x',
  'icon-t-daohang': 'map-pin',
  'icon-t-daohang1': 'map-pin',
  'icon-t-delete1': 'trash-2',
  'icon-t-dianhua': 'phone',
  'icon-t-dianyingshipin': 'clapperboard',
  'icon-t-diqiu1': 'globe',
  'icon-t-duihuaxinxi': 'messages-square',
  'icon-t-edit': 'pencil',
  'icon-t-edit1': 'square-pen',
  'icon-t-f00c': 'minus',
  'icon-t-fajianxiang': 'send',
  'icon-t-fanhui': 'chevron-left',
  'icon-t-fenxiang': 'forward',
  'icon-t-gengduo': 'ellipsis',
  'icon-t-gongjuxiang': 'toolbox',
  'icon-t-gongjuxiang1': 'files',
  'icon-t-guanbi': 'phone-off',
  'icon-t-guanbi1': 'x',
  'icon-t-haoyou': 'user-round-plus',
  'icon-t-icon-test': 'bell-off',
  'icon-t-icon_xinyong_xianxing_jijin-284': 'network',
  'icon-t-jielong': 'list-ordered',
  'icon-t-liaotian': 'message-circle',
  'icon-t-mic_off': 'mic-off',
  'icon-t-mic_on': 'mic',
  'icon-t-mima': 'key-round',
  'icon-t-phone': 'smartphone',
  'icon-t-quanbu': 'grid-2x2',
  'icon-t-quanbu1': 'layout-grid',
  'icon-t-quanping_o': 'maximize',
  'icon-t-qunzhong': 'users-round',
  'icon-t-qunzu': 'users-round',
  'icon-t-record_off': 'circle-dot',
  'icon-t-record_on': 'circle-stop',
  'icon-t-right': 'chevron-right',
  'icon-t-rili': 'calendar-days',
  'icon-t-share': 'screen-share',
  'icon-t-shezhi': 'settings',
  'icon-t-shipin': 'video',
  'icon-t-shipin1': 'video',
  'icon-t-shipin2': 'clapperboard',
  'icon-t-shipinhuiyi': 'presentation',
  'icon-t-shipintonghua1': 'video',
  'icon-t-shizhong': 'clock',
  'icon-t-shoucang': 'star',
  'icon-t-shoujianxiang': 'inbox',
  'icon-t-sousuo': 'search',
  'icon-t-speaker_off': 'volume-x',
  'icon-t-speaker_on': 'volume-2',
  'icon-t-tianjiayonghu': 'user-round-plus',
  'icon-t-tongji': 'chart-column',
  'icon-t-tupian1': 'image',
  'icon-t-tupian2': 'image',
  'icon-t-video_off': 'video-off',
  'icon-t-video_on': 'video',
  'icon-t-weibiaoti2': 'log-out',
  'icon-t-wenjian': 'file',
  'icon-t-wenjianjia': 'folder-tree',
  'icon-t-wj-wjj': 'folder',
  'icon-t-wode': 'user-round',
  'icon-t-xiala': 'chevron-down',
  'icon-t-xiaoxitixingchuangkoudanchufangshi': 'copy',
  'icon-t-xiazai': 'download',
  'icon-t-xieyoujian': 'mail-plus',
  'icon-t-xinxi': 'info',
  'icon-t-xunchaguanli': 'plug',
  'icon-t-yanjing_xianshi_o': 'eye',
  'icon-t-yk_fangkuai': 'square',
  'icon-t-yonghu': 'user-round',
  'icon-t-yuyin': 'audio-lines',
  'icon-t-yuyintonghua': 'phone',
  'icon-t-yuyintonghua-jieru': 'phone-call',
  'icon-t-yuyintonghua-jujie': 'phone-missed',
}

const pictures = join(import.meta.dirname, '../../node_modules/lucide-static/icons')

// CSS masks need only the shapes: replaces the attributes of <svg> with one short group.
function mask(picture: string): string {
  const shapes = readFileSync(join(pictures, `${picture}.svg`), 'utf8')
    .replace(/^[\s\S]*?<svg[\s\S]*?>/, '')
    .replace('</svg>', '')
    .replace(/\s*\n\s*/g, '')
    .replaceAll(' />', '/>')
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24" fill="none" stroke="#000" stroke-width="2" stroke-linecap="round" stroke-linejoin="round">${shapes}</svg>`
  return `url("data:image/svg+xml,${svg.replaceAll('"', "'").replaceAll('#', '%23').replaceAll('<', '%3C').replaceAll('>', '%3E')}")`
}

const rules = Object.entries(ICONS).map(([name, picture]) => `.${name} {\n  --icon: ${mask(picture)};\n}\n`)

const css = `/* Written by dev/assets/icons.ts. */
.iconfont {
  display: inline-block;
  flex: none;
  width: 1em;
  height: 1em;
  vertical-align: -0.125em;
  background: currentColor;
  /* Without an icon class there is nothing to see, not a filled square. */
  mask: var(--icon, linear-gradient(transparent, transparent)) center / contain no-repeat;
}

@media (forced-colors: active) {
  .iconfont {
    background: CanvasText;
  }
}

${rules.join('\n')}`

const target = join(import.meta.dirname, '../../ui/assets/icons')
mkdirSync(target, { recursive: true })
writeFileSync(join(target, 'icons.css'), css)
