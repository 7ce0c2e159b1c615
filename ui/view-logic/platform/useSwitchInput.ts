import { onMounted, type Ref } from 'vue'

/** What the kit's switch inside an element lacks. */
export function useSwitchInput(around: Readonly<Ref<HTMLElement | null>>, descriptionIds?: string): void {
  onMounted(() => {
    const input = around.value?.querySelector('input')
    // It takes a name, but no description.
    if (descriptionIds) input?.setAttribute('aria-describedby', descriptionIds)
    // It also cancels the clicks that come from the keyboard or the label, and screen readers get the state before them.
    input?.addEventListener('click', (event) => event.stopPropagation())
  })
}
