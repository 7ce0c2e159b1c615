/** Returns true in the macOS client, where the system draws window buttons in the upper left corner. */
export const isMacNative = (): boolean => globalThis.desktopBridge?.process.platform === 'darwin'
