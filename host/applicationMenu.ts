import { app, Menu, type MenuItemConstructorOptions } from 'electron'
import { isMacOS } from './config'

/** For whoever builds the client; a user's slip of the finger must not reload it. */
const DEVELOPER_ITEMS: MenuItemConstructorOptions[] = [
  { role: 'reload' },
  { role: 'forceReload' },
  { role: 'toggleDevTools' },
  { type: 'separator' },
]

/** Mostly unseen, it gives the client its keys: without a menu of its own an application gets the shell's default one. */
export function setApplicationMenu(): void {
  const template: MenuItemConstructorOptions[] = [
    ...(isMacOS ? [{ role: 'appMenu' } as const] : []),
    { role: 'fileMenu' },
    { role: 'editMenu' },
    {
      label: 'View',
      submenu: [
        ...(app.isPackaged ? [] : DEVELOPER_ITEMS),
        { role: 'resetZoom' },
        { role: 'zoomIn' },
        { role: 'zoomOut' },
        { type: 'separator' },
        { role: 'togglefullscreen' },
      ],
    },
    { role: 'windowMenu' },
  ]
  Menu.setApplicationMenu(Menu.buildFromTemplate(template))
}
