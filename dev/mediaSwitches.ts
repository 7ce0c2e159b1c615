const { CLIENT_CAMERAS: cameras } = process.env

/** What a practice client's Chromium, in either shell, needs for calls and meetings. */
export const mediaSwitches: readonly string[] = [
  // The media rooms are on this machine, which may have no network for the two to find each other by.
  '--allow-loopback-in-peer-connection',
  ...(cameras
    ? [
        `--use-fake-device-for-media-stream=device-count=${cameras},fps=5`,
        // Whoever shares a screen shares a make-believe one, and nobody is asked which.
        '--use-fake-ui-for-media-stream',
      ]
    : []),
]
