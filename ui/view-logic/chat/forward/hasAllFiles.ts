import { UploadApi } from '@/api/UploadApi'
import { messageTypeInfo } from '@/constants/messageTypes'
import { messageInfo, messageWarning } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { getChatMediaUploadUiState } from '@/store/services/pendingUploads'
import type { Message } from '@/types'
import { getMediaAddress } from '../mediaAddress'

/** Returns true if the files of all messages are on the server. Otherwise shows the reason. */
export async function hasAllFiles(messages: readonly Message[]): Promise<boolean> {
  for (const message of messages) {
    const uploadState = getChatMediaUploadUiState(message)
    const address = getMediaAddress(message)
    if (!uploadState && !address && messageTypeInfo(message.messageType).hasFile) {
      messageWarning(hookTranslate('collect.messages.sourceUnavailable'))
      return false
    }
    // Only the sender is notified when the file has arrived: ask the server.
    if (!uploadState || (uploadState === 'awaited' && address && (await UploadApi.isStored(address)))) continue
    if (uploadState === 'failed') messageWarning(hookTranslate('chat.file.uploadFailedTitle'))
    else messageInfo(hookTranslate('chat.file.uploading'))
    return false
  }
  return true
}
