/** Returns true while an input method handles the key: Enter then confirms a word and must not send. */
export const isForInputMethod = ({ isComposing, keyCode }: KeyboardEvent): boolean => isComposing || keyCode === 229
