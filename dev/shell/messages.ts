/** What a page tells the shell. */
export type FromPage =
  | { is: 'send'; name: string; values: Boxed[] }
  | { is: 'invoke'; call: number; name: string; values: Boxed[] }
  | { is: 'open' | 'leave'; url: string }
  | { is: 'focus' | 'blur' | 'close' }

/** What the shell tells a page. */
export type ToPage =
  | { is: 'event'; name: string; values: Boxed[] }
  | { is: 'reply'; call: number; value: Boxed }
  | { is: 'refusal'; call: number; message: string }

/** A value on its way; JSON has no word for undefined, an empty list does. */
export type Boxed = [] | [value: unknown]

export const box = (value: unknown): Boxed => (value === undefined ? [] : [value])
export const unbox = ([value]: Boxed): unknown => value
