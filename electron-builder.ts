import type { Configuration } from 'electron-builder'
import { loadSettings } from './dev/settings.ts'

export default {
  appId: 'pro.t-iq.client',
  productName: 'T-IQ PRO',
  files: ['dist/app/**', 'resources/**', '!resources/icon.ic*', '!resources/*.plist', '!**/*.map'],
  directories: { output: 'release', buildResources: 'resources' },
  publish: { provider: 'generic', url: loadSettings('production').VITE_TIQ_UPDATES ?? '' },

  // The program can't be made to run other code. Its pages are files, so it keeps the extra privileges of those.
  electronFuses: {
    runAsNode: false,
    enableNodeOptionsEnvironmentVariable: false,
    enableNodeCliInspectArguments: false,
    enableEmbeddedAsarIntegrityValidation: true,
    onlyLoadAppFromAsar: true,
    resetAdHocDarwinSignature: true, // Macs with Apple processors don't start unsigned programs
  },

  // The start code of this version keeps the pages' sandbox and doesn't need libfuse 2.
  toolsets: { appimage: '1.0.3' },
  linux: { target: ['AppImage'], category: 'Network', syncDesktopName: true },
  // Without a version in its name an update takes the place of the file that launchers know.
  // biome-ignore lint/suspicious/noTemplateCurlyInString: electron-builder fills it in
  appImage: { artifactName: 'T-IQ-PRO-${arch}.${ext}' },
  win: { target: ['nsis'] },
  mac: {
    target: ['dmg', 'zip'],
    extendInfo: {
      NSLocalNetworkUsageDescription: "Your organisation's server may be in the same network as this Mac.",
      NSMicrophoneUsageDescription: 'Others hear you in calls and meetings.',
      NSCameraUsageDescription: 'Others see you in calls and meetings.',
    },
  },
} satisfies Configuration
