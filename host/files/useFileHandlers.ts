import { setImmediate as otherWork } from 'node:timers/promises'
import pLimit from 'p-limit'
import { IpcChannel, type Requests } from '../../bridge/channels'
import { onRequest } from '../messages'
import type { FileOperationService } from './FileOperationService'

type FileRequest =
  | typeof IpcChannel.REVEAL_FILE
  | typeof IpcChannel.OPEN_FILE
  | typeof IpcChannel.SAVE_LOCALLY
  | typeof IpcChannel.RECORD_FOLDER

export function useFileHandlers(files: FileOperationService): void {
  onFileRequest(IpcChannel.REVEAL_FILE, 1, (address, fileName, userId) =>
    files.openFileDirectory(address, fileName, userId),
  )
  onFileRequest(IpcChannel.OPEN_FILE, 2, (address, fileName, userId) => files.openFile(address, fileName, userId))
  onFileRequest(IpcChannel.SAVE_LOCALLY, 2, (address, fileName, _fileHash, userId, folderId) =>
    startInOrder(() => files.downloadFileToLocal(address, fileName, userId, { isPartOfFolder: !!folderId })),
  )
  onFileRequest(IpcChannel.RECORD_FOLDER, 2, (folderId, folderPath, userId) =>
    startInOrder(() => files.updateFolderIndex(folderId, folderPath, userId)),
  )
  onRequest(IpcChannel.SIGN_OUT, () => {
    inOrder.clearQueue()
    files.endSession()
  })
}

const inOrder = pLimit(1)

/** A folder download requests thousands of files at once: starts them one by one, so that the host stays responsive. */
function startInOrder(download: () => Promise<void>): void {
  void inOrder(() => {
    void download()
    return otherWork()
  })
}

/** Checks the arguments, which become paths: all must be strings, and the first `needed` ones must not be empty. */
function onFileRequest<Channel extends FileRequest>(
  channel: Channel,
  needed: number,
  handle: (...values: Requests[Channel]) => unknown,
): void {
  onRequest(channel, (...values) => {
    const isValid = values.every((value, index) => (index < needed ? isFilledIn(value) : isTextOrAbsent(value)))
    if (isValid && values.length >= needed) handle(...values)
    else console.warn('Not a file request:', channel, values)
  })
}

const isFilledIn = (value: unknown): boolean => typeof value === 'string' && value.trim() !== ''
const isTextOrAbsent = (value: unknown): boolean => typeof value === 'string' || value === undefined || value === null
