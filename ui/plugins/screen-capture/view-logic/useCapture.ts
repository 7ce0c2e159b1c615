import { onKeyStroke } from '@vueuse/core'
import { onMounted } from 'vue'
import { IpcChannel } from '@/enum'
import type { CaptureScreenSource } from '../../../../bridge/records'
import { openRegionTool } from './openRegionTool'

/** Lets the user cut a region out of the screen and sends it to the host, which closes this page. */
export function useCapture(pictureOf: (source: CaptureScreenSource) => Promise<string> | string | null): void {
  const bridge = globalThis.desktopBridge?.ipcBridge
  const close = (): void => bridge?.send(IpcChannel.CLOSE_CAPTURE)
  const finish = (imageDataUrl: string): void => bridge?.send(IpcChannel.CAPTURE_RESULT, imageDataUrl)

  onKeyStroke('Escape', close)
  onMounted(async () => {
    try {
      const source = await bridge?.invoke(IpcChannel.CAPTURE_IMAGE)
      const picture = source && (await pictureOf(source))
      if (!picture) throw new Error('SCREEN_SOURCE_UNAVAILABLE')
      await openRegionTool(picture, { onCut: finish, onClose: close })
    } catch (error) {
      console.error('初始化截屏窗口失败:', error)
      // The host closes this page, so the main window shows the error.
      finish('')
    }
  })
}
