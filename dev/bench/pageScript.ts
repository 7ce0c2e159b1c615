import { join } from 'node:path'
import { build } from 'vite'

/** Builds the script that measures inside the page. It runs before the page's own scripts. */
export async function buildPageScript(): Promise<string> {
  const [bundle] = [
    await build({
      configFile: false,
      logLevel: 'error',
      define: { 'process.env.NODE_ENV': '"production"' },
      build: {
        write: false,
        lib: { entry: join(import.meta.dirname, 'page/index.ts'), formats: ['iife'], name: 'benchPage' },
      },
    }),
  ].flat()
  if (!bundle || !('output' in bundle)) throw new Error('No script came of the build.')
  return bundle.output[0].code
}
