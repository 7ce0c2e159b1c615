import { messageError, messageSuccess } from '@/constants/toasts'
import { DictUtils } from '@/enum'
import { hookTranslate } from '@/locales'
import { BOX_CALLS } from '../api/MailApi'
import type { Mail, MailPlace } from '../types'

const say = (key: string): void => messageError(hookTranslate(key))

/** Gives mails their star and takes it back; `showFailure` is for whoever wants to say more than that it failed. */
export function useStars(showFailure = (_error: unknown, key: string): void => say(key)) {
  const underWay = new Set<string>()

  /** Answers the new state, or nothing when there is none. */
  return async function toggleStar({ id, type }: MailPlace, { starred }: Mail): Promise<Mail['starred']> {
    const setStar = type && BOX_CALLS[type].setStar
    if (!setStar || underWay.has(id)) return undefined
    underWay.add(id)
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
      underWay.delete(id)
    }
  }
}
