import { openUserPicker } from '@/components/picker/openUserPicker'
import { hookTranslate } from '@/locales'
import type { UserSelectItem } from '@/types'
import { createLatestGuard } from '@/utils/async'
import { fetchUsersByIds } from '@/view-logic/picker/fetchUsersByIds'

/** Opens the user picker for recipients. Returns a function that closes it, or keeps it from opening. */
export default function openMailUserChoose(
  type: 'receiver' | 'copy',
  selectedUserIds: readonly string[] | undefined,
  callback: (users: UserSelectItem[]) => void,
  onOpen = (): void => {},
): () => void {
  const guard = createLatestGuard()
  const isCurrent = guard.start()
  let close = (): void => {}
  void fetchUsersByIds(selectedUserIds ?? []).then((initialUsers) => {
    if (!isCurrent()) return
    close = openUserPicker({
      preset: 'friendAndDept',
      title: hookTranslate(`plugins.tiqmail.userChoose.title.${type}`),
      initialUsers,
      chooseCurrentUser: false,
      onConfirm: callback,
    })
    onOpen()
  })
  return () => {
    guard.cancel()
    close()
  }
}
