type ClassValue = string | number | boolean | null | undefined | ClassValue[] | { [name: string]: unknown }

/** Joins class names from strings, arrays and { name: flag } objects. */
export function cn(...values: ClassValue[]): string {
  const names: string[] = []
  for (const value of values) {
    if (!value || value === true) continue
    if (Array.isArray(value)) names.push(cn(...value))
    else if (typeof value === 'object') names.push(...Object.keys(value).filter((name) => value[name]))
    else names.push(String(value))
  }
  return names.filter(Boolean).join(' ')
}
