/** Longest text of one message, in UTF-16 units, where the server sets no limit of its own. */
export const MESSAGE_TEXT_MAX_LENGTH = 5000
export const MESSAGE_SEARCH_MAX_LENGTH = 128

/** A sent message that the server has not echoed by then has failed. */
export const MESSAGE_SENDING_TIMEOUT_MS = 30_000

/** How much of a conversation the history gives at once. */
export const LATEST_COUNT = 100
