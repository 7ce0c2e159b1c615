/** Whether a key belongs to the input method: Enter then confirms a word, and nothing is to be sent. */
export const isForInputMethod = ({ isComposing, keyCode }: KeyboardEvent): boolean => isComposing || keyCode === 229
