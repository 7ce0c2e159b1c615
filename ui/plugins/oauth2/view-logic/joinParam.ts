/** Appends query parameters to an address. */
export function joinParam(address: string, params: string): string {
  if (!params) return address
  if (!address.includes('?')) return `${address}?${params}`
  const isJoined = address.indexOf('?') === address.length - 1 || address.endsWith('&') || params.startsWith('&')
  return address + (isJoined ? '' : '&') + params
}
