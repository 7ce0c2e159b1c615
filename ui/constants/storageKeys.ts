export const STORAGE_KEYS = {
  auth: { token: 'sa-token', ip: 'ip', needChangePassword: 'needChangePassword' },
  theme: {
    mode: 't-iq-theme',
    lightPreset: 'current-light-theme',
    darkPreset: 'current-dark-theme',
    preset: 'current-preset-theme',
    custom: 'custom-theme',
  },
  preferences: { sendKey: 'sendKey', chatDraftPrefix: 'tiq-chat-draft', sentTextPrefix: 'tiq-sent-text' },
  stores: {
    chat: 'chat',
    locale: 'locale',
    user: 'user',
    config: 'config',
    pendingUploads: 'tiq_pending_chat_uploads',
  },
} as const

/** What one account leaves behind; removed when its sign-in ends. */
export const ACCOUNT_CACHE_STORAGE_KEYS = [
  STORAGE_KEYS.stores.chat,
  STORAGE_KEYS.stores.user,
  STORAGE_KEYS.stores.config,
] as const

const ACCOUNT_KEYS: readonly string[] = [
  ...ACCOUNT_CACHE_STORAGE_KEYS,
  STORAGE_KEYS.auth.needChangePassword,
  STORAGE_KEYS.stores.pendingUploads,
]
const ACCOUNT_PREFIXES = [STORAGE_KEYS.preferences.chatDraftPrefix, STORAGE_KEYS.preferences.sentTextPrefix]

/** Whether a key holds something of the user who is signed in, and not of the installation. */
export const belongsToAccount = (key: string): boolean =>
  ACCOUNT_KEYS.includes(key) || ACCOUNT_PREFIXES.some((prefix) => key.startsWith(prefix))
