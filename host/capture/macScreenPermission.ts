import { type BrowserWindow, shell, systemPreferences } from 'electron'
import { IpcChannel } from '../../bridge/channels'
import { isMacOS } from '../config'
import { sendEvent } from '../messages'

const MAC_SCREEN_PERMISSION_PREF_URL = 'x-apple.systempreferences:com.apple.preference.security?Privacy_ScreenRecording'

let hasOpenedMacScreenPreference = false

/** Electron's error may not name the reason, so this also checks the permission itself. */
export function isMacScreenPermissionError(error: unknown): boolean {
  if (!isMacOS) return false
  const text = String(error instanceof Error ? error.message : error).toLowerCase()
  const isRefusal = ['permission', 'denied', 'not allowed'].some((word) => text.includes(word))
  return (text.includes('screen') && isRefusal) || systemPreferences.getMediaAccessStatus('screen') !== 'granted'
}

/** Notifies the main page, and opens the system's settings the first time. */
export function remindMacScreenPermission(mainWindow: BrowserWindow): void {
  sendEvent(mainWindow, IpcChannel.SCREEN_PERMISSION)
  if (hasOpenedMacScreenPreference) return
  hasOpenedMacScreenPreference = true
  shell
    .openExternal(MAC_SCREEN_PERMISSION_PREF_URL)
    .catch((error: unknown) => console.error('打开系统屏幕录制设置失败:', error))
}
