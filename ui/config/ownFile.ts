/** Address of a file that comes with the client: packaged pages are loaded from a folder, not from the root of a site. */
export const ownFile = (path: `/${string}`): string => new URL(`.${path}`, document.baseURI).href
