import { computed, onActivated, onUnmounted, ref, shallowRef } from 'vue'
import { useI18n } from 'vue-i18n'
import { useRouter } from 'vue-router'
import { messageError, messageSuccess } from '@/constants/toasts'
import { DictUtils } from '@/enum'
import { createLatestGuard } from '@/utils/async'
import { askToConfirm } from '@/view-logic/platform/askToConfirm'
import { showApiErrorMessage } from '@/view-logic/platform/showApiErrorMessage'
import { useIsActive } from '@/view-logic/platform/useIsActive'
import { BOX_CALLS, MailApi } from '../api/MailApi'
import { useMailStore } from '../store/mailStore'
import type { Mail, MailPlace } from '../types'
import { notifyMailRead } from '../utils/tiqmailEvents'
import { useStars } from './useStars'

/** The page of one mail. Each mail has a page of its own, which stays alive while others are shown. */
export function useMailDetail(place: MailPlace) {
  const { t } = useI18n()
  const router = useRouter()
  const mailStore = useMailStore()
  const mailDetail = shallowRef<Mail>()
  const hasFailed = ref(false)
  const isActive = useIsActive()
  const isDeleting = ref(false)
  const guard = createLatestGuard()

  async function loadMailDetail(): Promise<void> {
    if (!place.id) {
      messageError(t('plugins.tiqmail.detail.messages.idMissing'))
      await router.replace({ name: 'tiqmail-inbox' })
      return
    }
    const isCurrent = guard.start()
    hasFailed.value = false
    try {
      const mail = await MailApi.getMailDetail(place.id)
      if (!isCurrent()) return
      mailDetail.value = mail
      // The server may return null for a deleted mail.
      hasFailed.value = !mail
      if (mail && mail.isRead !== DictUtils.YES && mail.isDraft !== DictUtils.YES) await markAsRead()
    } catch (error) {
      console.error('Mail not loaded:', error)
      if (!isCurrent()) return
      hasFailed.value = true
      if (isActive.value) showApiErrorMessage(error, 'plugins.tiqmail.detail.messages.loadFailed')
    }
  }

  async function markAsRead(): Promise<void> {
    try {
      await MailApi.markAsRead(place.id)
    } catch (error) {
      // Tried again when the mail is opened the next time.
      console.error('Mail not marked as read:', error)
      return
    }
    mailDetail.value = { ...mailDetail.value, id: place.id, isRead: DictUtils.YES }
    notifyMailRead(place.id)
    await mailStore.loadUnReadCount()
  }

  const toggleStar = useStars(showApiErrorMessage)
  async function handleStar(): Promise<void> {
    const starred = mailDetail.value && (await toggleStar(place, mailDetail.value))
    if (starred) mailDetail.value = { ...mailDetail.value, id: place.id, starred }
  }

  async function handleDelete(): Promise<void> {
    const text = t('plugins.tiqmail.detail.messages.deleteConfirm')
    if (!place.type || !(await askToConfirm({ text, title: t('common.dialog.deleteTitle') }))) return
    const failed = 'plugins.tiqmail.inbox.messages.deleteFailed'
    isDeleting.value = true
    try {
      if (await BOX_CALLS[place.type].deleteMails([place.id])) {
        mailStore.requestListReload()
        messageSuccess(t('plugins.tiqmail.inbox.messages.deleteSuccess'))
        // The user may have left the page during the request.
        if (isActive.value) router.back()
      } else messageError(t(failed))
    } catch (error) {
      console.error('Mail not deleted:', error)
      showApiErrorMessage(error, failed)
    } finally {
      isDeleting.value = false
    }
  }

  /** Replaces the history entry, so that Back leads to the list. */
  const handleNav = (mail: MailPlace | undefined): unknown =>
    mail && router.replace({ name: 'tiqmail-detail', query: { ...mail } })

  const compose = (how: 'reply' | 'forward'): unknown =>
    router.push({ name: 'tiqmail-compose', query: { [how]: place.id } })

  onActivated(() => void loadMailDetail())
  onUnmounted(mailStore.markReturnFromDetail)

  return {
    mailDetail,
    hasFailed,
    isDeleting,
    // Only for the page in sight: many hidden ones may be alive.
    previous: computed(() => (isActive.value ? mailStore.getPreviousMailId(place) : undefined)),
    next: computed(() => (isActive.value ? mailStore.getNextMailId(place) : undefined)),
    loadMailDetail,
    handleStar,
    handleDelete,
    handleNav,
    handleReply: () => compose('reply'),
    handleForward: () => compose('forward'),
  }
}
