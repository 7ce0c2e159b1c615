import { ElConfigProvider } from 'element-plus'
import { type App, type Component, createApp, h, type Plugin } from 'vue'
import { installI18n } from '@/locales'
import { store } from '@/locales/localeStore'
import { kitConfig } from './kitConfig'
import { type IWindowControl, windowControlKey } from './windowControl'

interface MountModalOptions {
  /** Runs after the view has been taken down. */
  onClosed?: () => void
  /** Lets the view's navigation move the main page. */
  withRouter?: boolean
  /** Installs or provides more on the view's application before it is mounted. */
  setup?: (app: App) => void
}

const openViews = new Set<() => void>()

let mainRouter: Plugin | undefined
/** The router knows the pages, which know this file: it is handed over once it exists. */
export const setModalRouter = (router: Plugin): void => {
  mainRouter = router
}

let mainWindowControl: IWindowControl | undefined
export const setModalWindowControl = (windowControl: IWindowControl): void => {
  mainWindowControl = windowControl
}

/** What a sign-in has opened ends with it. */
export const closeMountedApps = (): void => {
  for (const close of [...openViews]) close()
}

/** Opens a view apart from the page's own tree and returns what closes it; the view gets the same as `closeDialog`. */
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
