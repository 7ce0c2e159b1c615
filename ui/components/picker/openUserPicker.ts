import type { UserPickerOptions } from '@/view-logic/picker/userPickerOptions'
import { mountModalApp } from '@/view-logic/platform/mountModalApp'
import UserPickerDialog from './UserPickerDialog.vue'
import UserPickerDrawer from './UserPickerDrawer.vue'

/** Lets the user choose people or chats. Returns a function that closes the picker without a result. */
export const openUserPicker = ({ container, ...options }: UserPickerOptions): (() => void) =>
  mountModalApp(container === 'dialog' ? UserPickerDialog : UserPickerDrawer, options)
