import { spawn } from 'node:child_process'
import { EventEmitter } from 'node:events'
import { dirname } from 'node:path'
import type { MenuItemConstructorOptions, MessageBoxOptions, NotificationConstructorOptions } from 'electron'
import { headless } from './chromium'

// Chromium draws no tray, menu or notification for us. They are recorded, and a test clicks them.

export class Tray extends EventEmitter {
  /** The icons in the tray now. */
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
  /** The keys of Chromium's own menu stay. */
  setApplicationMenu(): void {},
}

export class Notification extends EventEmitter {
  /** Those that the user still sees. */
  static readonly all = new Set<Notification>()

  constructor(readonly options: NotificationConstructorOptions) {
    super()
  }

  show(): void {
    Notification.all.add(this)
    this.emit('show')
  }

  close(): void {
    if (Notification.all.delete(this)) this.emit('close')
  }
}

export const powerMonitor = new EventEmitter()
export const systemPreferences = { askForMediaAccess: async () => true, getMediaAccessStatus: () => 'granted' }

/** The system's own part in updates, which Linux doesn't have. */
export const autoUpdater = new EventEmitter()

export const dialog = {
  /** The boxes that wait for an answer: a test calls one with the number of its button. */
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

/** Opens with the system, which a machine without a screen leaves alone. */
function open(address: string): void {
  if (!headless) spawn('xdg-open', [address], { stdio: 'ignore' }).on('error', console.error)
}

export const shell = {
  /** Every address and file that went to the system, and every file that was shown in its folder. */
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
