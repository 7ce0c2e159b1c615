/** Browsers need 3 seconds to lay out a letter with 50,000 accents, and even more for an emoji with as many skin tones. */
export const limitAccents = (text: string): string =>
  text.replace(/([\p{M}\p{Emoji_Modifier}]{100})[\p{M}\p{Emoji_Modifier}]+/gu, '$1')
