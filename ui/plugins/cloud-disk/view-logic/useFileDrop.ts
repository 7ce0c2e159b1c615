import { useEventListener } from '@vueuse/core'
import { computed, type MaybeRefOrGetter, type Ref, ref, toValue } from 'vue'
import { messageWarning } from '@/constants/toasts'
import { hookTranslate } from '@/locales'

interface Options {
  area: Readonly<Ref<HTMLElement | null>>
  canDrop: MaybeRefOrGetter<boolean>
  take: (files: File[]) => void
}

/** Only files from outside the client: an image dragged within a page also brings HTML. */
const isFromOutside = ({ dataTransfer }: DragEvent): boolean =>
  !!dataTransfer?.types.includes('Files') && !dataTransfer.types.includes('text/html')

/** Checking for a folder reads the disk. From this many files on, only those without a file type are checked. */
const MANY_FILES = 200

/** Leaves out folders, which the browser presents as files, and warns about them. */
function extractFiles({ items }: DataTransfer): File[] {
  const isFolder = (item: DataTransferItem, { type }: File): boolean =>
    (items.length < MANY_FILES || !type) && item.webkitGetAsEntry()?.isDirectory === true
  const files = [...items].flatMap((item) => {
    const file = item.getAsFile()
    return file ? [{ file, isFolder: isFolder(item, file) }] : []
  })
  if (files.some((one) => one.isFolder)) messageWarning(hookTranslate('plugins.cloudDisk.dropZone.folders'))
  return files.filter((one) => !one.isFolder).map(({ file }) => file)
}

/** Lets the user drop files from outside the client on an element. */
export function useFileDrop({ area, canDrop, take }: Options) {
  /** The innermost element under the pointer. Its `dragenter` comes before the `dragleave` of the previous one. */
  const entered = ref<EventTarget | null>(null)

  function onDrag(event: DragEvent): void {
    // By default the browser would open a dropped file in place of the page.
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
