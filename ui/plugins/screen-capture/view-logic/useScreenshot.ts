import { useEventListener } from '@vueuse/core'
import { onScopeDispose, ref } from 'vue'
import { signInSignal } from '@/api/session'
import { getErrorMessage } from '@/api/TiqApiError'
import { messageError, messageInfo, messageWarning } from '@/constants/toasts'
import { IpcChannel } from '@/enum'
import { hookTranslate } from '@/locales'
import { useChatStore } from '@/store/chatStore'
import { useSysConfigStore } from '@/store/sysConfigStore'
import { useTextAreaStore } from '@/store/textAreaStore'
import type { Chat } from '@/types'
import { useChatInputContext } from '@/view-logic/chat/chatInputContext'
import { isCovered } from '@/view-logic/platform/focusInFront'
import { FileHandler } from '@/view-logic/upload/FileHandler'
import { base64ToFile } from '@/view-logic/upload/fileMessage'

const SUPPORTED_FILE_TYPES = ['png', 'jpg', 'jpeg', 'gif']
const text = (key: string): string => hookTranslate(`plugins.screenCapture.screenshot.${key}`)

/** Lets the user cut a region out of the screen and sends it to the chat where the capture was started. */
export function useScreenshot() {
  const { canSendMessage } = useChatInputContext()
  const bridge = globalThis.desktopBridge?.ipcBridge
  const hidesChatWindow = ref(true)

  function start(): void {
    const { chat } = useChatStore()
    if (!chat || !canSendMessage()) return
    // Only the latest capture delivers an image.
    bridge?.removeAllListeners(IpcChannel.CAPTURED_IMAGE)
    const signIn = signInSignal()
    bridge?.once(IpcChannel.CAPTURED_IMAGE, (_delivery, imageDataUrl) => {
      if (!signIn.aborted) void receive(chat, imageDataUrl)
    })
    bridge?.send(IpcChannel.START_CAPTURE, hidesChatWindow.value)
  }

  // On the window: the button doesn't have the focus.
  useEventListener('keydown', (event) => {
    const { key, ctrlKey, shiftKey, altKey, metaKey } = event
    if (key.toLowerCase() !== 'b' || !ctrlKey || shiftKey || altKey || metaKey) return
    event.preventDefault()
    const { messageTextArea: box } = useTextAreaStore()
    if (!event.repeat && box && !isCovered(box)) start()
  })

  function reportMissingPermission(): void {
    bridge?.send(IpcChannel.CLOSE_CAPTURE)
    messageWarning(text('errors.permissionRequired'))
    messageInfo(text('errors.permissionGuide'))
  }
  bridge?.on(IpcChannel.SCREEN_PERMISSION, reportMissingPermission)
  onScopeDispose(() => bridge?.removeListener(IpcChannel.SCREEN_PERMISSION, reportMissingPermission))

  return { hidesChatWindow, start }
}

/** The image is empty if the capture failed. */
async function receive(chat: Chat, imageDataUrl: string): Promise<void> {
  try {
    if (!imageDataUrl) throw new Error()
    const { uploadSize } = useSysConfigStore().sysConfig
    const handler = new FileHandler({ uploadFileType: SUPPORTED_FILE_TYPES, maxUploadSize: uploadSize })
    await handler.handleFile(chat, base64ToFile(imageDataUrl, text('defaultFileName')))
  } catch (error) {
    console.error(text('errors.processFailedLog'), error)
    messageError(getErrorMessage(error) || text('errors.processFailed'))
  }
}
