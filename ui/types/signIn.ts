export interface CaptchaImage {
  /** A GIF in Base64, without a prefix. */
  img: string
  uuid: string
}

export interface LoginResult {
  token: string
  needChangePassword?: boolean
}

export interface RegisterForm {
  username: string
  password: string
  confirmPassword: string
  /** The typed captcha and the captcha's own id. */
  code: string
  uuid: string
}

export type QrCodeStatus = 'WAITING' | 'SCANNED' | 'CONFIRMED' | 'CANCELLED' | 'EXPIRED'

export interface QrCodeTicket {
  qrcodeId: string
  /** A PNG in Base64, without a prefix. */
  qrImage: string
  status?: QrCodeStatus
}

export interface QrCodeStatusResult {
  status: QrCodeStatus
  /** Who has scanned the code. */
  user?: { name: string; avatar?: string }
  /** Comes with the confirmation. */
  token?: string
  needChangePassword?: boolean
}
