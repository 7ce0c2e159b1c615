export interface Bundle {
  [segment: string]: Bundle | string | string[]
}

export const isObject = (value: unknown): value is Bundle =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/** Adds the source's texts to the target; a text under the same key is replaced. */
export function deepMerge(target: Bundle, source: Bundle): Bundle {
  for (const [key, value] of Object.entries(source)) {
    const old = target[key]
    if (isObject(old) && isObject(value)) deepMerge(old, value)
    else target[key] = value
  }
  return target
}
