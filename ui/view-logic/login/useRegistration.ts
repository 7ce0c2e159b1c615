import { ElMessageBox, type FormInstance, type FormItemRule } from 'element-plus'
import { storeToRefs } from 'pinia'
import { computed, onMounted, reactive, ref, useTemplateRef } from 'vue'
import { useI18n } from 'vue-i18n'
import { useRouter } from 'vue-router'
import { register } from '@/api/LoginApi'
import { DEFAULT_PASSWORD_REGEX, resolvePasswordRegex, resolvePasswordRegexDesc } from '@/config/sysConfig'
import { useSysConfigStore } from '@/store/sysConfigStore'
import type { RegisterForm } from '@/types'
import { check, passwordRules, required, requiredText } from '@/view-logic/list/formRules'
import { reportFailure } from './reportFailure'
import { useAuthCaptcha } from './useAuthCaptcha'

const escapeHtml = (text: string): string => text.replace(/[&<>"']/g, (sign) => `&#${sign.charCodeAt(0)};`)

/** Creates an account, then opens the sign-in page. */
export function useRegistration() {
  const { t } = useI18n()
  const router = useRouter()
  const { sysConfig } = storeToRefs(useSysConfigStore())
  const formRef = useTemplateRef<FormInstance>('formView')
  const form = reactive<RegisterForm>({ username: '', password: '', confirmPassword: '', code: '', uuid: '' })
  const loading = ref(false)
  const { codeUrl, getCode } = useAuthCaptcha((uuid) => {
    form.uuid = uuid
  })
  onMounted(getCode)

  const registerRules = computed<Partial<Record<keyof RegisterForm, FormItemRule[]>>>(() => {
    const [min, max] = [2, 20]
    const config = sysConfig.value
    const passwordRegex = resolvePasswordRegex(config)
    // The client's description fits the client's rule only.
    const isOwnRule = passwordRegex === DEFAULT_PASSWORD_REGEX
    const passwordRegexDesc = isOwnRule ? resolvePasswordRegexDesc(config) : config.passwordRegexDesc
    return {
      username: [
        requiredText(t('register.rules.usernameRequired')),
        { min, max, message: t('register.rules.usernameLength', { min, max }), trigger: 'blur' },
      ],
      password: [
        required(t('register.rules.passwordRequired')),
        ...passwordRules({ passwordRegex, passwordRegexDesc }),
      ],
      confirmPassword: [
        required(t('register.rules.confirmPasswordRequired')),
        check((value) => value === form.password, t('register.rules.passwordNotMatch')),
      ],
      code: [required(t('register.rules.captchaRequired'), 'change')],
    }
  })

  async function handleRegister(): Promise<void> {
    const isValid = await formRef.value?.validate().catch(() => false)
    if (!isValid || loading.value) return
    loading.value = true
    try {
      await register(form)
      await showSuccess()
      // The user may have left the page during the request.
      if (router.currentRoute.value.path === '/register') await router.push('/')
    } catch (error) {
      reportFailure(error)
      await getCode()
    } finally {
      loading.value = false
    }
  }

  /** Resolves when the dialog is closed, in whichever way. */
  async function showSuccess(): Promise<void> {
    const text = t('register.messages.successHtml', { username: escapeHtml(form.username) })
    await ElMessageBox.alert(text, t('register.messages.successTitle'), {
      type: 'success',
      dangerouslyUseHTMLString: true,
      confirmButtonText: t('common.actions.confirm'),
    }).catch(() => {})
  }

  return { form, loading, registerRules, codeUrl, getCode, handleRegister }
}
