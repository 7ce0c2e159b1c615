import type { GroupUserUpdatePayload } from '@/types'

type Listener = (update: GroupUserUpdatePayload) => void

const listeners = new Set<Listener>()

/** Calls `listener` for every change of members or rights in any group. Returns a function that unsubscribes. */
export function subscribeGroupUserUpdate(listener: Listener): () => void {
  listeners.add(listener)
  return () => {
    listeners.delete(listener)
  }
}

export function emitGroupUserUpdate(update: GroupUserUpdatePayload): void {
  for (const listener of listeners) {
    try {
      listener(update)
    } catch (error) {
      console.error('处理群成员变更订阅失败:', error)
    }
  }
}
