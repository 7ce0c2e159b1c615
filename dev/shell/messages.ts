/** Messages of a page. */
export type FromPage =
  | { is: 'send'; name: string; values: Boxed[] }
  | { is: 'invoke'; call: number; name: string; values: Boxed[] }
  | { is: 'open' | 'leave'; url: string }
  | { is: 'focus' | 'blur' | 'close' }

/** Messages to a page. */
export type ToPage =
  | { is: 'event'; name: string; values: Boxed[] }
  | { is: 'reply'; call: number; value: Boxed }
  | { is: 'refusal'; call: number; message: string }

/** A value that is sent as JSON. An empty list stands for undefined, which JSON lacks. */
export type Boxed = [] | [value: unknown]

export const box = (value: unknown): Boxed => (value === undefined ? [] : [value])
export const unbox = ([value]: Boxed): unknown => value
