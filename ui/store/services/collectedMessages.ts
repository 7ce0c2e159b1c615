import { CollectApi } from '@/api/CollectApi'
import { extractApiError, isErrorCode, isNotFoundError } from '@/api/TiqApiError'
import { useUserStore } from '@/store/userStore'
import type { Collect, Message } from '@/types'
import { buildCollectFromMessage, resolveCollectedId } from '@/utils/collects'

/** Messages that this sign-in has met among its favourites. There may be more: only the server knows all. */
const sourceMessageIdCache = new Set<string>()

export const isSourceMessageCollected = (messageId: string): boolean => sourceMessageIdCache.has(messageId)

export function rememberSourceMessageId(messageId: string | undefined): void {
  if (messageId) sourceMessageIdCache.add(messageId)
}

export function rememberCollectSourceIds(collects: readonly Collect[]): void {
  for (const collect of collects) rememberSourceMessageId(resolveCollectedId(collect))
}

export const forgetCollectedMessages = (): void => sourceMessageIdCache.clear()

const isDuplicate = (error: unknown): boolean => isErrorCode(extractApiError(error)?.data, 'COLLECT_DUPLICATE')

/** Keeps a message as a favourite. False when it was one already. */
export async function collectMessage(message: Message): Promise<boolean> {
  const { id } = message
  if (isSourceMessageCollected(id)) return false
  const userStore = useUserStore()
  const userId = userStore.user?.id
  let isNew = true
  try {
    await CollectApi.save(buildCollectFromMessage(message))
  } catch (error) {
    if (!isDuplicate(error)) throw error
    isNew = false
  }
  // Whoever has signed in since has favourites of their own.
  if (userStore.user?.id === userId) rememberSourceMessageId(id)
  return isNew
}

/** Its message can be collected again afterwards. */
export async function deleteCollect(id: string, collect: Collect): Promise<void> {
  try {
    await CollectApi.delete(id)
  } catch (error) {
    // Another device was faster.
    if (!isNotFoundError(error)) throw error
  }
  sourceMessageIdCache.delete(resolveCollectedId(collect) ?? '')
}
