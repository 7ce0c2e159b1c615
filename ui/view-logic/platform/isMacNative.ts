/** There the system puts its own buttons into the upper left corner of the window. */
export const isMacNative = (): boolean => globalThis.desktopBridge?.process.platform === 'darwin'
