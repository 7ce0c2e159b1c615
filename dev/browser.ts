import { spawnSync } from 'node:child_process'
import { existsSync } from 'node:fs'

const { env } = process
const PACKAGES = ['chromium', 'fonts-noto-cjk']
const PLACES = [
  '/usr/bin/chromium',
  '/usr/bin/chromium-browser',
  '/usr/bin/google-chrome',
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
]

const findBrowser = (): string | undefined => PLACES.find(existsSync)

/** Without such a font Chinese is drawn as empty boxes. */
const hasChineseFont = (): boolean =>
  process.platform !== 'linux' || spawnSync('fc-list', [':lang=zh'], { encoding: 'utf8' }).stdout?.trim() !== ''

const isDebianRoot = (): boolean => process.getuid?.() === 0 && existsSync('/usr/bin/apt-get')

/** Sees to Chromium and a Chinese font; whatever starts later finds the browser in CHROMIUM. */
export function prepareBrowser(): void {
  if (env.CHROMIUM) {
    if (existsSync(env.CHROMIUM)) return
    throw new Error(`CHROMIUM names ${env.CHROMIUM}, where no browser is.`)
  }
  if (isDebianRoot() && !(findBrowser() && hasChineseFont())) {
    console.log(`Installing ${PACKAGES.join(' and ')} ...`)
    const options = { stdio: 'ignore', env: { ...env, DEBIAN_FRONTEND: 'noninteractive' } } as const
    spawnSync('apt-get', ['update'], options)
    spawnSync('apt-get', ['install', '-y', ...PACKAGES], options)
  }
  env.CHROMIUM = findBrowser()
  if (!env.CHROMIUM) throw new Error('No browser was found: install Chromium, or name another in CHROMIUM.')
}
