/** Default limit for the text of one message, in UTF-16 code units, if the server sets none. */
export const MESSAGE_TEXT_MAX_LENGTH = 5000
export const MESSAGE_SEARCH_MAX_LENGTH = 128

/** A sent message counts as failed if the server has not echoed it by then. */
export const MESSAGE_SENDING_TIMEOUT_MS = 30_000

/** How many messages one history request returns. */
export const LATEST_COUNT = 100
