import { computed, ref, shallowRef, watch } from 'vue'
import { useI18n } from 'vue-i18n'
import { messageError } from '@/constants/toasts'
import { AiApi } from '../api/AiApi'
import type { AiConfig, AiProvider } from '../types'
import { showAiError } from './showAiError'

const blank = (): AiConfig => ({ name: '', provider: '', baseUrl: '', model: '', apiKey: '', isActive: '0' })

/** The form of one configuration. A stored key never comes into it. */
export function useAiConfigForm(onSaved: () => Promise<void>) {
  const { t } = useI18n()
  const showConfigForm = ref(false)
  const isCreatingConfig = ref(true)
  const isSavingConfig = ref(false)
  const configForm = ref(blank())
  const providers = shallowRef<AiProvider[]>([])
  const selectedTemplateKey = ref('')

  const findProvider = (name: string): AiProvider | undefined =>
    providers.value.find(({ provider }) => provider === name)
  watch(
    () => [configForm.value, configForm.value.provider],
    () => {
      selectedTemplateKey.value = findProvider(configForm.value.provider)?.provider ?? ''
    },
  )

  let opening = 0
  /** Of several wishes the last one counts; a form that is no longer wanted stays closed. */
  async function openConfigForm(config?: AiConfig): Promise<void> {
    const own = ++opening
    try {
      const known = await AiApi.listProviders()
      if (own !== opening) return
      providers.value = known
    } catch (error) {
      console.error('Providers not loaded:', error)
      if (own === opening) messageError(t('plugins.ai.config.loadProvidersFailed'))
      return
    }
    isCreatingConfig.value = !config
    configForm.value = { ...blank(), ...config, apiKey: '' }
    showConfigForm.value = true
  }

  function applyProviderTemplate(key: string): void {
    const template = findProvider(key)
    if (!template) return
    const { provider, baseUrl, defaultModelName: model } = template
    Object.assign(configForm.value, { provider, baseUrl, model })
  }

  async function handleSaveConfig(): Promise<void> {
    const form = configForm.value
    if (isSavingConfig.value) return
    if ([form.name, form.provider, form.baseUrl, form.model].some((text) => !text)) {
      messageError(t('plugins.ai.config.formRequired'))
      return
    }
    isSavingConfig.value = true
    try {
      const { apiKey, ...withoutKey } = form
      if (isCreatingConfig.value) await AiApi.addConfig(form)
      else await AiApi.updateConfig(apiKey?.trim() ? form : withoutKey)
      // Another form may have been opened meanwhile.
      if (configForm.value === form) showConfigForm.value = false
    } catch (error) {
      showAiError(error)
      return
    } finally {
      isSavingConfig.value = false
    }
    await onSaved()
  }

  return {
    showConfigForm,
    isCreatingConfig,
    isSavingConfig,
    configForm,
    formTitle: computed(() => t(`plugins.ai.config.${isCreatingConfig.value ? 'addTitle' : 'editTitle'}`)),
    providers,
    selectedTemplateKey,
    openConfigForm,
    applyProviderTemplate,
    handleSaveConfig,
    /** What was typed, the key above all, ends with the form. */
    clearConfigForm(): void {
      configForm.value = blank()
    },
    forgetOpening(): void {
      opening += 1
    },
  }
}
