/*
 * Holds the state of one configuration form and takes it through opening, filling from a provider
 * template, checking and saving. Opening loads the providers first and then puts a fresh object
 * into `configForm`; the identity of that object later tells a save whether its form is still the
 * current one. A successful save closes that form and then runs `onSaved`.
 */
import { computed, ref, shallowRef, watch } from 'vue'
import { useI18n } from 'vue-i18n'
import { messageError } from '@/constants/toasts'
import { useOpening } from '@/view-logic/platform/useOpening'
import { AiApi } from '../api/AiApi'
import type { AiConfig, AiProvider } from '../types'
import { showAiError } from './showAiError'

const blank = (): AiConfig => ({ name: '', provider: '', baseUrl: '', model: '', apiKey: '', isActive: '0' })

/** The form of a model configuration. It never contains the stored API key. */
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
  const resolveTemplateKey = (name: string): string => findProvider(name)?.provider ?? ''
  // Reacts to a replaced form object as well as to an edited provider. A name that equals no known
  // provider gives an empty key.
  watch(
    () => [configForm.value, configForm.value.provider],
    () => {
      selectedTemplateKey.value = resolveTemplateKey(configForm.value.provider)
    },
  )

  const { isOpening, open, forget } = useOpening()
  const openConfigForm = (config?: AiConfig): Promise<void> =>
    open({
      load: () => AiApi.listProviders(),
      show(known) {
        providers.value = known ?? []
        isCreatingConfig.value = !config
        // The order matters: defaults first, then the given configuration with any extra fields it
        // carries, and the empty key last, so that a key in `config` never reaches the form.
        configForm.value = { ...blank(), ...config, apiKey: '' }
        showConfigForm.value = true
      },
      onError: () => messageError(t('plugins.ai.config.loadProvidersFailed')),
    })

  function applyProviderTemplate(key: string): void {
    const template = findProvider(key)
    if (!template) return
    const { provider, baseUrl, defaultModelName: model } = template
    // Changes the form in place, so the name and a typed key stay, and a running save still
    // recognises its form.
    Object.assign(configForm.value, { provider, baseUrl, model })
  }

  async function handleSaveConfig(): Promise<void> {
    const form = configForm.value
    if (isSavingConfig.value) return
    if ([form.name, form.provider, form.baseUrl, form.model].some((text) => !text?.trim())) {
      messageError(t('plugins.ai.config.formRequired'))
      return
    }
    isSavingConfig.value = true
    try {
      const { apiKey, ...withoutKey } = form
      // An update leaves out a blank key; a new configuration is sent with the key as it is.
      if (isCreatingConfig.value) await AiApi.addConfig(form)
      else await AiApi.updateConfig(apiKey?.trim() ? form : withoutKey)
      // The user may have opened another form during the request.
      if (configForm.value === form) showConfigForm.value = false
    } catch (error) {
      showAiError(error)
      return
    } finally {
      isSavingConfig.value = false
    }
    // Reached only after a successful request. It is outside the `try`, so a rejection goes to the
    // caller.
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
    /** Removes the typed API key from memory. */
    clearConfigForm(): void {
      configForm.value = blank()
    },
    isOpeningConfigForm: isOpening,
    forgetOpening: forget,
  }
}
