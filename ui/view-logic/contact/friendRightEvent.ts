/*
 * Builds a context menu with a single delete entry, whose click asks for confirmation before the
 * friend is removed.
 */
import { hookTranslate } from '@/locales'
import { showContextMenu } from '@/view-logic/menu/showContextMenu'
import { confirmAndDeleteFriend } from './deleteFriend'

/** Opens the context menu of a friend. */
export function friendRightEvent(friendId: string, event: MouseEvent): void {
  const remove = { label: hookTranslate('common.actions.delete'), onClick: () => void confirmAndDeleteFriend(friendId) }
  showContextMenu(event, [remove])
}
