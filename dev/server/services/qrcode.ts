/*
 * Signs a device in by QR code. One route creates a code and its picture; the other reports its
 * status, who scanned it and the token once there is one.
 */
import { codePicture } from '../media/codePicture'
import type { Practice } from '../practice'
import { openTo } from '../router'

export const qrcode = ({ qrCodes }: Practice) => [
  openTo('GET /qrcode/generate', ({ query }) => {
    // An empty deviceId counts as missing, while an empty clientName is kept.
    const device = {
      deviceId: query.get('deviceId') || undefined,
      clientName: query.get('clientName') ?? undefined,
    }
    const qrcodeId = qrCodes.create(device)
    return { qrcodeId, qrImage: codePicture(qrcodeId).toString('base64'), status: 'WAITING' }
  }),

  openTo('GET /qrcode/status', ({ query }) => {
    const { status, scannedBy, token } = qrCodes.find(query.get('qrcodeId') ?? '')
    const user = scannedBy && { name: scannedBy.user.name, avatar: scannedBy.user.avatar }
    return { status, user, token, needChangePassword: token ? scannedBy?.user.needChangePassword === true : undefined }
  }),
]
