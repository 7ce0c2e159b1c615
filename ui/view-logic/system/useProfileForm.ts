import type { FormInstance, FormItemRule } from 'element-plus'
import { computed, reactive, ref, useTemplateRef } from 'vue'
import { useI18n } from 'vue-i18n'
import { getErrorMessage } from '@/api/TiqApiError'
import { UserApi } from '@/api/UserApi'
import { messageError, messageSuccess } from '@/constants/toasts'
import { useUserStore } from '@/store/userStore'
import { onReconnect } from '@/store/wsStore'
import type { User } from '@/types'
import { appendAvatarCacheBust } from '@/utils/avatar'
import { check, required, requiredText, useTranslatedErrors } from '@/view-logic/list/formRules'

const EMPTY = { id: '', name: '', mobile: '', email: '', avatar: '', deptId: '', sex: '' }

const isNameLength = (length: number): boolean => length >= 2 && length <= 10

/** The signed-in user's profile. A save sends back all loaded fields, so it needs a successful load. */
export function useProfileForm() {
  const { t } = useI18n()
  const userStore = useUserStore()
  const form = useTemplateRef<FormInstance>('form')
  useTranslatedErrors(form)
  /** Shows the stored user until the profile is loaded. */
  const profile = reactive<User & typeof EMPTY>({ ...EMPTY, ...userStore.user })
  /** Can be longer than a new name may be, for example if an administrator set it. */
  let savedName = profile.name
  const avatarVersion = ref(Date.now())
  const shown = ref<'stored' | 'loaded' | 'failed'>('stored')
  const loading = ref(false)
  const saving = ref(false)
  const isLocked = computed(() => saving.value || loading.value || shown.value !== 'loaded')

  /** A picture that is still being uploaded. */
  let upload: Promise<string> | undefined

  const rules = computed<Record<string, FormItemRule[]>>(() => ({
    avatar: [check((value) => Boolean(value || upload), t('sys.user.validation.avatarRequired'))],
    name: [
      requiredText(t('sys.user.validation.nameRequired')),
      check((name) => name === savedName || isNameLength([...name].length), t('sys.user.validation.nameLength')),
    ],
    email: [{ type: 'email', message: t('sys.user.validation.emailFormat'), trigger: ['blur', 'change'] }],
    mobile: [
      required(t('sys.user.validation.mobileRequired')),
      { pattern: /^1[3-9]\d{9}$/, message: t('sys.user.validation.mobileFormat'), trigger: 'blur' },
    ],
  }))

  function showPicture(address: string): void {
    profile.avatar = address
    avatarVersion.value = Date.now()
    form.value?.clearValidate('avatar')
  }

  async function acceptUpload(picture: Promise<string>): Promise<void> {
    upload = picture
    // `AvatarUpload` has already shown the error.
    const address = await picture.catch(() => '')
    if (upload !== picture) return
    upload = undefined
    if (address) showPicture(address)
  }

  async function loadCurrentUser(): Promise<void> {
    loading.value = true
    try {
      const user = await UserApi.currentUser()
      Object.assign(profile, EMPTY, user)
      savedName = profile.name
      avatarVersion.value = Date.now()
      form.value?.setInitialValues(profile)
      shown.value = 'loaded'
      const avatar = appendAvatarCacheBust(user.avatar, avatarVersion.value)
      userStore.setUser({ ...user, avatar })
      userStore.storeUser(user.id, { name: user.name, avatar })
    } finally {
      loading.value = false
    }
  }

  /** Shows the error only if the profile has never been loaded. */
  async function load(): Promise<void> {
    try {
      await loadCurrentUser()
    } catch (error) {
      console.error('Failed to reload profile:', error)
      if (shown.value === 'loaded') return
      shown.value = 'failed'
      messageError(getErrorMessage(error) || t('sys.user.messages.loadFailed'))
    }
  }

  async function submit(): Promise<void> {
    if (!form.value || isLocked.value) return
    saving.value = true
    try {
      await form.value.validate()
      if (upload) showPicture(await upload.catch(() => Promise.reject()))
      await UserApi.update(profile.id, profile)
      await loadCurrentUser()
      messageSuccess(t('sys.user.messages.saveSuccess'))
    } catch (error) {
      console.error('Failed to save profile:', error)
      messageError(getErrorMessage(error) || t('sys.user.messages.saveFailed'))
    } finally {
      saving.value = false
    }
  }

  async function resetForm(): Promise<void> {
    if (!form.value || saving.value || loading.value) return
    upload = undefined
    form.value.resetFields()
    await load()
  }

  void load()
  onReconnect(() => shown.value === 'failed' && !loading.value && void load())

  return {
    profile,
    displayAvatar: computed(() => appendAvatarCacheBust(profile.avatar, avatarVersion.value)),
    rules,
    loading,
    saving,
    isLocked,
    hasFailed: computed(() => shown.value === 'failed'),
    acceptUpload,
    submit,
    resetForm,
  }
}
