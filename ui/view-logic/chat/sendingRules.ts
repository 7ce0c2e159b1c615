import { ChatType, DictUtils } from '@/enum'
import { hookTranslate } from '@/locales'
import type { Chat, Group } from '@/types'

/** What the client knows about the user's rights in a chat. */
export interface SendingRights {
  chat: Pick<Chat, 'type'> | null
  /** The following fields describe the group. They are ignored in friend chats. */
  group?: Group
  isMember: boolean
  isMaster: boolean
  mutedUserIds: readonly string[]
  userId?: string
}

/** Returns why the user can't send anything to a chat: no text, no file and no message of a plug-in. */
export function findSendingBlock(rights: SendingRights): 'notGroupMember' | 'prohibition' | 'muted' | undefined {
  const { chat, group, isMember, isMaster, mutedUserIds, userId } = rights
  if (chat?.type !== ChatType.GROUP || !userId) return undefined
  if (!isMember) return 'notGroupMember'
  if (!isMaster && group?.prohibition === DictUtils.YES) return 'prohibition'
  return mutedUserIds.includes(userId) ? 'muted' : undefined
}

/** Returns true if a text mentions everybody in a group, in either language. */
export const mentionsAll = (chat: SendingRights['chat'], text: string): boolean =>
  chat?.type === ChatType.GROUP &&
  ['所有人', 'All', hookTranslate('chat.at.all')].some((name) => text.includes(`@[${name}]`))

/** Returns the reason to show if the server would refuse this text. */
export function findTextFault(
  text: string,
  { chat, isMaster, maxLength }: Pick<SendingRights, 'chat' | 'isMaster'> & { maxLength: number },
): string | undefined {
  if (!isMaster && mentionsAll(chat, text)) return hookTranslate('chat.validation.atAllMasterOnly')
  return text.length > maxLength ? hookTranslate('chat.validation.messageTooLong', { max: maxLength }) : undefined
}
