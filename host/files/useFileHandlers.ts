import { setImmediate as otherWork } from 'node:timers/promises'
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
  onFileRequest(IpcChannel.SAVE_LOCALLY, 2, (address, fileName, _fileHash, userId) =>
    oneByOne(() => files.downloadFileToLocal(address, fileName, userId)),
  )
  onFileRequest(IpcChannel.RECORD_FOLDER, 2, (folderId, folderPath, userId) =>
    oneByOne(() => files.updateFolderIndex(folderId, folderPath, userId)),
  )
}

let begun: Promise<unknown> = Promise.resolve()

/** A folder of the disk asks for thousands of files at once: between two beginnings the host does its other work. */
function oneByOne(begin: () => Promise<void>): void {
  begun = begun.then(() => {
    void begin()
    return otherWork()
  })
}

/** What a page sends may be anything. The first values must be there, and all must be texts: they lead to the disk. */
function onFileRequest<Channel extends FileRequest>(
  channel: Channel,
  needed: number,
  handle: (...values: Requests[Channel]) => unknown,
): void {
  onRequest(channel, (...values) => {
    const isSound = values.every((value, place) => (place < needed ? isFilledIn(value) : isTextOrAbsent(value)))
    if (isSound && values.length >= needed) handle(...values)
    else console.warn('Not a file request:', channel, values)
  })
}

const isFilledIn = (value: unknown): boolean => typeof value === 'string' && value.trim() !== ''
const isTextOrAbsent = (value: unknown): boolean => typeof value === 'string' || value === undefined || value === null
