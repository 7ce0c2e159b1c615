/*
 * Keeps the question in local storage under a key for each user, reads it once at the start and
 * removes the entry when the text becomes empty.
 */
import { type Ref, ref, watch } from 'vue'
import { STORAGE_KEYS } from '@/constants/storageKeys'
import { useUserStore } from '@/store/userStore'
import { StorageService } from '@/utils/storage'

/** The unsent question. It survives leaving the page and a restart. */
export function useQuestionDraft(): Ref<string> {
  const key = `${STORAGE_KEYS.preferences.questionPrefix}:${useUserStore().user?.id ?? ''}`
  const question = ref(StorageService.readLocal(key) ?? '')
  // Synchronous, so each change is stored before the assignment returns.
  watch(
    question,
    (text) => {
      if (text) StorageService.writeLocal(key, text)
      else StorageService.removeLocal(key)
    },
    { flush: 'sync' },
  )
  return question
}
