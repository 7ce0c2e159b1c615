import { packageJson } from '@/config'
import { STORAGE_KEYS } from '@/constants/storageKeys'
import type { CaptchaImage, LoginResult, QrCodeStatusResult, QrCodeTicket, RegisterForm } from '@/types'
import { path } from '@/utils/path'
import { StorageService } from '@/utils/storage'
import { FetchRequest } from './FetchRequest'

export const DEVICE_ID_STORAGE_KEY = STORAGE_KEYS.installation.deviceId
export const LOGIN_MODE_STORAGE_KEY = 'tiq:loginMode'
export const REGISTER_REQUEST_TIMEOUT = 30_000

/** The id under which the server lists this installation; kept across sign-outs. */
export function getDeviceId(): string {
  const kept = StorageService.readLocal(DEVICE_ID_STORAGE_KEY)?.trim()
  if (kept) return kept
  const id = createDeviceId()
  StorageService.writeLocal(DEVICE_ID_STORAGE_KEY, id)
  return id
}

const createDeviceId = (): string =>
  globalThis.crypto?.randomUUID?.() ?? `pc-${Date.now()}-${Math.random().toString(16).slice(2)}`

/** The name of this client in the list of signed-in devices. */
export function buildQrCodeClientName(): string {
  if (typeof navigator === 'undefined') return 'T-IQ PC'
  const form = /electron/i.test(navigator.userAgent) ? 'Desktop' : 'Web'
  return `T-IQ ${form} (${navigator.platform || 'Unknown'})`
}

export const getCodeImg = () => FetchRequest.get<CaptchaImage>(path`/captchaImage?version=${packageJson.version}`)

export const loginApi = (username: string, password: string, code: string, uuid: string) =>
  FetchRequest.post<LoginResult>(
    '/login',
    JSON.stringify({
      username,
      password,
      code,
      uuid,
      deviceId: getDeviceId(),
      channel: 'pc',
      clientName: buildQrCodeClientName(),
    }),
  )

export const register = (form: RegisterForm) =>
  FetchRequest.post('/register', JSON.stringify(form), false, REGISTER_REQUEST_TIMEOUT)

export const generateQrCode = (clientName = buildQrCodeClientName()) =>
  FetchRequest.get<QrCodeTicket>(path`/qrcode/generate?clientName=${clientName}&deviceId=${getDeviceId()}`)

export const queryQrCodeStatus = (qrcodeId: string) =>
  FetchRequest.get<QrCodeStatusResult>(path`/qrcode/status?qrcodeId=${qrcodeId}`)
