import { computed, reactive, ref } from 'vue'
import { useI18n } from 'vue-i18n'
import { McpClientApi } from '@/api/McpClientApi'
import { MCP_CONFIG_MODE_SCOPES, MCP_DEFAULT_SCOPES, type McpConfigMode } from '@/constants/mcp'
import { messageSuccess } from '@/constants/toasts'
import { McpClientStatus } from '@/enum'
import type { McpClient, McpClientBody, McpClientMeta, SecretResult } from '@/types'
import {
  detectConfigMode,
  hasUmbrellaScope,
  normalizeStringList,
  resolveScopeLabel,
  shouldShowPluginWhitelist,
  splitCommaValues,
} from '@/utils/mcpClients'
import { askToConfirm } from '@/view-logic/platform/askToConfirm'
import { showApiErrorMessage } from '@/view-logic/platform/showApiErrorMessage'

interface Options {
  /** Undefined to create a client. */
  client?: McpClient
  /** Undefined while it loads. */
  meta(): McpClientMeta | undefined
  isValid(): Promise<boolean>
  /** Gets the key of a new client. */
  onSaved(secretResult?: SecretResult): void
  close(): void
}

/** The form of an MCP client. A configuration mode is a shorthand for a set of scopes. */
export function useMcpClientForm({ client, meta, isValid, onSaved, close }: Options) {
  const { t } = useI18n()
  const formData = reactive({
    clientName: client?.clientName ?? '',
    scope: client ? splitCommaValues(client.scope) : [...MCP_CONFIG_MODE_SCOPES.standard],
    pluginCodes: splitCommaValues(client?.pluginCodes),
    status: client?.status || McpClientStatus.ENABLED,
    remark: client?.remark ?? '',
  })
  const configMode = ref(detectConfigMode(formData.scope, formData.pluginCodes))
  const submitting = ref(false)

  function applyConfigMode(mode: McpConfigMode): void {
    if (mode === 'custom') return
    formData.scope = [...MCP_CONFIG_MODE_SCOPES[mode]]
    if (mode !== 'pluginOnly') formData.pluginCodes = []
  }
  applyConfigMode(configMode.value)

  const isWhitelistShown = computed(() => shouldShowPluginWhitelist(formData.scope))

  function buildPayload(): McpClientBody {
    const codes = isWhitelistShown.value ? normalizeStringList(formData.pluginCodes).join() : ''
    const remark = formData.remark.trim()
    return {
      clientName: formData.clientName.trim(),
      scope: normalizeStringList(formData.scope).join(),
      ...(codes && { pluginCodes: codes }),
      status: formData.status,
      ...(remark && { remark }),
    }
  }

  async function confirmIgnoredWhitelist(): Promise<boolean> {
    if (!hasUmbrellaScope(formData.scope) || !formData.pluginCodes.length) return true
    return askToConfirm({ text: t('sys.mcp.messages.whitelistIgnoredConfirm') })
  }

  async function save(): Promise<void> {
    if (client) {
      await McpClientApi.update({ ...buildPayload(), id: client.id })
      messageSuccess(t('sys.mcp.messages.updateSuccess'))
      onSaved()
    } else {
      const secretResult = await McpClientApi.save(buildPayload())
      messageSuccess(t('sys.mcp.messages.addSuccess'))
      onSaved(secretResult)
    }
  }

  async function handleSubmit(): Promise<void> {
    if (submitting.value) return
    submitting.value = true
    try {
      if (!(await isValid()) || !(await confirmIgnoredWhitelist())) return
      await save()
      close()
    } catch (error) {
      console.error('Client not saved:', error)
      showApiErrorMessage(error, 'errors.api.default')
    } finally {
      submitting.value = false
    }
  }

  return {
    formData,
    configMode,
    submitting,
    isWhitelistShown,
    scopeOptions: computed(() => {
      const offered = meta()?.scopes
      return (offered?.length ? offered : MCP_DEFAULT_SCOPES).map((scope) => ({
        value: scope,
        label: resolveScopeLabel(scope, t),
      }))
    }),
    scopeLabels: computed(() => normalizeStringList(formData.scope).map((scope) => resolveScopeLabel(scope, t))),
    handleConfigModeChange: applyConfigMode,
    handleScopeManualChange(): void {
      configMode.value = detectConfigMode(formData.scope, formData.pluginCodes)
    },
    handleSubmit,
  }
}
