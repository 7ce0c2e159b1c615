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

/** New chats that the server hasn't saved yet. They are stored to survive a restart. */
const unsavedChats = createUserRecords<Chat>(STORAGE_KEYS.preferences.unsavedChatPrefix)

/** Read marks only move forward: a response can be older than the known state. */
function moveReadMark(chat: Chat | null, mark: 'lastReadTime' | 'peerLastReadTime', time = 0): void {
  if (chat && time > (chat[mark] ?? 0)) chat[mark] = time
}

/** The user's list of chats. The server keeps it for all devices. */
export function createChats({ addUnreadMessage, clearUnreadMessages, countUnread }: MessageLists) {
  const chats = ref<Chat[]>([])
  /** Whether the list was loaded. After "failed" it holds only chats with new messages. */
  const state = ref<'unknown' | 'failed' | 'known'>('unknown')
  const guard = createLatestGuard()
  /**
   * Chats added here since the last reload, and whether the server has saved them. A response to an earlier request
   * lacks them.
   */
  const newChats = new Map<Chat, 'saving' | 'saved' | 'unsaved'>()
  const users = useUserStore()
  const userId = (): string => users.user?.id ?? ''

  const getChat = (id: string): Chat | null => findChat(chats.value, id)

  async function reloadChats(): Promise<void> {
    const isCurrent = guard.start()
    for (const [chat, state] of newChats) if (state === 'saved' || !isListed(chats.value, chat)) newChats.delete(chat)
    ChatManagementService.forgetSavedMoves()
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
      ...ChatManagementService.repeatMoves(others).map((chat) => (chat.top ? { ...chat, top: false } : chat)),
    ].filter(({ id }) => !ids.has(id) && ids.add(id))
    for (const { id } of newChats.keys()) if (ids.has(id)) unsavedChats.forget(userId(), id)
    const unlisted = toRaw(chats.value).filter((chat) => newChats.has(chat) && !ids.has(chat.id))
    next.splice(countPinned(next), 0, ...unlisted)

    for (const chat of next) {
      const shown = getChat(chat.id)
      // The server returns no name for a disbanded group: keep the known one.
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
    for (const chat of unlisted) if (newChats.get(chat) === 'unsaved') void nameAndSave(chat)
  }

  /** Names the chats that were saved without a name because their details could not be loaded. */
  async function nameChats(nameless: readonly Chat[]): Promise<void> {
    for (const chat of nameless) {
      const details = await ChatRoomService.loadDetails(chat)
      if (details) await ChatManagementService.updateChatInfo(chats, chat.id, details.name, details.avatar)
    }
  }

  /** Adds the chat of a first message at once. Its name is loaded afterwards, and then the chat is saved. */
  async function createChatRoom(message: Message, isOwn = false): Promise<void> {
    if (getChat(message.chatId)) return
    const chat = ChatRoomService.createChatRoom(message)
    chat.unreadCount = countUnread(chat.id)
    insertChat(chats, chat)
    await nameAndSave(chat, isOwn)
  }

  /** Loads a chat's name and saves the chat. If that fails, the next reload of the list tries again. */
  async function nameAndSave(chat: Chat, isOwn = false): Promise<void> {
    startSaving(chat)
    const { isDenied, ...details } = (await ChatRoomService.loadDetails(chat)) ?? {}
    // A reload may have replaced the chat, or the user may have signed out.
    const listed = getChat(chat.id)
    if (isDenied && isOwn) {
      // The user's last message must not bring back a group that the user has just left.
      removeChat(chats, chat)
      unsavedChats.forget(userId(), chat.id)
    } else if (listed && isListed(chats.value, chat)) {
      Object.assign(listed, details)
      await save(chat, ChatRoomService.isNamed(listed) ? listed.name : '')
    }
  }

  /** Adds a chat that the user opens, and saves it. */
  async function addNewChat(chat: Chat): Promise<void> {
    insertChat(chats, chat)
    await save(chat)
  }

  function startSaving(chat: Chat): void {
    newChats.set(chat, 'saving')
    unsavedChats.keep(userId(), chat)
  }

  async function save(chat: Chat, name?: string): Promise<void> {
    startSaving(chat)
    const savedBy = userId()
    const isSettled = await ChatManagementService.saveNewChat(chats, chat, name)
    newChats.set(chat, isSettled ? 'saved' : 'unsaved')
    if (isSettled) unsavedChats.forget(savedBy, chat.id)
  }

  /** Adds the chats that could not be saved before a restart. The next reload of the list saves them. */
  function restoreUnsaved(): void {
    for (const chat of unsavedChats.read(userId())) {
      if (getChat(chat.id)) continue
      insertChat(chats, chat)
      newChats.set(chat, 'unsaved')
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

  /** A group member's read mark doesn't apply to the friend chat with them. */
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
    newChats.clear()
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
