import { onMounted, type Ref } from 'vue'

/** Adds to the `ElSwitch` inside `container` what it lacks for keyboards and screen readers. */
export function useSwitchInput(container: Readonly<Ref<HTMLElement | null>>, descriptionIds?: string): void {
  onMounted(() => {
    const input = container.value?.querySelector('input')
    if (descriptionIds) input?.setAttribute('aria-describedby', descriptionIds)
    // `ElSwitch` cancels clicks by key or label, so that screen readers would read the previous state.
    input?.addEventListener('click', (event) => event.stopPropagation())
  })
}
