import { onScopeDispose, type Ref } from 'vue'
import { ChatType } from '@/enum'
import { subscribeGroupUserUpdate } from '@/store/services/groupUserUpdates'
import type { Chat } from '@/types'
import { coalesce } from '@/utils/async'

interface Options {
  chat: Readonly<Ref<Chat | null>>
  refreshGroupMutedUsers(groupId: string): Promise<void>
  refreshGroupPermissions(groupId: string): Promise<void>
}

/** Reloads the members and rights of the open group when they change. */
export function useChatGroupUserUpdate({ chat, refreshGroupMutedUsers, refreshGroupPermissions }: Options): void {
  // Adding fifty members causes fifty updates.
  const merged = (refresh: (groupId: string) => Promise<void>) =>
    coalesce(async () => {
      if (chat.value?.type === ChatType.GROUP) await refresh(chat.value.id)
    })
  const refreshMutes = merged(refreshGroupMutedUsers)
  const refreshAll = merged(refreshGroupPermissions)

  onScopeDispose(
    subscribeGroupUserUpdate(({ groupId, type }) => {
      if (chat.value?.type !== ChatType.GROUP || chat.value.id !== groupId) return
      void (type === 'mute' ? refreshMutes() : refreshAll())
    }),
  )
}
