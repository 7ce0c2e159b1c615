import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import { MessageApi } from '@/api/MessageApi'
import { resolveApiErrorMessage } from '@/api/TiqApiError'
import { UserApi } from '@/api/UserApi'
import { messageError } from '@/constants/toasts'
import { ChatType, SendCode } from '@/enum'
import { hasText, hookTranslate } from '@/locales'
import { useChatStore } from '@/store/chatStore'
import { notifyGroupAccessDenied, showGroupApiErrorMessage } from '@/store/services/groupAccess'
import { type GroupDetailBundle, loadGroupDetailBundle, loadGroupMutedUserIds } from '@/store/services/groupDetail'
import { useUserStore } from '@/store/userStore'
import type { Chat, Group, Message, User } from '@/types'
import { displayInFriendContext } from '@/utils/displayName'
import { MessageBuilder } from '@/utils/MessageBuilder'

const LATEST_COUNT = 100
const LOAD_FAILED = 'chat.error.loadChatInfoFailed'

interface GroupSession {
  group?: Group
  users: User[]
  mutedUserIds: string[]
  isMaster: boolean
  /** The user may take part; in a friend chat always. */
  isValidatedUser: boolean
}

const NOTHING_LOADED: GroupSession = { users: [], mutedUserIds: [], isMaster: false, isValidatedUser: true }

/** What the open chat needs from the server: its group or friend, and the latest messages. */
export function useChatInit() {
  const chatStore = useChatStore()
  const userStore = useUserStore()
  const loading = ref(false)
  const session = shallowRef(NOTHING_LOADED)

  // Whatever an earlier chat has asked for is no longer for this view.
  let turn = 0
  const beginTurn = (): (() => boolean) => {
    turn += 1
    const own = turn
    return () => own === turn
  }
  const inThisTurn = (): (() => boolean) => {
    const own = turn
    return () => own === turn
  }
  onScopeDispose(beginTurn)

  async function loadMessages(chatId: string, chatType: ChatType, user: User, stands = inThisTurn()): Promise<void> {
    loading.value = true
    try {
      const messages: Message[] = (await MessageApi.list(chatId, user.id, chatType, LATEST_COUNT)) ?? []
      if (userStore.user?.id === user.id) chatStore.addHistory(messages, chatId)
    } catch (error) {
      console.error('Messages not loaded:', error)
      if (stands()) messageError(hookTranslate('chat.error.loadMessagesFailed'))
    } finally {
      if (stands()) loading.value = false
    }
  }

  function applyGroup(chatId: string, bundle: GroupDetailBundle): void {
    const { group, users, mutedUserIds, isMaster, isMember } = bundle
    session.value = { group: group ?? undefined, users, mutedUserIds, isMaster, isValidatedUser: isMember }
    if (group) void chatStore.updateChat(chatId, group.name, group.avatar ?? '', false, false)
    for (const { id, name, avatar, groupNickName } of users) userStore.storeUser(id, { name, avatar, groupNickName })
    if (!isMember) notifyGroupAccessDenied(bundle.accessDeniedMessage)
  }

  async function loadGroup(chatId: string, user: User, stands: () => boolean): Promise<void> {
    const bundle = await loadGroupDetailBundle(chatId, user.id)
    if (!stands()) return
    applyGroup(chatId, bundle)
    if (bundle.isMember) await loadMessages(chatId, ChatType.GROUP, user, stands)
    if (bundle.error) throw bundle.error
  }

  async function loadFriend(chatId: string): Promise<void> {
    const peer = await UserApi.getUser(chatId)
    const { name, avatar, remark } = peer
    void chatStore.updateChat(chatId, displayInFriendContext(peer), avatar ?? '', false, false)
    userStore.storeUser(chatId, { name, avatar, remark })
  }

  async function loadUserOrGroup(chatId: string, chatType: ChatType, user: User): Promise<void> {
    const stands = beginTurn()
    session.value = NOTHING_LOADED
    loading.value = true
    try {
      if (chatType === ChatType.GROUP) await loadGroup(chatId, user, stands)
      else await Promise.all([loadFriend(chatId), loadMessages(chatId, chatType, user, stands)])
    } catch (error) {
      console.error('Chat not loaded:', error)
      if (stands()) messageError(resolveApiErrorMessage(error, hookTranslate, hasText, LOAD_FAILED))
    } finally {
      if (stands()) loading.value = false
    }
  }

  async function refreshGroupMutedUsers(groupId: string): Promise<void> {
    const stands = inThisTurn()
    const { mutedUserIds, accessDenied, accessDeniedMessage, error } = await loadGroupMutedUserIds(groupId)
    if (!stands()) return
    if (error) {
      console.error('Muted members not loaded:', error)
      return
    }
    session.value = { ...session.value, mutedUserIds, isValidatedUser: session.value.isValidatedUser && !accessDenied }
    if (accessDenied) notifyGroupAccessDenied(accessDeniedMessage)
  }

  async function refreshGroupPermissions(groupId: string): Promise<void> {
    if (!userStore.user) return
    const stands = inThisTurn()
    const bundle = await loadGroupDetailBundle(groupId, userStore.user.id)
    if (!stands()) return
    // A failed load says nothing about the group: what is known stays.
    if (bundle.error) showGroupApiErrorMessage(bundle.error, LOAD_FAILED)
    else applyGroup(groupId, bundle)
  }

  return {
    loading,
    group: computed(() => session.value.group),
    users: computed(() => session.value.users),
    groupUserCount: computed(() => session.value.users.length),
    mutedUserIds: computed(() => session.value.mutedUserIds),
    isMaster: computed(() => session.value.isMaster),
    isValidatedUser: computed(() => session.value.isValidatedUser),
    readMessage: ({ id, type }: Chat): void => {
      MessageBuilder.send(SendCode.READ, MessageBuilder.base(id, type))
    },
    loadMessages,
    loadUserOrGroup,
    refreshGroupMutedUsers,
    refreshGroupPermissions,
  }
}
