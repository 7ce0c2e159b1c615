import { type Ref, shallowRef, watch } from 'vue'
import { createLatestGuard } from '@/utils/async'
import { containsKeyword } from './keywordFilter'

/** Milliseconds of searching before the browser may handle input again. */
const SLICE = 12

interface Options<T> {
  items: Readonly<Ref<readonly T[]>>
  keyword: Readonly<Ref<string>>
  /** Returns the texts to search. One match is enough. */
  keysOf: (item: T) => readonly string[]
}

/** `keywordFilter` for long lists: it searches in slices, so the page stays responsive. */
export function useKeywordSearch<T>({ items, keyword, keysOf }: Options<T>) {
  const found = shallowRef<readonly T[]>([])
  const guard = createLatestGuard()

  async function search(all: readonly T[], text: string): Promise<void> {
    const isCurrent = guard.start()
    const hits: T[] = []
    let end = performance.now() + SLICE
    for (const item of all) {
      if (performance.now() > end) {
        await new Promise((resolve) => setTimeout(resolve))
        if (!isCurrent()) return
        end = performance.now() + SLICE
      }
      if (keysOf(item).some((key) => containsKeyword(key, text))) hits.push(item)
    }
    found.value = hits
  }

  watch(
    [items, () => keyword.value.trim()],
    ([all, text]) => {
      guard.cancel()
      if (text) void search(all, text)
      else found.value = all
    },
    { immediate: true },
  )
  return found
}
