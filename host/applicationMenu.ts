import { app, Menu, type MenuItemConstructorOptions } from 'electron'
import { isMacOS } from './config'

/** Not in packaged clients, where a wrong key could reload the page. */
const DEVELOPER_ITEMS: MenuItemConstructorOptions[] = [
  { role: 'reload' },
  { role: 'forceReload' },
  { role: 'toggleDevTools' },
  { type: 'separator' },
]

/** Sets the menu. It is mostly hidden, but its shortcuts work, and Electron's default menu would have more of them. */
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
        // The role's own shortcut needs Shift on most keyboards.
        { role: 'zoomIn', accelerator: 'CommandOrControl+=', visible: false },
        { role: 'zoomOut' },
        { type: 'separator' },
        { role: 'togglefullscreen' },
      ],
    },
    { role: 'windowMenu' },
  ]
  Menu.setApplicationMenu(Menu.buildFromTemplate(template))
}
