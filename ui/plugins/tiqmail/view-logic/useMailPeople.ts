import { onDeactivated, onUnmounted, type Ref, ref } from 'vue'
import { useI18n } from 'vue-i18n'
import { messageError } from '@/constants/toasts'
import { createLatestGuard } from '@/utils/async'
import { useIsSlow } from '@/view-logic/platform/useIsSlow'
import type { MailPerson } from '../types'

/** The recipients or Cc of a mail, and the user picker that adds to them. */
export function useMailPeople(type: 'receiver' | 'copy', ids: Ref<string[]>, onChange: () => unknown) {
  const { t } = useI18n()
  const userOptions = ref<MailPerson[]>([])
  /** The picker opens once the people chosen before are loaded. */
  const isOpening = ref(false)
  const guard = createLatestGuard()
  let closePicker = (): void => {}
  function dismissPicker(): void {
    guard.cancel()
    isOpening.value = false
    closePicker()
  }
  onDeactivated(dismissPicker)
  onUnmounted(dismissPicker)

  /** Keeps the order and the people already chosen, even if the picker did not return them. */
  function add(people: readonly MailPerson[]): void {
    const known = new Set(userOptions.value.map(({ id }) => id))
    userOptions.value.push(...people.flatMap(({ id, name }) => (known.has(id) ? [] : { id, name })))
    ids.value = [...new Set([...ids.value, ...people.map(({ id }) => id)])]
  }

  return {
    userOptions,
    add,
    isSlow: useIsSlow(isOpening),
    async choose(): Promise<void> {
      if (isOpening.value) return
      dismissPicker()
      isOpening.value = true
      const isCurrent = guard.start()
      try {
        const { default: openMailUserChoose } = await import('./openMailUserChoose')
        if (!isCurrent()) return
        const take = (users: MailPerson[]): void => {
          add(users)
          onChange()
        }
        closePicker = openMailUserChoose(type, ids.value, take, () => {
          isOpening.value = false
        })
      } catch (error) {
        isOpening.value = false
        console.error('User picker not loaded:', error)
        messageError(t('plugins.tiqmail.compose.messages.loadUserPickerFailed'))
      }
    },
  }
}
