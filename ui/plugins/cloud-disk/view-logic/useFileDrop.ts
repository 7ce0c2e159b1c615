import { useEventListener } from '@vueuse/core'
import { computed, type MaybeRefOrGetter, type Ref, ref, toValue } from 'vue'
import { messageWarning } from '@/constants/toasts'
import { hookTranslate } from '@/locales'

interface Options {
  area: Readonly<Ref<HTMLElement | null>>
  canDrop: MaybeRefOrGetter<boolean>
  take: (files: File[]) => void
}

/** What lies outside the client has nothing to say of itself but that it is files; a picture of a page brings markup. */
const isFromOutside = ({ dataTransfer }: DragEvent): boolean =>
  !!dataTransfer?.types.includes('Files') && !dataTransfer.types.includes('text/html')

/** Asking whether something is a folder waits for the disk: among so many only those are asked whose name doesn't tell. */
const MANY = 200

/** A folder passes for a file, with a size of its own. It is left out and says why. */
function extractFiles({ items }: DataTransfer): File[] {
  const isFolder = (item: DataTransferItem, { type }: File): boolean =>
    (items.length < MANY || !type) && item.webkitGetAsEntry()?.isDirectory === true
  const files = [...items].flatMap((item) => {
    const file = item.getAsFile()
    return file ? [{ file, isFolder: isFolder(item, file) }] : []
  })
  if (files.some((one) => one.isFolder)) messageWarning(hookTranslate('plugins.cloudDisk.dropZone.folders'))
  return files.filter((one) => !one.isFolder).map(({ file }) => file)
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
