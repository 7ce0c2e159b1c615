import { FetchRequest } from '@/api/FetchRequest'
import { getErrorMessage } from '@/api/TiqApiError'
import { STORAGE_KEYS } from '@/constants/storageKeys'
import { messageError } from '@/constants/toasts'
import type { ChatType } from '@/enum'
import { hookTranslate } from '@/locales'
import { useChatStore } from '@/store/chatStore'
import type { Message } from '@/types'
import { StorageService } from '@/utils/storage'

export interface PendingChatUpload {
  messageId: string
  chatId: string
  chatType: ChatType
  /** Identifies the file on the server. */
  fileHash: string
  messageType: string
  /** In memory only: lost when the page reloads. */
  file?: File
}

/** A media message is complete when the server has accepted the message and stored the file. */
interface Progress extends PendingChatUpload {
  accepted?: boolean
  stored?: boolean
  running?: Promise<boolean>
}

const STORAGE_KEY = STORAGE_KEYS.stores.pendingUploads
/** Only the latest uploads are stored. */
const MAX_KEPT = 100
const uploads = new Map<string, Progress>()

/** Stores the uploads, so that their messages are shown as failed after a restart. */
function mirror(): void {
  const described = [...uploads.values()]
    .slice(-MAX_KEPT)
    .map(({ messageId, chatId, chatType, fileHash, messageType }) => {
      return { messageId, chatId, chatType, fileHash, messageType }
    })
  StorageService.writeJson('local', STORAGE_KEY, described)
}

/** Restores the uploads after a reload or restart, without their files. */
export function hydratePendingChatUploadsFromStorage(): void {
  const kept = StorageService.readJson('local', STORAGE_KEY)
  if (!Array.isArray(kept)) return
  for (const upload of kept as PendingChatUpload[]) {
    if (upload?.messageId && !uploads.has(upload.messageId)) uploads.set(upload.messageId, upload)
  }
}

export function registerPendingChatUpload(pending: PendingChatUpload): Progress {
  const upload = { ...pending }
  uploads.set(upload.messageId, upload)
  mirror()
  return upload
}

export const getPendingChatUpload = (messageId: string): Readonly<Progress> | undefined => uploads.get(messageId)
export const hasPendingChatUploadFile = (messageId: string): boolean => !!uploads.get(messageId)?.file

/** Returns true if this client sends the message or its file: only here it can be shown as failed. */
export const isSentHere = ({ id, localStatus }: Message): boolean => !!localStatus || !!getPendingChatUpload(id)

/** "awaited": another client uploads the file. */
type ChatMediaUploadUiState = 'awaited' | 'uploading' | 'failed'

/** Returns undefined once the server has the file. */
export function getChatMediaUploadUiState(message: Message): ChatMediaUploadUiState | undefined {
  if (message.extend?.uploaded !== false) return undefined
  if (!isSentHere(message)) return 'awaited'
  return message.localStatus === 'sending' ? 'uploading' : 'failed'
}

/** Uploads the file of a media message. Returns true once the server has it; otherwise the file is kept for a retry. */
export function runChatMediaHttpUpload(pending: PendingChatUpload): Promise<boolean> {
  const upload = uploads.get(pending.messageId) ?? registerPendingChatUpload(pending)
  upload.running ??= sendBody(upload).finally(() => {
    upload.running = undefined
  })
  return upload.running
}

async function sendBody(upload: Progress): Promise<boolean> {
  const { messageId, chatId, fileHash, file } = upload
  try {
    if (!file) throw new Error(hookTranslate('common.upload.errors.retryUnavailable'))
    await FetchRequest.upload(file, fileHash)
  } catch (error) {
    console.error('[ChatMediaUpload] upload failed:', error)
    if (upload.stored) return true
    // The message is gone if another user has signed in.
    if (!useChatStore().getMessage(messageId, chatId)) return false
    useChatStore().markMessageSendFailed(messageId, chatId)
    messageError(getErrorMessage(error) || hookTranslate('common.upload.errors.failed'))
    return false
  }
  upload.stored = true
  finishWhenComplete(upload)
  return true
}

/** Call it when the server has echoed the message: from then on the upload has no timeout. */
export function acceptPendingChatUpload(messageId: string): void {
  const upload = uploads.get(messageId)
  if (!upload) return
  upload.accepted = true
  // The echo may confirm the file before the upload request ends.
  if (useChatStore().getMessage(messageId, upload.chatId)?.extend?.uploaded) upload.stored = true
  if (upload.running && !upload.stored) useChatStore().markMessageSending(messageId, upload.chatId)
  finishWhenComplete(upload)
}

function finishWhenComplete({ messageId, chatId, accepted, stored }: Progress): void {
  if (!accepted || !stored) return
  uploads.delete(messageId)
  mirror()
  useChatStore().markChatMediaUploadComplete(messageId, chatId)
}

/** Uploads the file again unless the server has it. Returns false if the file is lost or the upload fails. */
export async function retryPendingChatUpload(messageId: string): Promise<boolean> {
  const upload = uploads.get(messageId)
  if (!upload?.file) return false
  if (upload.accepted) useChatStore().markMessageSending(messageId, upload.chatId)
  return upload.stored || runChatMediaHttpUpload(upload)
}
