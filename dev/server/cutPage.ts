/** The rows that a client asks for; each call has its own names for the page and its size. */
export function cutPage<Row>(rows: readonly Row[], query: URLSearchParams, usualSize = 20): Row[] {
  const size = Number(query.get('size') ?? query.get('pageSize')) || usualSize
  const start = (Math.max(1, Number(query.get('current') ?? query.get('pageNum'))) - 1) * size
  return rows.slice(start, start + size)
}
