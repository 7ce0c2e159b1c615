import { onDeactivated, onUnmounted, type Ref, ref } from 'vue'
import { useI18n } from 'vue-i18n'
import { messageError } from '@/constants/toasts'
import { useIsSlow } from '@/view-logic/platform/useIsSlow'
import type { MailPerson } from '../types'

/** Who gets a mail: those who have been chosen can be taken out in the field, and others come in by the picker. */
export function useMailPeople(type: 'receiver' | 'copy', ids: Ref<string[]>, onChange: () => unknown) {
  const { t } = useI18n()
  const userOptions = ref<MailPerson[]>([])
  /** The picker waits for those who have been chosen before. */
  const isOpening = ref(false)
  let closePicker = (): void => {}
  function leavePicker(): void {
    isOpening.value = false
    closePicker()
  }
  onDeactivated(leavePicker)
  onUnmounted(leavePicker)

  /** Nobody who is there already loses the place, even when the picker doesn't know them. */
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
      leavePicker()
      isOpening.value = true
      let isWanted = true
      closePicker = () => {
        isWanted = false
      }
      try {
        const { default: openMailUserChoose } = await import('./openMailUserChoose')
        if (!isWanted) return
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
