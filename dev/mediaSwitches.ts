const { CLIENT_CAMERAS: cameras } = process.env

/** Command line switches for calls and meetings, for Electron and Chromium. */
export const mediaSwitches: readonly string[] = [
  // The practice server's media rooms are on this machine, which may have no network.
  '--allow-loopback-in-peer-connection',
  ...(cameras
    ? [
        `--use-fake-device-for-media-stream=device-count=${cameras},fps=5`,
        // Shares a fake screen without asking which one.
        '--use-fake-ui-for-media-stream',
      ]
    : []),
]
