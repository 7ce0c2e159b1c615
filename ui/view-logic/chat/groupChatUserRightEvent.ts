import { showContextMenu } from '@/view-logic/menu/showContextMenu'

/** The context menu of a sender's avatar. In groups it can mention the sender. */
export function groupChatUserRightEvent(
  name: string,
  isGroup: boolean,
  atCallBack: ((name: string) => void) | undefined,
  event: MouseEvent,
): void {
  showContextMenu(event, isGroup && atCallBack ? [{ label: `@${name}`, onClick: () => atCallBack(name) }] : [])
}
