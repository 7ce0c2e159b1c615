import { messageError } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { askToConfirm } from './askToConfirm'

const failures = new WeakSet<object>()

/** Returns true for the failed `import()` of a page or plug-in, which the user has been told about. */
export const isChunkFailure = (error: unknown): boolean =>
  typeof error === 'object' && error !== null && failures.has(error)

/** Returns the start page as the server has it now, or nothing without an answer. Also renews the browser's copy. */
async function loadStartPage(): Promise<string> {
  const response = await fetch(location.href, { cache: 'reload' })
  const page = await response.text()
  // A proxy or the sign-in page of a network may have answered.
  return response.ok && page.includes('id="t-iq-app"') ? page : ''
}

async function handleFailure(): Promise<void> {
  const startPage = await loadStartPage().catch(() => '')
  if (!startPage) return messageError(hookTranslate('common.missingChunk.failed'))
  const entry = document.querySelector('script[src]')?.getAttribute('src') ?? ''
  const isOutdated = !startPage.includes(entry)
  const isStarting = !document.querySelector('#t-iq-app')?.childElementCount
  if ((isOutdated && isStarting) || (await askToReload(isOutdated))) location.reload()
}

/** Without a new version, the connection was interrupted. Firefox and Safari never request the file again. */
const askToReload = (isOutdated: boolean): Promise<boolean> =>
  askToConfirm({
    title: isOutdated ? hookTranslate('common.missingChunk.title') : undefined,
    text: hookTranslate(`common.missingChunk.${isOutdated ? 'newVersion' : 'interrupted'}`),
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
