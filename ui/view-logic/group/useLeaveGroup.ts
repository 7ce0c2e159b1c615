/*
 * Offers leaving and disbanding a group as two handlers built by the same `action` function. Each
 * asks for confirmation, runs its API call through `leaveGroup`, reports the result and opens the
 * group overview. They share `isLeaving`, so while one runs the other does nothing.
 */
import { ref } from 'vue'
import { useI18n } from 'vue-i18n'
import { useRouter } from 'vue-router'
import { GroupApi } from '@/api/GroupApi'
import { messageError, messageSuccess } from '@/constants/toasts'
import { leaveGroup } from '@/store/services/groupRemoval'
import { createLatestGuard } from '@/utils/async'
import { askToConfirm } from '@/view-logic/platform/askToConfirm'

/** Members leave a group, its owner disbands it. */
export function useLeaveGroup(groupId: string) {
  const { t } = useI18n()
  const router = useRouter()
  const isLeaving = ref(false)
  const guard = createLatestGuard()

  // `name` selects the messages: 'exit' uses `exitConfirm`, `exitSuccess` and `exitFailed`.
  const action = (name: 'exit' | 'dismiss', titleKey: string, call: (id: string) => Promise<unknown>) => async () => {
    const text = (outcome: string): string => t(`group.info.messages.${name}${outcome}`)
    if (isLeaving.value || !(await askToConfirm({ title: t(titleKey), text: text('Confirm') }))) return
    isLeaving.value = true
    const isCurrent = guard.start()
    try {
      await leaveGroup(groupId, call)
      messageSuccess(text('Success'))
      // The success message appears in either case, but an outdated call must not move the user to
      // another page.
      if (isCurrent()) await router.push({ name: 'groupBox' })
    } catch (error) {
      console.error('Group not left:', error)
      messageError(text('Failed'))
    } finally {
      isLeaving.value = false
    }
  }

  return {
    isLeaving,
    exit: action('exit', 'group.info.messages.title', (id) => GroupApi.exit(id)),
    deleteGroup: action('dismiss', 'common.dialog.deleteTitle', (id) => GroupApi.delete(id)),
  }
}
