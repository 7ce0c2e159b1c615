export const SolitaireMessageType = { SOLITAIRE: 'solitaire' } as const

/** An entry of a sign-up list. */
export interface SolitaireItem {
  username: string
  content: string
}

/** The state of a sign-up list when its card was sent. */
export interface Solitaire {
  /** The user who started the list. */
  fromId: string
  solitaireId: string
  items: SolitaireItem[]
}
