/**
 * Whether an address names a file on another computer. Windows signs the user in there to read it, and so tells whoever
 * has written the address enough to learn the password.
 */
export function isForeignFile(address: string): boolean {
  const url = URL.parse(address, document.baseURI)
  return url?.protocol === 'file:' && url.host !== ''
}
