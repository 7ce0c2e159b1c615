import { afterEach, beforeEach, vi } from 'vitest'
import { page } from 'vitest/browser'
import { createApp, h } from 'vue'
import { createMemoryHistory, createRouter, type RouteRecordRaw, type Router, RouterView } from 'vue-router'
import '@/assets/styles/theme.css'
import '@/assets/styles/base.css'
import { FetchRequest } from '@/api/FetchRequest'
import { installI18n } from '@/locales'
import { ensureLocaleStore, store } from '@/locales/localeStore'
import { type IWindowControl, windowControlKey } from '@/view-logic/platform/windowControl'
import { useMailStore } from '../store/mailStore'

type Answer = unknown | (() => unknown)

export const button = (name: string) => page.getByRole('button', { name, exact: true })

/** Mounts the mail pages alone, with a mock server whose responses the test sets. */
export function startMailPages(routes: RouteRecordRaw[]) {
  /** The responses by call, such as "GET /inbox". */
  const answers: Record<string, Answer> = {}
  /** The requests, each with its body. */
  const calls: string[] = []
  let unmount = (): void => {}

  beforeEach(async () => {
    await page.viewport(1000, 600)
    ensureLocaleStore().setLocale('en-US')
    calls.length = 0
    for (const call of Object.keys(answers)) delete answers[call]
    answers['GET /unread/count'] = 3
    vi.spyOn(console, 'error').mockReturnValue()
    vi.spyOn(FetchRequest, 'request').mockImplementation(async (path, body, method) => {
      const [address] = path.replace('/tiq/plugin/tiqmail', '').split('?')
      calls.push([method, address, body].filter(Boolean).join(' '))
      const answer = answers[`${method} ${address}`]
      return typeof answer === 'function' ? answer() : answer
    })
  })
  afterEach(() => {
    unmount()
    useMailStore().resetState()
    vi.clearAllMocks()
  })

  return {
    answers,
    calls,
    async open(path: string): Promise<Router> {
      const router = createRouter({
        history: createMemoryHistory(),
        routes: [{ path: '/', component: RouterView }, ...routes],
      })
      await router.push(`/index/tiqmail/${path}`)
      const app = createApp(() => h(RouterView))
      app.use(store).use(router)
      installI18n(app)
      app.provide(windowControlKey, { isWeb: true } as IWindowControl)
      const place = document.body.appendChild(document.createElement('div'))
      place.style.height = '600px'
      app.mount(place)
      unmount = () => {
        unmount = () => {}
        app.unmount()
        place.remove()
      }
      return router
    },
  }
}
