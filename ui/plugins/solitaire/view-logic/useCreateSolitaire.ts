import type { Message } from '@/types'
import { createModalOpener } from '@/view-logic/platform/createModalOpener'

const open = createModalOpener<{ chatId: string; message?: Message }>(() => import('../components/CreateSolitaire.vue'))

/** Opens the form for a new sign-up list in a group, or for adding entries to the list of `message`. */
export const useCreateSolitaire = (chatId: string, message?: Message): Promise<void> => open({ chatId, message })
