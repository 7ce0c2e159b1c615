import type { Collect } from '../../../ui/types'
import { dateText, newId } from '../organisation'
import { on } from '../router'
import { Refusal } from '../texts'

export const collects = () => [
  on('POST /tiq/server/collects', ({ me, body }) => {
    const collect = body as Collect
    const { sourceMessageId } = collect
    if (sourceMessageId && me.collects.some((kept) => kept.sourceMessageId === sourceMessageId))
      throw new Refusal('COLLECT_DUPLICATE')
    me.collects.unshift({ ...collect, id: newId(), createTime: dateText() })
  }),
]
