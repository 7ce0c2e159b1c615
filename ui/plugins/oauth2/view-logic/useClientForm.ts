import type { FormInstance, FormItemRule } from 'element-plus'
import { computed, reactive, ref, type ShallowRef } from 'vue'
import { useI18n } from 'vue-i18n'
import { messageSuccess } from '@/constants/toasts'
import { splitCommaValues } from '@/utils/mcpClients'
import { check, required, requiredText } from '@/view-logic/list/formRules'
import { showApiErrorMessage } from '@/view-logic/platform/showApiErrorMessage'
import { ClientApi } from '../api/ClientApi'
import type { OauthClient } from '../types'

export const SCOPES = ['userinfo', 'openid'] as const

const NEW_CLIENT: OauthClient = {
  id: '',
  clientLogo: '',
  clientName: '',
  callbackUrl: '',
  clientId: '',
  clientSecret: '',
  scope: '',
}

interface Options {
  form: Readonly<ShallowRef<FormInstance | null>>
  /** Absent for a new application. */
  client?: OauthClient
  onSaved: () => void
}

/** The form of a web application. Fields that it doesn't show are saved unchanged. */
export function useClientForm({ form, client, onSaved }: Options) {
  const { t } = useI18n()
  const { scope, ...fields } = client ?? NEW_CLIENT
  // The server may send the scopes as an array, which `toString` joins.
  const model = reactive({ ...fields, scope: splitCommaValues(scope?.toString()) })
  const isSaving = ref(false)
  const isUploading = ref(false)

  const rules = computed<Record<string, FormItemRule[]>>(() => {
    const text = (key: string): string => t(`plugins.oauth2.client.form.validations.${key}`)
    return {
      clientLogo: [required(text('logo'), 'submit')],
      clientName: [
        requiredText(text('name.required')),
        { min: 2, max: 50, message: text('name.length'), trigger: 'blur' },
      ],
      callbackUrl: [
        requiredText(text('callback.required')),
        { max: 200, message: text('callback.length'), trigger: 'blur' },
        check((address) => !address || URL.canParse(address), text('callback.invalid')),
      ],
      scope: [{ ...required(text('scope'), 'change'), type: 'array' }],
    }
  })

  async function setLogo(upload: Promise<string>): Promise<void> {
    isUploading.value = true
    try {
      model.clientLogo = await upload
      form.value?.clearValidate('clientLogo')
    } catch {
      // `AvatarUpload` reports the failure.
    } finally {
      isUploading.value = false
    }
  }

  async function handleModalOk(): Promise<void> {
    if (isSaving.value || isUploading.value) return
    isSaving.value = true
    try {
      if (!(await form.value?.validate().catch(() => false))) return
      const record = { ...model, scope: model.scope.join(',') }
      await (client ? ClientApi.update(record) : ClientApi.save(record))
      messageSuccess(t(`plugins.oauth2.client.messages.${client ? 'updateSuccess' : 'addSuccess'}`))
      onSaved()
    } catch (error) {
      console.error('Application not saved:', error)
      showApiErrorMessage(error, 'errors.api.default')
    } finally {
      isSaving.value = false
    }
  }

  return { model, rules, isSaving, isUploading, setLogo, handleModalOk }
}
