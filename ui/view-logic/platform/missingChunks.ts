import { messageError } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { askToConfirm } from './askToConfirm'

const failures = new WeakSet<object>()

/** Returns true for the failed `import()` of a page or plug-in, which the user has been told about. */
export const isChunkFailure = (error: unknown): boolean =>
  typeof error === 'object' && error !== null && failures.has(error)

/** Returns true if the server has another version of the client. Also renews the browser's copy of the start page. */
async function hasNewVersion(): Promise<boolean> {
  const entry = document.querySelector('script[src]')?.getAttribute('src') ?? ''
  const response = await fetch(location.href, { cache: 'reload' })
  return response.ok && !(await response.text()).includes(entry)
}

async function handleFailure(): Promise<void> {
  const isOutdated = await hasNewVersion().catch(() => false)
  const isStarting = !document.querySelector('#t-iq-app')?.childElementCount
  if (!isOutdated) messageError(hookTranslate('common.missingChunk.failed'))
  else if (isStarting || (await askToReload())) location.reload()
}

const askToReload = (): Promise<boolean> =>
  askToConfirm({
    title: hookTranslate('common.missingChunk.title'),
    text: hookTranslate('common.missingChunk.newVersion'),
    confirmText: hookTranslate('common.missingChunk.reload'),
    type: 'info',
    isLasting: true,
  })

let isHandling = false

function handleMissingChunk({ payload }: VitePreloadErrorEvent): void {
  failures.add(payload)
  if (isHandling) return
  isHandling = true
  void handleFailure().finally(() => {
    isHandling = false
  })
}

// In a browser, the code of a page may be gone when it is first opened: a new version has replaced it on the server.
if (import.meta.env.VITE_TYPE === 'WEB') addEventListener('vite:preloadError', handleMissingChunk)
