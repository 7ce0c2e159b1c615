import { messageError, messageSuccess } from '@/constants/toasts'
import { DictUtils } from '@/enum'
import { hookTranslate } from '@/locales'
import { BOX_CALLS } from '../api/MailApi'
import type { Mail, MailPlace } from '../types'

const showError = (key: string): void => messageError(hookTranslate(key))

/** Stars and unstars mails. `showFailure` can show the reason of a failure instead of a fixed text. */
export function useStars(showFailure = (_error: unknown, key: string): void => showError(key)) {
  const pending = new Set<string>()

  /** Returns the new state, or undefined if it did not change. */
  return async function toggleStar({ id, type }: MailPlace, { starred }: Mail): Promise<Mail['starred']> {
    const setStar = type && BOX_CALLS[type].setStar
    if (!setStar || pending.has(id)) return undefined
    pending.add(id)
    const state = starred === DictUtils.YES ? DictUtils.NO : DictUtils.YES
    try {
      await setStar(id, state === DictUtils.YES)
      const isStarred = state === DictUtils.YES
      messageSuccess(hookTranslate(`plugins.tiqmail.inbox.messages.${isStarred ? 'starSuccess' : 'unstarSuccess'}`))
      return state
    } catch (error) {
      console.error('Star not changed:', error)
      showFailure(error, 'plugins.tiqmail.inbox.messages.starFailed')
      return undefined
    } finally {
      pending.delete(id)
    }
  }
}
