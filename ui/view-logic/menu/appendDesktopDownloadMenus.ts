import { hookTranslate } from '@/locales'
import type { MessageExtend } from '@/types'
import { downloadManager, resolveDownloadFileName } from '@/view-logic/platform/DownloadManager'
import type { IWindowControl } from '@/view-logic/platform/windowControl'
import type { ContextMenuEntry } from './showContextMenu'

/** Adds the desktop's entries for a file: show it in its folder, download it. */
export function appendDesktopDownloadMenus(
  menus: ContextMenuEntry[],
  windowControl: IWindowControl | undefined,
  { url, fileName, fileHash }: Pick<MessageExtend, 'url' | 'fileName' | 'fileHash'>,
): void {
  if (!windowControl || windowControl.isWeb || !url) return
  const name = resolveDownloadFileName(url, fileName)
  menus.push(
    { label: hookTranslate('common.menu.openDirectory'), onClick: () => windowControl.openDirectory(url, name) },
    {
      label: hookTranslate('common.menu.download'),
      onClick() {
        if (!downloadManager.startDownload(url, name)) return
        try {
          windowControl.saveFileToLocal(url, name, fileHash ?? '')
        } catch (error) {
          // No download has started, so no event will end it: allow another try.
          downloadManager.cancelDownload(url, name)
          console.error(hookTranslate('chat.contextMenu.messages.downloadFailed'), error)
        }
      },
    },
  )
}
