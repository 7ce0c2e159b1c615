import type { FormInstance, FormItemRule } from 'element-plus'
import { storeToRefs } from 'pinia'
import { computed, reactive, ref, useTemplateRef } from 'vue'
import { useI18n } from 'vue-i18n'
import { AuthApi } from '@/api/AuthApi'
import { hasPendingPasswordChange, setPendingPasswordChange } from '@/api/session'
import { getErrorMessage } from '@/api/TiqApiError'
import { UserApi } from '@/api/UserApi'
import { messageError, messageSuccess } from '@/constants/toasts'
import { useSysConfigStore } from '@/store/sysConfigStore'
import { check, passwordRules, required, useTranslatedErrors } from '@/view-logic/list/formRules'

/** Changes the password, by choice or because the server requires it. */
export function usePasswordForm() {
  const { t } = useI18n()
  const configStore = useSysConfigStore()
  const { sysConfig } = storeToRefs(configStore)
  const form = useTemplateRef<FormInstance>('form')
  useTranslatedErrors(form)
  const user = reactive({ oldPassword: '', newPassword: '', confirmPassword: '' })
  const loading = ref(false)

  const rules = computed<Record<keyof typeof user, FormItemRule[]>>(() => ({
    oldPassword: [required(t('sys.pwd.validation.oldRequired'))],
    newPassword: [
      required(t('sys.pwd.validation.newRequired')),
      ...passwordRules(sysConfig.value),
      check((value) => value !== user.oldPassword, t('sys.pwd.validation.newSameAsOld')),
    ],
    confirmPassword: [
      required(t('sys.pwd.validation.confirmRequired')),
      check((value) => value === user.newPassword, t('sys.pwd.validation.confirmMismatch')),
    ],
  }))

  function reset(): void {
    form.value?.resetFields()
    Object.assign(user, { oldPassword: '', newPassword: '', confirmPassword: '' })
  }

  async function submit(): Promise<void> {
    if (loading.value) return
    const isValid = await form.value?.validate().catch(() => false)
    if (!isValid) return messageError(t('sys.pwd.messages.failed'))
    loading.value = true
    const wasForced = hasPendingPasswordChange()
    try {
      await UserApi.updateUserPwd(user.oldPassword, user.newPassword)
      setPendingPasswordChange(false)
      reset()
      if (wasForced) await AuthApi.logout(t('sys.pwd.messages.successRelogin'))
      else messageSuccess(t('sys.pwd.messages.success'))
    } catch (error) {
      messageError(getErrorMessage(error) || t('sys.pwd.messages.failed'))
    } finally {
      loading.value = false
    }
  }

  if (!Object.keys(sysConfig.value).length) void configStore.loadData()

  return { user, rules, loading, submit, reset }
}
