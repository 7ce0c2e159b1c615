import { spawn } from 'node:child_process'
import { EventEmitter } from 'node:events'
import { dirname } from 'node:path'
import type { MenuItemConstructorOptions, MessageBoxOptions, NotificationConstructorOptions } from 'electron'
import { headless } from './chromium'

// Tray, menus and notifications are not drawn, only recorded. Tests can click them.

export class Tray extends EventEmitter {
  /** All icons in the tray. */
  static readonly all = new Set<Tray>()
  menu: MenuItemConstructorOptions[] = []
  toolTip = ''

  constructor(public image: unknown) {
    super()
    Tray.all.add(this)
  }

  setImage(image: unknown): void {
    this.image = image
  }

  setToolTip(text: string): void {
    this.toolTip = text
  }

  setContextMenu(menu: MenuItemConstructorOptions[]): void {
    this.menu = menu
  }

  isDestroyed = (): boolean => !Tray.all.has(this)

  destroy(): void {
    Tray.all.delete(this)
  }
}

export const Menu = {
  buildFromTemplate: (items: MenuItemConstructorOptions[]) => items,
  /** No effect: the shortcuts are those of Chromium. */
  setApplicationMenu(): void {},
}

export class Notification extends EventEmitter {
  /** All open notifications. */
  static readonly all = new Set<Notification>()

  constructor(readonly options: NotificationConstructorOptions) {
    super()
  }

  show(): void {
    Notification.all.add(this)
    this.emit('show')
  }

  close(): void {
    if (Notification.all.delete(this)) this.emit('close', {})
  }
}

export const powerMonitor = new EventEmitter()
export const systemPreferences = { askForMediaAccess: async () => true, getMediaAccessStatus: () => 'granted' }

/** Electron's own updater, which doesn't exist on Linux. */
export const autoUpdater = new EventEmitter()

export const dialog = {
  /** The open message boxes by their text. Tests answer one by calling it with the number of a button. */
  open: new Map<string, (response: number) => void>(),
  showErrorBox: (title: string, content: string) => console.error(`${title}: ${content}`),
  showMessageBox: ({ message }: MessageBoxOptions) =>
    new Promise<{ response: number }>((resolve) => {
      dialog.open.set(message, (response) => {
        dialog.open.delete(message)
        resolve({ response })
      })
    }),
}

/** Opens a URL or file with the system, unless there is no screen. */
function open(address: string): void {
  if (!headless) spawn('xdg-open', [address], { stdio: 'ignore' }).on('error', console.error)
}

export const shell = {
  /** Recorded for tests: opened URLs and files, and files that were shown in their folder. */
  opened: [] as string[],
  revealed: [] as string[],
  async openExternal(url: string) {
    shell.opened.push(url)
    open(url)
  },
  async openPath(path: string) {
    shell.opened.push(path)
    open(path)
    return ''
  },
  showItemInFolder(path: string) {
    shell.revealed.push(path)
    open(dirname(path))
  },
}
