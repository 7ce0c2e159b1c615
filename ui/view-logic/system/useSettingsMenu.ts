import { computed, onActivated } from 'vue'
import { useI18n } from 'vue-i18n'
import { useRoute, useRouter } from 'vue-router'
import type { FlatSidebarMenuGroup } from '@/components/layout/flatSidebarMenu'
import { useSysConfigStore } from '@/store/sysConfigStore'
import { useNarrowLayout } from '@/view-logic/platform/useNarrowLayout'

interface Entry {
  /** Also the last part of the label's catalogue key. */
  key: string
  path: string
  name: string
  icon: string
}

const entry = (key: string, path: string, name: string, icon: string): Entry => ({
  key,
  path: `/index/system/${path}`,
  name,
  icon,
})

const ACCOUNT = [
  entry('profile', 'user', 'sys-user', 'icon-t-yonghu'),
  entry('password', 'pwd', 'pwd', 'icon-t-mima'),
  entry('devices', 'devices', 'devices', 'icon-t-shizhong'),
]
const PREFERENCES = [
  entry('language', 'language', 'language', 'icon-t-diqiu1'),
  entry('chat', 'setting', 'setting', 'icon-t-yanjing_xianshi_o'),
  entry('theme', 'theme', 'theme', 'icon-t-biaoqing1'),
  entry('info', 'info', 'info', 'icon-t-xinxi'),
]
const LOGS = [
  entry('loginLog', 'loginLog', 'loginLog', 'icon-t-rili'),
  entry('operLog', 'operLog', 'operLog', 'icon-t-tongji'),
]
const SUPERVISION = [
  entry('message', 'message', 'messageQuery', 'icon-t-liaotian'),
  entry('sensitive', 'sensitiveWord', 'sensitiveWord', 'icon-t-gongjuxiang'),
]
const MCP = [entry('mcpClient', 'mcpClient', 'mcpClient', 'icon-t-xunchaguanli')]

/** The settings menu, filtered by the user's rights. Opens the first page if none is open. */
export function useSettingsMenu() {
  const { t } = useI18n()
  const route = useRoute()
  const router = useRouter()
  const config = useSysConfigStore()
  const { isNarrow } = useNarrowLayout()

  const buildAdminMenuItems = (): Entry[] => [
    ...(config.hasPermission('tiq:server:log') ? LOGS : []),
    ...(config.hasPermission('tiq:plugin:system') ? SUPERVISION : []),
    ...(config.sysConfig.showMcp ? MCP : []),
  ]

  const show = (entries: Entry[]) =>
    entries.map(({ key, path, name, icon }) => ({
      key,
      icon,
      to: path,
      label: t(`sys.menu.${key}`),
      active: route.name === name,
    }))

  const groups = computed<FlatSidebarMenuGroup[]>(() => {
    const admin = show(buildAdminMenuItems())
    return [
      { key: 'account', items: show(ACCOUNT) },
      { key: 'preferences', showSpacerBefore: true, items: show(PREFERENCES) },
      ...(admin.length ? [{ key: 'admin', showDividerBefore: true, items: admin }] : []),
    ]
  })

  onActivated(async () => {
    await config.loadData()
    // The user may have left the settings during the request.
    if (!route.matched.some(({ name }) => name === 'systemBox')) return
    if (isNarrow.value && route.name === 'systemBox') return
    const items = groups.value.flatMap((group) => group.items)
    const [first] = items
    if (first?.to && !items.some((item) => item.active)) await router.push(first.to)
  })

  return { groups }
}
