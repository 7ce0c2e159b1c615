import { onActivated, onDeactivated, onUnmounted, type Ref, readonly, ref } from 'vue'

/** True while a page inside `KeepAlive` is the visible one. */
export function useIsActive(): Readonly<Ref<boolean>> {
  const isActive = ref(false)
  const leave = (): void => {
    isActive.value = false
  }
  onActivated(() => {
    isActive.value = true
  })
  onDeactivated(leave)
  onUnmounted(leave)
  return readonly(isActive)
}
