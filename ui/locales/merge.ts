export interface Bundle {
  [segment: string]: Bundle | string | string[]
}

export const isObject = (value: unknown): value is Bundle =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/** Copies the texts of `source` into `target` and replaces existing ones. */
export function deepMerge(target: Bundle, source: Bundle): Bundle {
  for (const [key, value] of Object.entries(source)) {
    const old = target[key]
    if (isObject(old) && isObject(value)) deepMerge(old, value)
    else target[key] = value
  }
  return target
}
