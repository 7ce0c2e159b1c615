import { showContextMenu } from '@/view-logic/menu/showContextMenu'

/** The menu of a sender's picture: members of a group can be mentioned from it. */
export function groupChatUserRightEvent(
  name: string,
  isGroup: boolean,
  atCallBack: ((name: string) => void) | undefined,
  event: MouseEvent,
): void {
  showContextMenu(event, isGroup && atCallBack ? [{ label: `@${name}`, onClick: () => atCallBack(name) }] : [])
}
