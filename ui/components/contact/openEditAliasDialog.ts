import { mountModalApp } from '@/view-logic/platform/mountModalApp'
import EditAliasDialog from './EditAliasDialog.vue'

export interface AliasOptions {
  title: string
  /** Also the error text when the alias is required and empty. */
  placeholder: string
  confirmText: string
  initialValue?: string
  /** An empty text clears the alias. */
  allowEmpty: boolean
  /** Saves the alias. The dialog stays open if it rejects. */
  onSave: (alias: string) => Promise<void>
}

/** Opens the dialog for an alias: the remark for a friend or the user's own nickname in a group. */
export function openEditAliasDialog(options: AliasOptions): void {
  mountModalApp(EditAliasDialog, { ...options }, { withRouter: true })
}
