import { ref, shallowRef, watch } from 'vue'
import { messageError } from '@/constants/toasts'
import { hookTranslate } from '@/locales'
import { useUserStore } from '@/store/userStore'
import { createLatestGuard } from '@/utils/async'
import { MeetingApi } from '../api/MeetingApi'
import type { Meeting, MeetingRecord } from '../types'

export interface MeetingDetail extends Meeting {
  /** Empty for everybody but the host. */
  records: MeetingRecord[]
}

async function loadRecords({ id, masterId }: Meeting): Promise<MeetingRecord[]> {
  if (masterId !== useUserStore().user?.id) return []
  try {
    return await MeetingApi.listRecords(id)
  } catch (error) {
    console.warn('Recordings not loaded:', id, error)
    return []
  }
}

/** The details of a meeting, and for its host the recordings. */
export function useMeetingDetail() {
  const detail = shallowRef<MeetingDetail>()
  const detailVisible = ref(false)
  const detailLoading = ref(false)
  const guard = createLatestGuard()
  watch(detailVisible, (isVisible) => isVisible || guard.cancel(), { flush: 'sync' })

  return {
    detail,
    detailVisible,
    detailLoading,
    async openDetail({ id }: { id: string }): Promise<void> {
      if (!id) return
      guard.cancel()
      const isCurrent = guard.start()
      detailVisible.value = true
      detailLoading.value = true
      try {
        const meeting = { ...(await MeetingApi.get(id)), id }
        const records = await loadRecords(meeting)
        if (!isCurrent()) return
        detail.value = { ...meeting, records }
        detailLoading.value = false
      } catch (error) {
        console.error('Meeting not loaded:', error)
        if (!isCurrent()) return
        detailVisible.value = false
        messageError(hookTranslate('plugins.meeting.manage.detail.loadFailed'))
      }
    },
  }
}
