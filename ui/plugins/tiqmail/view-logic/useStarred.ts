import { DictUtils } from '@/enum'
import { MailApi } from '../api/MailApi'
import type { Mail } from '../types'
import { useMixedList } from './useMixedList'
import { useStars } from './useStars'

/** The mails that the user has starred, whichever box they lie in. */
export function useStarred() {
  const mixed = useMixedList({
    name: 'starred',
    async fetchPage(...page) {
      const { content, totalElements } = await MailApi.getStarred(...page)
      // The list itself says that they are.
      return { content: content?.map((mail) => ({ ...mail, starred: DictUtils.YES })), totalElements }
    },
    sourceOf: ({ starSource }) => starSource,
  })
  const { list, boxOf } = mixed
  const toggleStar = useStars()

  return {
    ...mixed,
    async handleUnstar(mail: Mail): Promise<void> {
      if (await toggleStar({ id: mail.id, type: boxOf(mail) }, mail)) await list.loadMailList()
    },
  }
}
