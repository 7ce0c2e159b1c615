/*
 * Controls one Chromium page for a window and carries messages between the shell and the scripts
 * in that page. Commands wait for the session promise, which resolves only after prepare() has set
 * up listeners, the toShell binding and the script for new documents. Calls of toShell arrive in
 * receive(), and tell() answers by evaluating a call of fromShell. loadURL() waits until follow()
 * has seen the new document load.
 */
import { EventEmitter, once } from 'node:events'
import { readFileSync } from 'node:fs'
import type { BrowserWindowConstructorOptions } from 'electron'
import { headless, type Page } from './chromium'
import { ask } from './events'
import { ipcMain } from './ipc'
import { box, type FromPage, type ToPage, unbox } from './messages'
import { type PageSettings, pageSide } from './pageSide'
import { grantPermissions } from './permissions'
import type { Session } from './protocol'
import { fillStorage } from './storage'

type OpenHandler = (details: { url: string }) => {
  action: 'deny' | 'allow'
  overrideBrowserWindowOptions?: BrowserWindowConstructorOptions
}

/** The page of a window. Exchanges messages with it over Chromium's debugging protocol. */
export class WebContents extends EventEmitter {
  /**
   * Kept up to date by Page.frameNavigated, so getURL() can answer synchronously.
   */
  readonly mainFrame = { url: '', parent: null }
  private readonly session: Promise<Session>
  /**
   * Requests of the page to open a window are denied until a handler is set.
   */
  private openHandler: OpenHandler = () => ({ action: 'deny' })
  /**
   * Loader id of the last document that finished loading, which navigate() compares with its own.
   */
  private loadedDocument = ''
  /**
   * True while Page.navigate is pending. It tells a 'beforeunload' caused by loadURL() from one
   * caused by closing the window.
   */
  private isLoading = false

  constructor(
    readonly id: number,
    page: Promise<Page>,
    preload: string | undefined,
  ) {
    super()
    this.session = page.then(({ session }) => this.prepare(session, preload))
  }

  getURL = (): string => this.mainFrame.url

  /** Not needed: the page can be inspected through the debugging port. */
  openDevTools(): void {}

  setWindowOpenHandler(handler: OpenHandler): void {
    this.openHandler = handler
  }

  send(name: string, ...values: unknown[]): void {
    void this.tell({ is: 'event', name, values: values.map(box) })
  }

  async loadURL(url: string): Promise<void> {
    const session = await this.session
    // Comes before the navigation, so that the page's first scripts already run with the
    // permissions.
    await grantPermissions(url)
    await fillStorage(session, () => this.navigate(session, url))
  }

  /** Chromium runs the editing commands of a key event, whatever the key is. */
  paste(): void {
    void this.session
      .then((session) => session.send('Input.dispatchKeyEvent', { type: 'keyDown', commands: ['paste'] }))
      .catch(console.error)
  }

