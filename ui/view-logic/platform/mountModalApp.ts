import { ElConfigProvider } from 'element-plus'
import { type App, type Component, createApp, h, type Plugin } from 'vue'
import { installI18n } from '@/locales'
import { store } from '@/locales/localeStore'
import { kitConfig } from './kitConfig'
import { type IWindowControl, windowControlKey } from './windowControl'

interface MountModalOptions {
  /** Called after the view was unmounted. */
  onClosed?: () => void
  /** Installs the main page's router. */
  withRouter?: boolean
  /** Called before the application is mounted, for more plug-ins or injections. */
  setup?: (app: App) => void
}

const openViews = new Set<() => void>()

let mainRouter: Plugin | undefined
/** Set by `core.ts`: importing the router here would be circular. */
export const setModalRouter = (router: Plugin): void => {
  mainRouter = router
}

let mainWindowControl: IWindowControl | undefined
export const setModalWindowControl = (windowControl: IWindowControl): void => {
  mainWindowControl = windowControl
}

/** Closes all views at sign-out. */
export const closeMountedApps = (): void => {
  for (const close of [...openViews]) close()
}

/** Mounts a view in a Vue application of its own. Returns a function that closes it; the view gets it as `closeDialog`. */
export function mountModalApp(
  component: Component,
  props: Record<string, unknown> = {},
  { onClosed, withRouter = false, setup }: MountModalOptions = {},
): () => void {
  const host = document.body.appendChild(document.createElement('div'))
  const closeDialog = (): void => {
    if (openViews.delete(closeDialog)) app.unmount()
    host.remove()
    onClosed?.()
  }
  const app = createApp({
    name: 'ModalApp',
    render: () => h(ElConfigProvider, kitConfig, () => h(component, { ...props, closeDialog })),
  })
  app.use(store)
  installI18n(app)
  if (withRouter && mainRouter) app.use(mainRouter)
  if (mainWindowControl) app.provide(windowControlKey, mainWindowControl)
  setup?.(app)
  openViews.add(closeDialog)
  try {
    app.mount(host)
  } catch (error) {
    openViews.delete(closeDialog)
    host.remove()
    throw error
  }
  return closeDialog
}
