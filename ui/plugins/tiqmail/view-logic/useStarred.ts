import { useRouter } from 'vue-router'
import { DictUtils } from '@/enum'
import { MailApi } from '../api/MailApi'
import type { Mail } from '../types'
import { useMixedList } from './useMixedList'
import { useStars } from './useStars'

/** The mails that the user has starred, whichever box they lie in. */
export function useStarred() {
  const router = useRouter()
  const mixed = useMixedList({
    name: 'starred',
    fetchPage: MailApi.getStarred,
    sourceOf: ({ starSource }) => starSource,
    opens: true,
  })
  const { list, boxOf } = mixed
  const toggleStar = useStars()

  return {
    ...mixed,
    async handleUnstar(mail: Mail): Promise<void> {
      const isChanged = await toggleStar({ id: mail.id, type: boxOf(mail) }, { ...mail, starred: DictUtils.YES })
      if (isChanged) await list.loadMailList()
    },
    handleRowClick(mail: Mail): void {
      const type = boxOf(mail)
      if (type) void router.push({ name: 'tiqmail-detail', query: { id: mail.id, type } })
    },
  }
}
