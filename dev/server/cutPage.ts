/** Returns one page of the rows. The calls name the page number and size differently. */
export function cutPage<Row>(rows: readonly Row[], query: URLSearchParams, usualSize = 20): Row[] {
  const size = Number(query.get('size') ?? query.get('pageSize')) || usualSize
  const start = (Math.max(1, Number(query.get('current') ?? query.get('pageNum'))) - 1) * size
  return rows.slice(start, start + size)
}
