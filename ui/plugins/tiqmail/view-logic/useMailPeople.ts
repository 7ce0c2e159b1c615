import { onDeactivated, onUnmounted, type Ref, ref } from 'vue'
import { useI18n } from 'vue-i18n'
import { messageError } from '@/constants/toasts'
import type { MailPerson } from '../types'

/** Who gets a mail: those who have been chosen can be taken out in the field, and others come in by the picker. */
export function useMailPeople(type: 'receiver' | 'copy', ids: Ref<string[]>, onChange: () => unknown) {
  const { t } = useI18n()
  const userOptions = ref<MailPerson[]>([])
  let closePicker = (): void => {}
  onDeactivated(() => closePicker())
  onUnmounted(() => closePicker())

  /** Nobody who is there already loses the place, even when the picker doesn't know them. */
  function add(people: readonly MailPerson[]): void {
    const known = new Set(userOptions.value.map(({ id }) => id))
    userOptions.value.push(...people.flatMap(({ id, name }) => (known.has(id) ? [] : { id, name })))
    ids.value = [...new Set([...ids.value, ...people.map(({ id }) => id)])]
  }

  return {
    userOptions,
    add,
    async choose(): Promise<void> {
      closePicker()
      let isWanted = true
      closePicker = () => {
        isWanted = false
      }
      try {
        const { default: openMailUserChoose } = await import('./openMailUserChoose')
        if (!isWanted) return
        closePicker = openMailUserChoose(type, ids.value, (users) => {
          add(users)
          onChange()
        })
      } catch (error) {
        console.error('User picker not loaded:', error)
        messageError(t('plugins.tiqmail.compose.messages.loadUserPickerFailed'))
      }
    },
  }
}
