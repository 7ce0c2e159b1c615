/** "2026-03-05 09:07" in local time; `fallback` stands for what is no time. */
export function formatShareExpireTime(value: unknown, fallback: () => string): string {
  const date = new Date((typeof value === 'number' || typeof value === 'string') && value ? value : Number.NaN)
  // The customs of Sweden are those of computers.
  return Number.isNaN(date.getTime())
    ? fallback()
    : date.toLocaleString('sv-SE', { dateStyle: 'short', timeStyle: 'short' })
}
