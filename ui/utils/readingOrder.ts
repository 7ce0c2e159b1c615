/**
 * Leaves out what shows other characters backwards: "gpj.exe" would look like "exe.jpg". A name that the server has left
 * out is an empty one: it must not take down the page with all others.
 */
export const stripBidiOverrides = (text: string | null | undefined): string =>
  text?.replace(/[\u202D\u202E]/g, '') ?? ''
