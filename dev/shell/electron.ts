/** Stands in for the module 'electron' where its binary can't be had: the same names, over one Chromium. */
export { app } from './app'
export { BrowserWindow } from './BrowserWindow'
export { desktopCapturer } from './capture'
export { dialog, Menu, Notification, powerMonitor, shell, systemPreferences, Tray } from './desktop'
export { nativeImage } from './image'
export { ipcMain } from './ipc'
export { net } from './net'
export { session } from './permissions'
