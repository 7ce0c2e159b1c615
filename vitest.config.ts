import { resolve } from 'node:path'
import vue from '@vitejs/plugin-vue'
import { playwright } from '@vitest/browser-playwright'
import { defineConfig } from 'vitest/config'
import { chromiumOptions } from './test/chromium.ts'

// In Node the kit's form checks only work from its one-file build, which also loads twice as fast.
const kit = [{ find: /^element-plus$/, replacement: 'element-plus/dist/index.full.mjs' }]
const alias = [{ find: '@', replacement: resolve(import.meta.dirname, 'ui') }]

export default defineConfig({
  plugins: [vue()],
  envDir: resolve(import.meta.dirname, 'ui'),
  resolve: { alias },
  test: {
    testTimeout: 60_000,
    hookTimeout: 60_000,
    projects: [
      {
        extends: true,
        resolve: { alias: kit },
        test: {
          name: 'ui',
          include: ['ui/**/*.test.ts'],
          exclude: ['**/*.browser.test.ts'],
          environment: 'jsdom',
          setupFiles: ['dev/waitSetup.ts', 'dev/unitSetup.ts'],
          // Loads jsdom once per worker instead of once per file: a quarter of the processor time.
          pool: 'vmThreads',
        },
      },
      {
        extends: true,
        test: {
          name: 'node',
          include: ['{host,bridge,dev}/**/*.test.ts'],
          environment: 'node',
          setupFiles: 'dev/waitSetup.ts',
        },
      },
      {
        extends: true,
        test: {
          name: 'browser',
          include: ['ui/**/*.browser.test.ts'],
          setupFiles: ['dev/waitSetup.ts', 'dev/clipboardSetup.ts'],
          // A real browser on a busy machine: two more tries tell a fault from a hiccup.
          retry: process.env.CI ? 2 : 0,
          expect: { poll: { timeout: 20_000 } },
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({ launchOptions: chromiumOptions }),
            instances: [{ browser: 'chromium' }],
          },
        },
      },
      {
        extends: true,
        test: {
          name: 'e2e',
          include: ['test/**/*.test.ts'],
          globalSetup: 'test/setup.ts',
          // Each file starts a server and clients of its own, so the loaded modules may be shared.
          isolate: false,
          environment: 'node',
          // Long enough for a machine whose cores are all busy. What doesn't come ends a test sooner, by its own wait.
          testTimeout: 300_000,
          hookTimeout: 300_000,
          expect: { poll: { timeout: 30_000 } },
        },
      },
    ],
  },
})
