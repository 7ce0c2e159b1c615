import { mountModalApp } from '@/view-logic/platform/mountModalApp'
import type { AliasOptions } from './AliasOptions'
import EditAliasDialog from './EditAliasDialog.vue'

/** Opens the dialog for an alias: the remark for a friend or the user's own nickname in a group. */
export function openEditAliasDialog(options: AliasOptions): void {
  mountModalApp(EditAliasDialog, { ...options }, { withRouter: true })
}
