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
  /** The text that the user read in the captcha, and the captcha's id. */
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
  /** The user who scanned the code. */
  user?: { name: string; avatar?: string }
  /** Set once the sign-in is confirmed. */
  token?: string
  needChangePassword?: boolean
}
