import { useEventListener } from '@vueuse/core'
import { computed, type MaybeRefOrGetter, type Ref, ref, toValue } from 'vue'
import { messageError, messageWarning } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { CloudDiskApiError } from '../api/CloudDiskApiError'

interface Options {
  area: Readonly<Ref<HTMLElement | null>>
  canDrop: MaybeRefOrGetter<boolean>
  take: (files: File[]) => void
}

/** What lies outside the client has nothing to say of itself but that it is files; a picture of a page brings markup. */
const isFromOutside = ({ dataTransfer }: DragEvent): boolean =>
  !!dataTransfer?.types.includes('Files') && !dataTransfer.types.includes('text/html')

/** Files that can be uploaded. Whatever was dropped with them is left out, and says why. */
function extractFiles({ items }: DataTransfer): File[] {
  const files: File[] = []
  let hasFolder = false
  let hasEmpty = false
  for (const item of items) {
    const file = item.getAsFile()
    // A folder passes for a file, with a size of its own.
    if (item.webkitGetAsEntry()?.isDirectory) hasFolder = true
    else if (file?.size) files.push(file)
    else if (file) hasEmpty = true
  }
  if (hasFolder) messageWarning(hookTranslate('plugins.cloudDisk.dropZone.folders'))
  if (hasEmpty) messageError(CloudDiskApiError.of('fileZero').message)
  return files
}

/** An element that takes files which are dragged onto it from outside. */
export function useFileDrop({ area, canDrop, take }: Options) {
  /** The innermost element below the files: one is entered before the other is left. */
  const entered = ref<EventTarget | null>(null)

  function onDrag(event: DragEvent): void {
    // A file that nobody takes would be opened in place of the page.
    event.preventDefault()
    const mayDrop = toValue(canDrop) && isFromOutside(event)
    if (event.dataTransfer) event.dataTransfer.dropEffect = mayDrop ? 'copy' : 'none'
    entered.value = isFromOutside(event) ? event.target : null
  }
  useEventListener(area, ['dragenter', 'dragover'], onDrag)
  useEventListener(area, 'dragleave', ({ target }) => {
    if (target === entered.value) entered.value = null
  })
  useEventListener(area, 'drop', (event) => {
    event.preventDefault()
    entered.value = null
    if (!toValue(canDrop) || !isFromOutside(event) || !event.dataTransfer) return
    const files = extractFiles(event.dataTransfer)
    if (files.length) take(files)
  })

  return { isDragOver: computed(() => entered.value !== null && toValue(canDrop)) }
}