  async executeJavaScript(expression: string): Promise<unknown> {
    const session = await this.session
    // A promise is awaited inside the page, and the result comes back by value, so it must be
    // something JSON can hold.
    const { result, exceptionDetails } = await session.send('Runtime.evaluate', {
      expression,
      awaitPromise: true,
      returnByValue: true,
    })
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text)
    return result.value
  }

  /** Takes a screenshot of the page, scaled to fit into a size. */
  async draw(size: { width: number; height: number }): Promise<Buffer> {
    const session = await this.session
    const { cssLayoutViewport } = await session.send('Page.getLayoutMetrics')
    const { clientWidth: width, clientHeight: height } = cssLayoutViewport
    // The smaller ratio makes both sides fit: a page of 1200 x 800 in a size of 300 x 100 gives
    // min(0.25, 0.125), so the picture is 150 x 100.
    const scale = Math.min(size.width / width, size.height / height)
    const { data } = await session.send('Page.captureScreenshot', { clip: { x: 0, y: 0, width, height, scale } })
    return Buffer.from(data, 'base64')
  }

  private async navigate(session: Session, url: string): Promise<void> {
    this.isLoading = true
    const { errorText, loaderId } = await session.send('Page.navigate', { url })
    this.isLoading = false
    if (errorText) throw new Error(`${errorText.replace('net::', '')} loading '${url}'`)
    // A move within the same document has no loaderId and needs no wait. Otherwise the load may be
    // over already, or the next event may belong to another document, so the ids are compared
    // until they match.
    while (loaderId && this.loadedDocument !== loaderId) await once(this, 'did-finish-load')
  }

  private async prepare(session: Session, preload: string | undefined): Promise<Session> {
    // Listeners are attached before the domains are enabled below, so that no early event is
    // missed.
    session.on('Runtime.bindingCalled', ({ payload }) => this.receive(JSON.parse(payload)))
    session.on('Page.frameNavigated', ({ frame }) => {
      // A frame with a parent is embedded in the page and must not change the window's address.
      if (frame.parentId) return
      // Chromium reports the fragment separately, with its '#'.
      this.mainFrame.url = frame.url + (frame.urlFragment ?? '')
      void grantPermissions(frame.url) // after a redirect to another site
    })
    session.on('Page.lifecycleEvent', ({ name, loaderId }) => this.follow(name, loaderId))
    session.on('Page.domContentEventFired', () => {
      // Chromium fires 'beforeunload' only after a user gesture.
      if (!headless) void session.send('Runtime.evaluate', { expression: '0', userGesture: true })
    })
    session.on('Runtime.exceptionThrown', ({ exceptionDetails: { text, exception } }) =>
      console.error(`Page error: ${text} ${exception?.description ?? exception?.value ?? ''}`),
    )
    session.on('Inspector.targetCrashed', () =>
      this.emit('render-process-gone', {}, { reason: 'crashed', exitCode: 1 }),
    )
    session.on('Page.javascriptDialogOpening', ({ type }) => {
      // If nothing is being loaded, the user has clicked the window's close button.
      if (type === 'beforeunload') void session.send('Page.handleJavaScriptDialog', { accept: this.isLoading })
      // The dialog was declined above, so the page is still there while the window decides whether
      // to close.
      if (type === 'beforeunload' && !this.isLoading) this.emit('close')
    })
    // The session is handed out only after all of these have succeeded, so loadURL() can't load a
    // page before its script and binding are in place.
    await Promise.all([
      session.send('Page.enable'),
      session.send('Page.setLifecycleEventsEnabled', { enabled: true }),
      session.send('Inspector.enable'),
      session.send('Runtime.enable'),
      // Otherwise Chromium looks up where each exception was thrown, even if it is caught: the first takes 80 ms.
      session.send('Runtime.setMaxCallStackSizeToCapture', { size: 0 }),
      session.send('Runtime.addBinding', { name: 'toShell' }),
      session.send('Page.addScriptToEvaluateOnNewDocument', { source: pageScript(preload) }),
    ])
    return session
  }

  private follow(step: string, loaderId: string): void {
    // BrowserWindow turns the first of these events into 'ready-to-show'.
    if (step === 'firstContentfulPaint') this.emit('first-paint')
    if (step !== 'load') return
    // Set before the event, because navigate() checks it when the event wakes it.
    this.loadedDocument = loaderId
    this.emit('did-finish-load')
  }

  private receive(message: FromPage): void {
    // The frame is copied, so a handler that finishes late still sees the address from which the
    // message came, even if the page has moved on.
    const event = { sender: this, senderFrame: { ...this.mainFrame } }
    switch (message.is) {
      case 'send':
        ipcMain.emit(message.name, event, ...message.values.map(unbox))
        break
      case 'invoke':
        // Unlike 'send', this kind gets a reply, which travels back as a message of its own.
        void ipcMain.answer(event, message).then((answer) => this.tell(answer))
        break
      case 'open':
        this.open(message.url)
        break
      case 'leave':
        // An accepted navigation goes through loadURL(), so permissions and storage are handled as
        // for a load started by the shell.
        if (ask(this, 'will-navigate', { url: message.url })) void this.loadURL(message.url).catch(console.error)
        break
      default:
        // The other kinds become events of the same name, without data.
        this.emit(message.is)
    }
  }

  private open(url: string): void {
    const { action, overrideBrowserWindowOptions } = this.openHandler({ url })
    // BrowserWindow listens for 'open' and creates the window with these options.
    if (action === 'allow') this.emit('open', url, overrideBrowserWindowOptions)
  }

  /**
   * JSON can stand as an argument in JavaScript source, so the message needs no further escaping.
   */
  private async tell(message: ToPage): Promise<void> {
    const session = await this.session
    // Fails if the page is being closed.
    await session.send('Runtime.evaluate', { expression: `fromShell(${JSON.stringify(message)})` }).catch(() => {})
  }
}

/**
 * Reaches the page as JSON, so it can hold only plain data, no functions.
 */
const settings: PageSettings = {
  hasCloseButton: !headless,
  process: { platform: process.platform, contextIsolated: true, sandboxed: true },
}

/**
 * Builds the source that runs in each new document: the text of pageSide, called with the settings
 * and a function around the preload script. The parameters of that function supply the names a
 * CommonJS module expects. As only its text is passed on, pageSide can't use imports or variables
 * from outside its own body.
 */
const pageScript = (preload: string | undefined): string =>
  `(${pageSide})(${JSON.stringify(settings)}, (require, module, exports, process) => {
    ${preload ? readFileSync(preload, 'utf8') : ''}
  })`
