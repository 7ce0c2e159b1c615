export const SolitaireMessageType = { SOLITAIRE: 'solitaire' } as const

/** One line of a sign-up list. */
export interface SolitaireItem {
  username: string
  content: string
}

/** A sign-up list as it stood when somebody joined it: what its card carries. */
export interface Solitaire {
  /** Who has started the list. */
  fromId: string
  solitaireId: string
  items: SolitaireItem[]
}
