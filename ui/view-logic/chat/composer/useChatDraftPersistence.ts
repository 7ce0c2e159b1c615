import { useEventListener } from '@vueuse/core'
import { onScopeDispose, type Ref, ref, watch } from 'vue'
import { useTextAreaStore } from '@/store/textAreaStore'
import type { Chat } from '@/types'
import { readText, toBoxMarkup } from './boxContent'
import { draftKeyOf, readDraft, saveDraft } from './drafts'
import { followEdit } from './sentTexts'

const SAVE_DELAY_MS = 500

interface Options {
  chat: Readonly<Ref<Chat | null>>
  userId: Readonly<Ref<string | undefined>>
}

/**
 * Saves the content of the message box as a draft and restores it when the chat is opened again. Each chat has its own
 * box: with a shared one, undo would bring back text from another chat.
 */
export function useChatDraftPersistence({ chat, userId }: Options) {
  const textArea = useTextAreaStore()
  const messageContent = ref('')
  let timer: ReturnType<typeof setTimeout> | undefined

  // An input event would miss the changes that other components make.
  const observer = new MutationObserver(() => {
    const { messageTextArea: box, draftKey } = textArea
    if (!box || !draftKey) return
    messageContent.value = readText(box)
    followEdit()
    clearTimeout(timer)
    timer = setTimeout(flushDraftSave, SAVE_DELAY_MS)
  })

  useEventListener(() => textArea.messageTextArea, ['beforeinput', 'paste'], followEdit, { capture: true })

  function flushDraftSave(box = textArea.messageTextArea): void {
    clearTimeout(timer)
    if (box && textArea.draftKey) saveDraft(textArea.draftKey, box.innerHTML)
  }

  watch(
    () => textArea.messageTextArea,
    (box, previous) => {
      if (previous) flushDraftSave(previous)
      observer.disconnect()
      const key = box ? draftKeyOf(chat.value, userId.value) : undefined
      textArea.draftKey = key
      messageContent.value = ''
      if (!box || !key) return
      box.innerHTML = toBoxMarkup(readDraft(key))
      messageContent.value = readText(box)
      observer.observe(box, { childList: true, characterData: true, subtree: true })
    },
    { immediate: true, flush: 'sync' },
  )
  useEventListener('pagehide', () => flushDraftSave())
  onScopeDispose(() => {
    flushDraftSave()
    observer.disconnect()
    textArea.draftKey = undefined
  })

  return { messageContent, flushDraftSave: () => flushDraftSave() }
}
