import { DictUtils } from '@/enum'
import { MailApi } from '../api/MailApi'
import type { Mail } from '../types'
import { useMixedList } from './useMixedList'
import { useStars } from './useStars'

/** The mails that the user has starred, whichever box they lie in. */
export function useStarred() {
  const mixed = useMixedList({
    name: 'starred',
    fetchPage: MailApi.getStarred,
    sourceOf: ({ starSource }) => starSource,
  })
  const { list, boxOf } = mixed
  const toggleStar = useStars()

  return {
    ...mixed,
    async handleUnstar(mail: Mail): Promise<void> {
      const isChanged = await toggleStar({ id: mail.id, type: boxOf(mail) }, { ...mail, starred: DictUtils.YES })
      if (isChanged) await list.loadMailList()
    },
  }
}
