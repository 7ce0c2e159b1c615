import { CollectApi } from '@/api/CollectApi'
import { extractApiError, isErrorCode, isNotFoundError } from '@/api/TiqApiError'
import type { Collect, Message } from '@/types'
import { buildCollectFromMessage, resolveCollectedId } from '@/utils/collects'

/** Ids of messages known to be favourites. Incomplete: only the server has them all. */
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

/** Adds a message to the favourites. Returns false if it already was one. */
export async function collectMessage(message: Message): Promise<boolean> {
  const { id } = message
  if (isSourceMessageCollected(id)) return false
  let isNew = true
  try {
    await CollectApi.save(buildCollectFromMessage(message))
  } catch (error) {
    if (!isDuplicate(error)) throw error
    isNew = false
  }
  rememberSourceMessageId(id)
  return isNew
}

/** Deletes a favourite, so that its message can be collected again. */
export async function deleteCollect(id: string, collect: Collect): Promise<void> {
  try {
    await CollectApi.delete(id)
  } catch (error) {
    // Already deleted on another device.
    if (!isNotFoundError(error)) throw error
  }
  sourceMessageIdCache.delete(resolveCollectedId(collect) ?? '')
}
