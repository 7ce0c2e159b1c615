export const STORAGE_KEYS = {
  auth: { token: 'sa-token', ip: 'ip', needChangePassword: 'needChangePassword' },
  installation: { uuid: 'uuid', deviceId: 'tiq:deviceId' },
  theme: {
    mode: 't-iq-theme',
    lightPreset: 'current-light-theme',
    darkPreset: 'current-dark-theme',
    preset: 'current-preset-theme',
    custom: 'custom-theme',
  },
  preferences: {
    sendKey: 'sendKey',
    chatDraftPrefix: 'tiq-chat-draft',
    outboxPrefix: 'tiq-outbox',
    unsavedChatPrefix: 'tiq-unsaved-chat',
    unsavedMailPrefix: 'tiq-unsaved-mail',
    missingUploadsPrefix: 'tiq-missing-uploads',
    questionPrefix: 'tiq-question',
  },
  stores: {
    chat: 'chat',
    locale: 'locale',
    user: 'user',
    config: 'config',
  },
} as const

/** Cached data of one account, removed at sign-out. */
export const ACCOUNT_CACHE_STORAGE_KEYS = [
  STORAGE_KEYS.stores.chat,
  STORAGE_KEYS.stores.user,
  STORAGE_KEYS.stores.config,
] as const

const TAB_KEYS: readonly string[] = [
  ...ACCOUNT_CACHE_STORAGE_KEYS,
  ...Object.values(STORAGE_KEYS.installation),
  // Or a tab would send its token to the server that was chosen in another one.
  STORAGE_KEYS.auth.ip,
  STORAGE_KEYS.auth.needChangePassword,
]
const { sendKey: _, ...userWorkPrefixes } = STORAGE_KEYS.preferences
const USER_WORK_PREFIXES = Object.values(userWorkPrefixes)

/** Returns true for what the user has written or done and the server may not have: drafts, unsent messages, recalls … */
export const holdsUserWork = (key: string): boolean => USER_WORK_PREFIXES.some((prefix) => key.startsWith(prefix))

/** Returns true if each browser tab has a value of its own: account data, the server and the ids of the client. */
export const belongsToTab = (key: string): boolean => TAB_KEYS.includes(key) || holdsUserWork(key)
