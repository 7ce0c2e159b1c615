import { mountModalApp } from '@/view-logic/platform/mountModalApp'
import EditAliasDialog from './EditAliasDialog.vue'

export interface AliasOptions {
  title: string
  /** Also what is said when an alias is missing. */
  placeholder: string
  confirmText: string
  initialValue?: string
  /** Whether the alias may be taken away. */
  allowEmpty: boolean
  /** Saves the alias; the dialog stays open when that fails. */
  onSave: (alias: string) => Promise<void>
}

/** Asks for an alias: a remark for a friend, or the user's own name in a group. */
export function openEditAliasDialog(options: AliasOptions): void {
  mountModalApp(EditAliasDialog, { ...options }, { withRouter: true })
}
