import { computed, reactive, ref } from 'vue'
import { messageError, messageSuccess, messageWarning } from '@/constants/toasts'
import { ChatType, SendCode } from '@/enum'
import { hookTranslate } from '@/locales'
import { loadGroupDetailBundle } from '@/store/services/groupDetail'
import { MessageBuilder } from '@/store/services/MessageBuilder'
import { sendOptimisticMessage, whenDelivered } from '@/store/services/optimisticSend'
import { useUserStore } from '@/store/userStore'
import type { Message } from '@/types'
import { findSendingBlock } from '@/view-logic/chat/sendingRules'
import { SolitaireApi } from '../api/SolitaireApi'
import { type Solitaire, type SolitaireItem, SolitaireMessageType } from '../types'
import { readSolitaire } from '../utils/readSolitaire'

interface Row extends SolitaireItem {
  key: number
  /** The entry is already stored on the server. */
  readonly: boolean
}

interface Options {
  chatId: string
  /** The card whose list is joined. Without it a new list is started. */
  message?: Message
  onDone: () => void
}

/** The form for starting or joining a sign-up list. */
export function useSolitaireForm({ chatId, message, onDone }: Options) {
  const userStore = useUserStore()
  const joined = message && readSolitaire(message.extend)
  const notify = (show: (text: string) => void, name: string): void =>
    show(hookTranslate(`plugins.solitaire.create.messages.${name}`))

  let lastKey = 0
  const createRow = (item: SolitaireItem, readonly: boolean): Row => ({ ...item, readonly, key: ++lastKey })
  const createOwnRow = (): Row => createRow({ username: userStore.user?.name ?? '', content: '' }, false)
  const form = reactive({
    title: message?.content ?? '',
    items: [...(joined?.items ?? []).map((item) => createRow(item, true)), createOwnRow()],
  })
  const ownRows = computed(() => form.items.filter(({ readonly }) => !readonly))
  const isBusy = ref(false)

  async function confirm(): Promise<void> {
    if (isBusy.value) return
    const content = form.title
    const entries = ownRows.value.map((row) => row.content)
    const userId = userStore.user?.id
    // When joining, the description is read-only, and cards of other clients may lack it.
    if (!message && !content.trim()) return notify(messageWarning, 'descriptionRequired')
    if (entries.some((entry) => !entry.trim())) return notify(messageWarning, 'itemsRequired')
    if (!userId) return notify(messageError, 'userFetchFailed')
    if (!entries.length) return notify(messageError, 'minItem')

    const solitaireId = joined?.solitaireId || crypto.randomUUID()
    isBusy.value = true
    try {
      // Check first: the server would store the entries of a muted member, but refuse the new card.
      const { group, ...rights } = await loadGroupDetailBundle(chatId, userId)
      const chat = { type: ChatType.GROUP }
      const block = findSendingBlock({ ...rights, chat, group: group ?? undefined, userId })
      if (block) return messageWarning(hookTranslate(`chat.validation.${block}SendBlocked`))
      const items = await SolitaireApi.join(solitaireId, entries)
      void send(content, { fromId: joined?.fromId || userId, solitaireId, items })
      onDone()
    } catch (error) {
      console.error('Sign-up list not changed:', error)
      notify(messageError, message ? 'joinFailed' : 'createFailed')
    } finally {
      isBusy.value = false
    }
  }

  /** Sends the changed list as a new card. Older cards keep their state. */
  async function send(content: string, solitaire: Solitaire): Promise<void> {
    const card: Message = {
      ...MessageBuilder.base(chatId, ChatType.GROUP),
      messageType: SolitaireMessageType.SOLITAIRE,
      content,
      extend: { ...solitaire },
    }
    sendOptimisticMessage(SendCode.MESSAGE, card)
    if ((await whenDelivered([card])).length) notify(messageSuccess, message ? 'joinSuccess' : 'createSuccess')
  }

  return {
    form,
    isBusy,
    canRemove: computed(() => ownRows.value.length > 1),
    addItem: (): void => {
      form.items.push(createOwnRow())
    },
    removeItem({ key, readonly }: Row): void {
      if (readonly) notify(messageWarning, 'cannotRemove')
      else form.items = form.items.filter((row) => row.key !== key)
    },
    confirm,
  }
}
