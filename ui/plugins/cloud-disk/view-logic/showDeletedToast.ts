/*
 * Builds the toast shown after a deletion, with a text for one or several items and a button that
 * closes the toast and then calls the caller's function for the recycle bin.
 */
import { ElButton } from 'element-plus'
import { h } from 'vue'
import { toast } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import type { CloudDiskI18nScope } from './pageConfig'

const TOAST_MS = 6000

/** Confirms a deletion with a toast that links to the recycle bin. */
export function showDeletedToast(count: number, i18nScope: CloudDiskI18nScope, openBin: () => unknown): void {
  const key = count > 1 ? 'deleteMovedBatch' : 'deleteMovedSingle'
  const deletedToast = toast(
    'success',
    h('span', { class: 'line' }, [
      hookTranslate(`plugins.cloudDisk.${i18nScope}.messages.${key}`, { count }),
      h(
        ElButton,
        {
          type: 'primary',
          link: true,
          // May use deletedToast although it is assigned by the surrounding call, since a click
          // can only come later.
          onClick(): void {
            deletedToast.close()
            openBin()
          },
        },
        () => hookTranslate('plugins.cloudDisk.recycle.actions.openShort'),
      ),
    ]),
    { duration: TOAST_MS, showClose: true },
  )
}
