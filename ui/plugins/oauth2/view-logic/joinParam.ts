/** An address with further parameters at its end. */
export function joinParam(address: string, params: string): string {
  const mark = address.indexOf('?')
  if (!params || mark === address.length - 1) return address + params
  if (mark < 0) return `${address}?${params}`
  return address + (address.endsWith('&') || params.startsWith('&') ? '' : '&') + params
}
