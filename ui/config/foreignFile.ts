/**
 * Returns true for files on other computers, such as "file://host/x". Windows signs in there to read them, which reveals
 * the hash of the user's password to the author of the link.
 */
export function isForeignFile(address: string): boolean {
  const url = URL.parse(address, document.baseURI)
  return url?.protocol === 'file:' && url.host !== ''
}
