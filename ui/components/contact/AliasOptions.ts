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
