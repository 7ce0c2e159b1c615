import type { UserPickerOptions } from '@/view-logic/picker/userPickerOptions'
import { mountModalApp } from '@/view-logic/platform/mountModalApp'
import UserPickerDialog from './UserPickerDialog.vue'
import UserPickerDrawer from './UserPickerDrawer.vue'

/** Lets the user choose people or chats. What it returns takes the picker away at once, without a result. */
export const openUserPicker = ({ container, ...options }: UserPickerOptions): (() => void) =>
  mountModalApp(container === 'dialog' ? UserPickerDialog : UserPickerDrawer, options)
