/** The URL of a file in `public/`. Relative to the page: packaged pages are loaded from a folder. */
export const ownFile = (path: `/${string}`): string => new URL(`.${path}`, document.baseURI).href
