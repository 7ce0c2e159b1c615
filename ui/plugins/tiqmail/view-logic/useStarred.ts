import { DictUtils } from '@/enum'
import { MailApi } from '../api/MailApi'
import type { Mail } from '../types'
import { useMixedList } from './useMixedList'
import { useStars } from './useStars'

/** The starred mails of all boxes. */
export function useStarred() {
  const mixed = useMixedList({
    name: 'starred',
    async fetchPage(...page) {
      const { content, totalElements } = await MailApi.getStarred(...page)
      // The server may leave the field out here.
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
