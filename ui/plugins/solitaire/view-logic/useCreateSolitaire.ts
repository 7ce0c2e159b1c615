import type { Message } from '@/types'
import { createModalOpener } from '@/view-logic/platform/createModalOpener'

const open = createModalOpener<{ chatId: string; message?: Message }>(() => import('../components/CreateSolitaire.vue'))

/** Asks for a new sign-up list in a group, or for more lines on the list of a card. */
export const useCreateSolitaire = (chatId: string, message?: Message): Promise<void> => open({ chatId, message })
