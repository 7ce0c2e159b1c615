import type { FormInstance } from 'element-plus'
import { computed, reactive, ref, shallowRef, useTemplateRef } from 'vue'
import { useI18n } from 'vue-i18n'
import { useRouter } from 'vue-router'
import { GroupApi } from '@/api/GroupApi'
import { messageSuccess } from '@/constants/toasts'
import { DictUtils } from '@/enum'
import { useGroupStore } from '@/store/groupStore'
import { showGroupApiErrorMessage } from '@/store/services/groupAccess'
import { saveGroupChanges, switchesOf } from '@/store/services/groupSettings'
import type { Group, GroupForm } from '@/types'
import { useFocusRestoredAfter } from '@/view-logic/platform/useFocusRestoredAfter'
import { useIsMounted } from '@/view-logic/platform/useIsMounted'

const fieldsOf = (group: Partial<Group>) => ({ name: group.name ?? '', ...switchesOf(group) })
type Fields = ReturnType<typeof fieldsOf>

/** What the user has edited, and nothing else: others may have changed the rest meanwhile. */
const changesBetween = (before: Fields, now: Fields): Partial<GroupForm> =>
  Object.fromEntries(Object.entries(now).filter(([field, value]) => before[field as keyof Fields] !== value))

/** The name and the switches of a group that exists or, without an id, of a new one. */
export function useGroupForm(groupId: string | undefined) {
  const { t } = useI18n()
  const router = useRouter()
  const form = useTemplateRef<FormInstance>('form')
  /** Until the server has answered, it shows what the client knows. */
  const listed = useGroupStore().groupList.find(({ id }) => id === groupId)
  const groupForm = reactive(fieldsOf(listed ?? { openInvite: DictUtils.YES }))
  const loaded = shallowRef<Group>()
  const isLoading = ref(false)
  const isSaving = ref(false)
  useFocusRestoredAfter(isSaving)
  const isMounted = useIsMounted()

  async function loadGroup(id: string): Promise<void> {
    isLoading.value = true
    try {
      loaded.value = await GroupApi.get(id)
      Object.assign(groupForm, fieldsOf(loaded.value))
    } catch (error) {
      console.error('Group not loaded:', error)
      if (isMounted()) showGroupApiErrorMessage(error, 'group.edit.messages.loadFailed')
    } finally {
      isLoading.value = false
    }
  }
  if (groupId) void loadGroup(groupId)

  async function createNewGroup(): Promise<string> {
    const { id } = await GroupApi.save({ ...groupForm, avatar: '', announcement: '' })
    await useGroupStore().loadData()
    return id
  }

  async function updateExistingGroup(before: Group): Promise<string> {
    await saveGroupChanges(before.id, changesBetween(fieldsOf(before), groupForm))
    return before.id
  }

  async function save(): Promise<void> {
    if (!(await form.value?.validate().catch(() => false))) {
      showGroupApiErrorMessage(undefined, 'group.edit.messages.saveFailed')
      return
    }
    try {
      const id = await (loaded.value ? updateExistingGroup(loaded.value) : createNewGroup())
      if (isMounted()) await router.push({ name: 'group', params: { id } })
      messageSuccess(t('group.edit.messages.saveSuccess'))
    } catch (error) {
      console.error('Group not saved:', error)
      showGroupApiErrorMessage(error, 'group.edit.messages.saveFailed')
    }
  }

  return {
    groupForm,
    avatar: computed(() => (loaded.value ?? listed)?.avatar),
    /** Whether there is anything to edit. */
    isKnown: computed(() => !groupId || !!loaded.value),
    isLoading,
    hasFailed: computed(() => !!groupId && !loaded.value && !isLoading.value),
    isSaving,
    async saveGroup(): Promise<void> {
      if (isSaving.value || isLoading.value) return
      // What is not known can't be changed, and must not become a new group.
      if (groupId && !loaded.value) return loadGroup(groupId)
      isSaving.value = true
      await save()
      isSaving.value = false
    },
  }
}
