/*
 * Combines the list of configurations, the active one and the edit form into a single interface
 * for the page. Activating and deleting go through `change`, which runs the request, reloads both
 * lists and reports errors; the form reloads them through the same `reload` after a save. What is
 * shown as active therefore comes from the server's answer and is not set locally.
 */
import { computed, ref, watch } from 'vue'
import { useI18n } from 'vue-i18n'
import { messageSuccess } from '@/constants/toasts'
import { DictUtils } from '@/enum'
import { askToConfirm } from '@/view-logic/platform/askToConfirm'
import { useLoaded } from '@/view-logic/platform/useLoaded'
import { AiApi } from '../api/AiApi'
import type { AiConfig } from '../types'
import { showAiError } from './showAiError'
import { useAiConfigForm } from './useAiConfigForm'

/** The user's model configurations. The server decides which one is active. */
export function useAiConfigManager() {
  const { t } = useI18n()
  const all = useLoaded(() => AiApi.listConfigs())
  const active = useLoaded(() => AiApi.listActiveConfigs())
  // Takes the first entry of the active list. A failed load counts as no active configuration,
  // even if a value is still held.
  const activeConfig = computed(() => (active.hasFailed.value ? undefined : active.value.value?.[0]))

  async function reload(): Promise<void> {
    await all.load()
    await active.load()
  }

  const showConfigDrawer = ref(false)
  // `forgetOpening` is taken out here and so is not part of the returned interface.
  const { forgetOpening, ...form } = useAiConfigForm(reload)
  // Runs when the drawer opens as well as when it closes.
  watch(showConfigDrawer, forgetOpening)

  const isChangingConfig = ref(false)
  async function change(work: () => Promise<unknown>): Promise<boolean> {
    // One change at a time: a second call returns false without starting its work. The flag stays
    // set until the reload has finished too.
    if (isChangingConfig.value) return false
    isChangingConfig.value = true
    try {
      await work()
      await reload()
      return true
    } catch (error) {
      showAiError(error)
      return false
    } finally {
      isChangingConfig.value = false
    }
  }

  async function handleActivateConfig(config: AiConfig): Promise<boolean> {
    // Leaves out the key of the listed configuration but keeps its other fields, including those
    // unknown here.
    const { apiKey: _, ...kept } = config
    const { name, model } = config
    const isDone = await change(() => AiApi.updateConfig({ ...kept, isActive: DictUtils.YES }))
    if (isDone) messageSuccess(t('plugins.ai.config.configSwitched', { name, model }))
    return isDone
  }

  async function handleDeleteConfig({ id, name }: AiConfig): Promise<void> {
    const text = t('plugins.ai.config.deleteConfirm', { name })
    // Without an id the user isn't even asked.
    if (id && (await askToConfirm({ text, title: t('common.dialog.deleteTitle') })))
      await change(() => AiApi.deleteConfig(id))
  }

  return {
    ...form,
    configs: computed(() => all.value.value ?? []),
    isLoadingConfigs: all.isLoading,
    configsLoadError: all.hasFailed,
    loadConfigs: all.load,
    activeConfig,
    hasAiConfig: computed(() => Boolean(activeConfig.value?.baseUrl?.trim() && activeConfig.value.model?.trim())),
    /** False until the active configuration has loaded: `hasAiConfig` is not reliable before. */
    isActiveConfigKnown: computed(() => active.value.value !== undefined && !active.hasFailed.value),
    activeConfigLoadError: active.hasFailed,
    loadActiveConfig: active.load,
    showConfigDrawer,
    isChangingConfig,
    handleActivateConfig,
    handleDeleteConfig,
  }
}
