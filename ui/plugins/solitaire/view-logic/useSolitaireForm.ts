import { computed, reactive, ref } from 'vue'
import { signInSignal } from '@/api/session'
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
  /** Others have it already. */
  readonly: boolean
}

interface Options {
  chatId: string
  /** The card whose list is joined; without one a list is started. */
  message?: Message
  onDone: () => void
}

/** A sign-up list that is being started or joined. */
export function useSolitaireForm({ chatId, message, onDone }: Options) {
  const userStore = useUserStore()
  const joined = message && readSolitaire(message.extend)
  const say = (show: (text: string) => void, name: string): void =>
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
    // Nobody is asked for what they can't write: a card from elsewhere may lack it.
    if (!message && !content.trim()) return say(messageWarning, 'descriptionRequired')
    if (entries.some((entry) => !entry.trim())) return say(messageWarning, 'itemsRequired')
    if (!userId) return say(messageError, 'userFetchFailed')
    if (!entries.length) return say(messageError, 'minItem')

    const signIn = signInSignal()
    const solitaireId = joined?.solitaireId || crypto.randomUUID()
    isBusy.value = true
    try {
      // A muted member's entries would be stored, and the message that shows them refused.
      const { group, ...rights } = await loadGroupDetailBundle(chatId, userId)
      if (signIn.aborted) return
      const chat = { type: ChatType.GROUP }
      const block = findSendingBlock({ ...rights, chat, group: group ?? undefined, userId })
      if (block) return messageWarning(hookTranslate(`chat.validation.${block}SendBlocked`))
      const items = await SolitaireApi.join(solitaireId, entries)
      if (signIn.aborted) return
      void send(content, { fromId: joined?.fromId || userId, solitaireId, items })
      onDone()
    } catch (error) {
      console.error('Sign-up list not changed:', error)
      if (!signIn.aborted) say(messageError, message ? 'joinFailed' : 'createFailed')
    } finally {
      isBusy.value = false
    }
  }

  /** Every change is a card of its own; older ones stay as they were. */
  async function send(content: string, solitaire: Solitaire): Promise<void> {
    const card: Message = {
      ...MessageBuilder.base(chatId, ChatType.GROUP),
      messageType: SolitaireMessageType.SOLITAIRE,
      content,
      extend: { ...solitaire },
    }
    sendOptimisticMessage(SendCode.MESSAGE, card)
    if ((await whenDelivered([card])).length) say(messageSuccess, message ? 'joinSuccess' : 'createSuccess')
  }

  return {
    form,
    isBusy,
    canRemove: computed(() => ownRows.value.length > 1),
    addItem: (): void => {
      form.items.push(createOwnRow())
    },
    removeItem({ key, readonly }: Row): void {
      if (readonly) say(messageWarning, 'cannotRemove')
      else form.items = form.items.filter((row) => row.key !== key)
    },
    confirm,
  }
}
