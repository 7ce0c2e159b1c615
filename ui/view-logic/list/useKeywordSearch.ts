import { type Ref, shallowRef, watch } from 'vue'
import { isFoundIn } from './keywordFilter'

/** Milliseconds of searching at a time; then whoever types has their turn. */
const SLICE = 12

interface Options<T> {
  items: Readonly<Ref<readonly T[]>>
  keyword: Readonly<Ref<string>>
  /** The texts of which one has to hold the keyword. */
  keysOf: (item: T) => readonly string[]
}

/** `keywordFilter` for lists of any length: a short one is searched at once, a long one without holding up the page. */
export function useKeywordSearch<T>({ items, keyword, keysOf }: Options<T>) {
  const found = shallowRef<readonly T[]>([])

  async function search(all: readonly T[], text: string, isWanted: () => boolean): Promise<void> {
    const hits: T[] = []
    let end = performance.now() + SLICE
    for (const item of all) {
      if (performance.now() > end) {
        await new Promise((resolve) => setTimeout(resolve))
        if (!isWanted()) return
        end = performance.now() + SLICE
      }
      if (keysOf(item).some((key) => isFoundIn(key, text))) hits.push(item)
    }
    found.value = hits
  }

  watch(
    [items, () => keyword.value.trim()],
    ([all, text], _, onCleanup) => {
      let isWanted = true
      onCleanup(() => {
        isWanted = false
      })
      if (text) void search(all, text, () => isWanted)
      else found.value = all
    },
    { immediate: true },
  )
  return found
}
