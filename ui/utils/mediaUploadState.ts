import type { ChatMediaUploadUiState, Message } from '@/types'

export function getChatMediaUploadUiState(message: Pick<Message, 'extend' | 'localStatus'>): ChatMediaUploadUiState {
  const isOnItsWay = message.extend?.uploaded === false
  const isUploading = isOnItsWay && message.localStatus === 'sending'
  const isUploadFailed = isOnItsWay && !isUploading
  return { isUploading, isUploadFailed, needsSendStatus: isOnItsWay, isSendFailed: isUploadFailed }
}
