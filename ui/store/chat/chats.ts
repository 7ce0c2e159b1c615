import { computed, ref, toRaw } from 'vue'
import { ChatApi } from '@/api/ChatApi'
import { STORAGE_KEYS } from '@/constants/storageKeys'
import { ChatType } from '@/enum'
import type { Chat, Message, ReadReceipt } from '@/types'
import { createLatestGuard } from '@/utils/async'
import { createUserRecords } from '@/utils/userRecords'
import { ChatManagementService } from '../services/ChatManagementService'
import { ChatRoomService } from '../services/ChatRoomService'
import { useUserStore } from '../userStore'
import { countPinned, findChat, insertChat, isListed, removeChat, setUnreadCount, totalUnread } from './chatList'
import type { MessageLists } from './messageLists'

/** New chats until the server has them: after a restart nothing else knows of them. */
const unsavedChats = createUserRecords<Chat>(STORAGE_KEYS.preferences.unsavedChatPrefix)

/** Read marks only move forward: an answer can be older than what is known. */
function moveReadMark(chat: Chat | null, mark: 'lastReadTime' | 'peerLastReadTime', time = 0): void {
  if (chat && time > (chat[mark] ?? 0)) chat[mark] = time
}

/** The user's list of chats, which the server keeps for all devices. */
export function createChats({ addUnreadMessage, clearUnreadMessages, countUnread }: MessageLists) {
  const chats = ref<Chat[]>([])
  /** How the list has come from the server; while that has only failed, none but chats with news are here. */
  const state = ref<'unknown' | 'failed' | 'known'>('unknown')
  const guard = createLatestGuard()
  /** Chats that began here, with what the server knows of them: a reload asked for earlier cannot bring them yet. */
  const newcomers = new Map<Chat, 'saving' | 'saved' | 'unsaved'>()
  const users = useUserStore()
  const userId = (): string => users.user?.id ?? ''

  const getChat = (id: string): Chat | null => findChat(chats.value, id)

  async function reloadChats(): Promise<void> {
    const isCurrent = guard.start()
    for (const [chat, state] of newcomers) if (state === 'saved' || !isListed(chats.value, chat)) newcomers.delete(chat)
    try {
      const [pinned, others] = await Promise.all([ChatApi.topList(), ChatApi.list()])
      if (!isCurrent()) return
      show(pinned ?? [], others ?? [])
      state.value = 'known'
    } catch (error) {
      console.error('Chats not loaded:', error)
      if (isCurrent() && state.value === 'unknown') state.value = 'failed'
    }
  }

  function show(pinned: readonly Chat[], others: readonly Chat[]): void {
    const ids = new Set<string>()
    const next = [
      ...pinned.map((chat) => ({ ...chat, top: true })),
      ...others.map((chat) => (chat.top ? { ...chat, top: false } : chat)),
    ].filter(({ id }) => !ids.has(id) && ids.add(id))
    for (const { id } of newcomers.keys()) if (ids.has(id)) unsavedChats.forget(userId(), id)
    const own = toRaw(chats.value).filter((chat) => newcomers.has(chat) && !ids.has(chat.id))
    next.splice(countPinned(next), 0, ...own)

    for (const chat of next) {
      const shown = getChat(chat.id)
      // The server no longer knows the name of a group that has been disbanded; whoever reads in it does.
      if (!chat.name && shown && ChatRoomService.isNamed(shown)) {
        chat.name = shown.name
        chat.avatar ||= shown.avatar
      }
      chat.unreadCount = countUnread(chat.id)
      moveReadMark(chat, 'lastReadTime', shown?.lastReadTime)
      moveReadMark(chat, 'peerLastReadTime', shown?.peerLastReadTime)
    }
    const nameless = next.filter(({ name }) => !name)
    chats.value = next
    void nameChats(nameless)
    for (const chat of own) if (newcomers.get(chat) === 'unsaved') void introduce(chat)
  }

  /** A chat whose name could not be learned when it began was saved without one. */
  async function nameChats(nameless: readonly Chat[]): Promise<void> {
    for (const chat of nameless) {
      const details = await ChatRoomService.loadDetails(chat)
      if (details) await ChatManagementService.updateChatInfo(chats, chat.id, details.name, details.avatar)
    }
  }

  /** Lists the chat of a first message at once; its name follows, and then the server learns of it. */
  async function createChatRoom(message: Message, isEcho = false): Promise<void> {
    if (getChat(message.chatId)) return
    const chat = ChatRoomService.createChatRoom(message)
    chat.unreadCount = countUnread(chat.id)
    insertChat(chats, chat)
    await introduce(chat, isEcho)
  }

  /** Learns who the chat is with and saves it; the next load of the list tries again what fails on the way. */
  async function introduce(chat: Chat, isEcho = false): Promise<void> {
    startSaving(chat)
    const { isDenied, ...details } = (await ChatRoomService.loadDetails(chat)) ?? {}
    // Meanwhile a reload may have brought the chat, or the sign-in may have ended.
    const listed = getChat(chat.id)
    if (isDenied && isEcho) {
      // The last words to a group that the user has just left don't bring it back.
      removeChat(chats, chat)
      unsavedChats.forget(userId(), chat.id)
    } else if (listed && isListed(chats.value, chat)) {
      Object.assign(listed, details)
      await save(chat, ChatRoomService.isNamed(listed) ? listed.name : '')
    }
  }

  /** Lists and saves a chat that somebody begins here. */
  async function addNewChat(chat: Chat): Promise<void> {
    insertChat(chats, chat)
    await save(chat)
  }

  function startSaving(chat: Chat): void {
    newcomers.set(chat, 'saving')
    unsavedChats.keep(userId(), chat)
  }

  async function save(chat: Chat, name?: string): Promise<void> {
    startSaving(chat)
    const savedBy = userId()
    const isSettled = await ChatManagementService.saveNewChat(chats, chat, name)
    newcomers.set(chat, isSettled ? 'saved' : 'unsaved')
    if (isSettled) unsavedChats.forget(savedBy, chat.id)
  }

  /** Lists the chats that could not be saved before a restart; the next load of the list saves them. */
  function restoreUnsaved(): void {
    for (const chat of unsavedChats.read(userId())) {
      if (getChat(chat.id)) continue
      insertChat(chats, chat)
      newcomers.set(chat, 'unsaved')
    }
  }

  function markRead(chatId: string): void {
    clearUnreadMessages(chatId)
    showUnread(chatId)
  }

  function markUnread(chatId: string, messageId: string): void {
    addUnreadMessage(chatId, messageId)
    showUnread(chatId)
  }

  function showUnread(chatId: string): void {
    const chat = getChat(chatId)
    if (chat) setUnreadCount(chats.value, chat, countUnread(chatId))
  }

  /** The mark of a group member says nothing about the friend chat with them. */
  function setPeerLastReadTimeFromReceipt({ chatType, fromId, timestamp }: ReadReceipt): void {
    const chat = getChat(fromId)
    if (chatType !== ChatType.GROUP && chat?.type === ChatType.FRIEND) moveReadMark(chat, 'peerLastReadTime', timestamp)
  }

  async function updateChat(id: string, name: string, avatar: string, marksRead = true, save = true): Promise<void> {
    const updated = ChatManagementService.updateChatInfo(chats, id, name, avatar, save)
    if (marksRead && getChat(id)) markRead(id)
    await updated
  }

  function updateChatAvatar(id: string, avatar: string): void {
    const chat = getChat(id)
    if (chat && avatar) chat.avatar = avatar
  }

  function clear(): void {
    guard.cancel()
    newcomers.clear()
    chats.value = []
    state.value = 'unknown'
  }

  return {
    chats,
    hasFailed: computed(() => state.value === 'failed'),
    totalUnread: computed(() => totalUnread(chats.value)),
    getChat,
    reloadChats,
    createChatRoom,
    addNewChat,
    markRead,
    markUnread,
    setPeerLastReadTimeFromReceipt,
    setCurrentChatLastReadTime: (time: number, chatId: string): void =>
      moveReadMark(getChat(chatId), 'lastReadTime', time),
    setCurrentChatPeerLastReadTime: (time: number, chatId: string): void =>
      moveReadMark(getChat(chatId), 'peerLastReadTime', time),
    updateChat,
    updateChatAvatar,
    restoreUnsaved,
    delChat(id: string): Promise<boolean> {
      unsavedChats.forget(userId(), id)
      return ChatManagementService.deleteChat(chats, id)
    },
    topChat: (id: string): Promise<boolean> => ChatManagementService.topChat(chats, id),
    cancelTop: (id: string): Promise<boolean> => ChatManagementService.cancelTopChat(chats, id),
    moveUp: (id: string): Promise<void> => ChatManagementService.moveChatToTop(chats, id),
    clear,
  }
}
