/**
 * Removes characters that reverse the text after them: a file "gpj.exe" could look like "exe.jpg". Accepts missing
 * names, as the server may omit them.
 */
export const stripBidiOverrides = (text: string | null | undefined): string =>
  text?.replace(/[\u202D\u202E]/g, '') ?? ''
