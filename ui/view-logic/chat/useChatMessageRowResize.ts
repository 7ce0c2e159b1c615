import {
  type ComponentPublicInstance,
  type InjectionKey,
  inject,
  type MaybeRefOrGetter,
  shallowRef,
  toValue,
  watch,
} from 'vue'
import { CHAT_MESSAGE_ROW_MARGIN } from './messageRows'

/** Called with the height of a row, including its margin. */
type RowHeightRegistry = (rowKey: string, height: number) => void

export const chatMessageRowHeightKey: InjectionKey<RowHeightRegistry> = Symbol('chatMessageRowHeight')

// A shared observer reports all changes of a frame together, which then cause a single update.
const reports = new WeakMap<Element, () => void>()
let observer: ResizeObserver | undefined
const sizes = (): ResizeObserver =>
  (observer ??= new ResizeObserver((entries) => {
    for (const { target } of entries) reports.get(target)?.()
  }))

/** Reports the real height of a row to the enclosing list. */
export function useChatMessageRowResize(rowKey: MaybeRefOrGetter<string>, enabled: MaybeRefOrGetter<boolean>) {
  const register = inject(chatMessageRowHeightKey, undefined)
  const root = shallowRef<Element>()

  function report(): void {
    const height = root.value?.getBoundingClientRect().height ?? 0
    if (height > 0) register?.(toValue(rowKey), height + CHAT_MESSAGE_ROW_MARGIN)
  }

  if (register) {
    watch(
      () => (toValue(enabled) ? root.value : undefined),
      (element, _, onCleanup) => {
        if (!element) return
        report()
        reports.set(element, report)
        // Rows that are added during the observer's callback would raise a "ResizeObserver loop" error.
        const next = requestAnimationFrame(() => sizes().observe(element))
        onCleanup(() => {
          cancelAnimationFrame(next)
          sizes().unobserve(element)
        })
      },
      { flush: 'post' },
    )
  }

  return {
    setRootRef(target: Element | ComponentPublicInstance | null): void {
      const element = target && '$el' in target ? target.$el : target
      root.value = element instanceof Element ? element : undefined
    },
  }
}
