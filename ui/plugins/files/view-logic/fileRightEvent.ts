import { showForward } from '@/components/chat/forward/showForward'
import { ChatType, MessageType } from '@/enum'
import { hookTranslate } from '@/locales'
import type { Message } from '@/types'
import { useDeletion } from '@/view-logic/list/useDeletion'
import { appendDesktopDownloadMenus } from '@/view-logic/menu/appendDesktopDownloadMenus'
import { type ContextMenuEntry, showContextMenu } from '@/view-logic/menu/showContextMenu'
import type { IWindowControl } from '@/view-logic/platform/windowControl'
import { FilesApi } from '../api/FilesApi'
import type { FileStore } from '../types'

/** The message that forwards a file. */
export const convertFileToMessage = (file: FileStore): Message => ({
  id: file.id,
  chatId: '',
  chatType: ChatType.FRIEND,
  fromId: file.fromId,
  messageType: MessageType.FILE,
  content: '',
  extend: { url: file.url, fileName: file.originalFilename, fileSize: file.fileSize, uploaded: true },
  timestamp: file.createTime,
})

const { confirmDelete } = useDeletion({
  remove: (id) => FilesApi.delete([id]),
  texts: 'plugins.files.messages',
})

async function deleteFile({ id }: FileStore, refresh: () => unknown): Promise<void> {
  if (await confirmDelete(id, hookTranslate('plugins.files.contextMenu.confirmDelete'))) await refresh()
}

/** Shows the context menu of a file; `refresh` runs after the file was deleted. */
export function fileRightEvent(
  file: FileStore,
  event: MouseEvent,
  refresh: () => unknown,
  windowControl: IWindowControl,
): void {
  const onDesktop: ContextMenuEntry[] = []
  const { url, originalFilename: fileName, fileHash } = file
  appendDesktopDownloadMenus(onDesktop, windowControl, { url, fileName, fileHash })
  showContextMenu(event, [
    { label: hookTranslate('common.menu.forward'), onClick: () => showForward([convertFileToMessage(file)]) },
    { label: hookTranslate('common.menu.delete'), onClick: () => deleteFile(file, refresh) },
    ...onDesktop.reverse(),
  ])
}
