export const STORAGE_KEYS = {
  auth: { token: 'sa-token', ip: 'ip' },
  theme: {
    mode: 't-iq-theme',
    lightPreset: 'current-light-theme',
    darkPreset: 'current-dark-theme',
    preset: 'current-preset-theme',
    custom: 'custom-theme',
  },
  preferences: { sendKey: 'sendKey', chatDraftPrefix: 'tiq-chat-draft', sentTextPrefix: 'tiq-sent-text' },
  stores: { chat: 'chat', locale: 'locale', user: 'user', config: 'config' },
} as const

/** What one account leaves behind; removed when its sign-in ends. */
export const ACCOUNT_CACHE_STORAGE_KEYS = [
  STORAGE_KEYS.stores.chat,
  STORAGE_KEYS.stores.user,
  STORAGE_KEYS.stores.config,
] as const
