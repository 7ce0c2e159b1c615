/*
 * Holds the editable fields of a group and saves them as a new group or as changes to an existing
 * one. With an id, the form starts from the entry in the group list and is overwritten once
 * `loadGroup` has the full group. `loaded` then serves both as the sign that an update is possible
 * and as the baseline for finding the edited fields. `saveGroup` is the entry point that decides
 * between loading again and saving.
 */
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
import { createLatestGuard } from '@/utils/async'

/**
 * Reduces a group to the form's fields. Form and baseline both pass through it, so a missing name
 * is the same text on both sides and doesn't count as an edit.
 */
const fieldsOf = (group: Partial<Group>) => ({ name: group.name ?? '', ...switchesOf(group) })
type Fields = ReturnType<typeof fieldsOf>

/** Only what the user has edited: others may have changed the rest since it was loaded. */
const changesBetween = (before: Fields, now: Fields): Partial<GroupForm> =>
  Object.fromEntries(Object.entries(now).filter(([field, value]) => before[field as keyof Fields] !== value))

/** The form for a group's name and settings. Without an id it creates a group. */
export function useGroupForm(groupId: string | undefined) {
  const { t } = useI18n()
  const router = useRouter()
  const form = useTemplateRef<FormInstance>('form')
  /** Shown until the group is loaded. */
  const listed = useGroupStore().groupList.find(({ id }) => id === groupId)
  // A new group starts with open invitations.
  const groupForm = reactive(fieldsOf(listed ?? { openInvite: DictUtils.YES }))
  const loaded = shallowRef<Group>()
  const isLoading = ref(false)
  const isSaving = ref(false)
  const guard = createLatestGuard()

  async function loadGroup(id: string): Promise<void> {
    const isCurrent = guard.start()
    isLoading.value = true
    try {
      loaded.value = await GroupApi.get(id)
      // Copies into the existing object, since replacing it would cut off the inputs bound to it.
      Object.assign(groupForm, fieldsOf(loaded.value))
    } catch (error) {
      console.error('Group not loaded:', error)
      if (isCurrent()) showGroupApiErrorMessage(error, 'group.edit.messages.loadFailed')
    } finally {
      isLoading.value = false
    }
  }
  if (groupId) void loadGroup(groupId)

  async function createNewGroup(): Promise<string> {
    const { id } = await GroupApi.save({ ...groupForm, avatar: '', announcement: '' })
    // The list is reloaded before the id is returned, so the page of the new group opens only
    // after that.
    await useGroupStore().loadData()
    return id
  }

  async function updateExistingGroup(before: Group): Promise<string> {
    // If only the name was edited from 'A' to 'B', just `name` is sent and the switches are left
    // out.
    await saveGroupChanges(before.id, changesBetween(fieldsOf(before), groupForm))
    return before.id
  }

  async function save(): Promise<void> {
    // `validate` rejects when a field is invalid; the `catch` turns that into false. A form that
    // isn't mounted gives undefined and stops the save as well.
    if (!(await form.value?.validate().catch(() => false))) {
      showGroupApiErrorMessage(undefined, 'group.edit.messages.saveFailed')
      return
    }
    const isCurrent = guard.start()
    try {
      // `saveGroup` lets an existing group through only when `loaded` is set, so an empty `loaded`
      // means a new group here.
      const id = await (loaded.value ? updateExistingGroup(loaded.value) : createNewGroup())
      if (isCurrent()) await router.push({ name: 'group', params: { id } })
      messageSuccess(t('group.edit.messages.saveSuccess'))
    } catch (error) {
      console.error('Group not saved:', error)
      showGroupApiErrorMessage(error, 'group.edit.messages.saveFailed')
    }
  }

  return {
    groupForm,
    avatar: computed(() => (loaded.value ?? listed)?.avatar),
    /** True if the group is loaded, or new. */
    isKnown: computed(() => !groupId || !!loaded.value),
    isLoading,
    hasFailed: computed(() => !!groupId && !loaded.value && !isLoading.value),
    isSaving,
    async saveGroup(): Promise<void> {
      // Prevents a double submission, and a save while the loaded values may still replace the
      // form's.
      if (isSaving.value || isLoading.value) return
      // Loading failed: retry it. Saving would create a new group.
      if (groupId && !loaded.value) return loadGroup(groupId)
      isSaving.value = true
      // `save` handles failed requests itself, so the flag is reset after those too.
      await save()
      isSaving.value = false
    },
  }
}
