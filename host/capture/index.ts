import type { BrowserWindow } from 'electron'
import { IpcChannel } from '../../bridge/channels'
import { onQuery, onRequest } from '../messages'
import { ScreenCapture } from './ScreenCapture'

export function register(mainWindow: BrowserWindow): void {
  const capture = new ScreenCapture(mainWindow)
  onRequest(IpcChannel.START_CAPTURE, (hidesMainWindow) => capture.start(hidesMainWindow))
  onRequest(IpcChannel.CAPTURE_RESULT, (imageDataUrl) => capture.finish(imageDataUrl))
  onRequest(IpcChannel.CLOSE_CAPTURE, () => capture.cancel())
  onRequest(IpcChannel.SIGN_OUT, () => capture.endSession())
  onQuery(IpcChannel.CAPTURE_IMAGE, (page) => capture.getSource(page))
}
