import { computed, onDeactivated, ref } from 'vue'
import { useI18n } from 'vue-i18n'
import { McpClientApi } from '@/api/McpClientApi'
import { messageSuccess } from '@/constants/toasts'
import { McpClientStatus } from '@/enum'
import type { McpClient, SecretResult } from '@/types'
import { useRowActions } from '@/view-logic/list/useRowActions'
import { askToConfirm } from '@/view-logic/platform/askToConfirm'
import { showApiErrorMessage } from '@/view-logic/platform/showApiErrorMessage'
import { useLoaded } from '@/view-logic/platform/useLoaded'
import { useOpening } from '@/view-logic/platform/useOpening'

export type StatusFilter = 'all' | 'enabled' | 'disabled'
const STATUS_OF = { enabled: McpClientStatus.ENABLED, disabled: McpClientStatus.DISABLED }

interface Options {
  /** Opens the form; without a client, to create one. */
  showForm(client?: McpClient): void
  /** The server returns a key only once. */
  showSecret(secretResult: SecretResult): void
}

interface Action {
  text: string
  title?: string
  request: () => Promise<unknown>
  done: string
  failed: string
}

/** The list of MCP clients with search, filter and actions. */
export function useMcpClients({ showForm, showSecret }: Options) {
  const { t } = useI18n()
  const list = useLoaded(
    () => McpClientApi.list(),
    (error) => showApiErrorMessage(error, 'sys.mcp.messages.loadFailed'),
  )
  // If it fails, the built-in scopes and labels are used.
  const meta = useLoaded(() => McpClientApi.meta())
  void meta.load()
  void list.load()

  const clients = computed(() => list.value.value ?? [])
  const searchText = ref('')
  const statusFilter = ref<StatusFilter>('all')
  const filteredClientList = computed(() => {
    const keyword = searchText.value.trim().toLowerCase()
    const filter = statusFilter.value
    return clients.value.filter(
      ({ status, clientName, clientCode, remark }) =>
        (filter === 'all' || status === STATUS_OF[filter]) &&
        [clientName, clientCode, remark].filter(Boolean).join(' ').toLowerCase().includes(keyword),
    )
  })

  const { isOpening, open, forget } = useOpening()
  // A late response must not open a form over another page.
  onDeactivated(forget)
  const openEditDialog = ({ id }: McpClient): Promise<void> =>
    open({
      load: () => McpClientApi.get(id),
      show: showForm,
      onError: (error) => showApiErrorMessage(error, 'sys.mcp.messages.loadDetailFailed'),
    })

  const { isAnyBusy, settle } = useRowActions()

  async function act(id: string, { text, title, request, done, failed }: Action): Promise<void> {
    if (!(await askToConfirm({ text, title }))) return
    if (!(await settle(id, request, `sys.mcp.messages.${failed}`))) return
    messageSuccess(t(`sys.mcp.messages.${done}`))
    await list.load()
  }

  function handleToggleStatus({ id, status, clientName: name }: McpClient): Promise<void> {
    const isEnabled = status === McpClientStatus.ENABLED
    const verb = isEnabled ? 'disable' : 'enable'
    return act(id, {
      text: t(`sys.mcp.messages.${verb}Confirm`, { name }),
      request: () => McpClientApi.updateStatus(id, isEnabled ? McpClientStatus.DISABLED : McpClientStatus.ENABLED),
      done: `${verb}Success`,
      failed: 'statusFailed',
    })
  }

  const handleResetKey = ({ id, clientName: name }: McpClient): Promise<void> =>
    act(id, {
      text: t('sys.mcp.messages.resetKeyConfirm', { name }),
      request: async () => showSecret(await McpClientApi.resetKey(id)),
      done: 'resetKeySuccess',
      failed: 'resetKeyFailed',
    })

  const handleDelete = ({ id, clientName: name }: McpClient): Promise<void> =>
    act(id, {
      title: t('common.dialog.deleteTitle'),
      text: t('sys.mcp.messages.deleteConfirm', { name }),
      request: () => McpClientApi.delete(id),
      done: 'deleteSuccess',
      failed: 'deleteFailed',
    })

  return {
    meta: meta.value,
    isLoading: list.isLoading,
    isBusy: computed(() => isOpening.value || isAnyBusy.value),
    hasFailed: list.hasFailed,
    loadData: list.load,
    clients,
    filteredClientList,
    searchText,
    statusFilter,
    openAddDialog(): void {
      forget()
      showForm()
    },
    openEditDialog,
    /** Shows the key first: unlike the list, it cannot be loaded again. */
    handleSaved(secretResult?: SecretResult): void {
      if (secretResult) showSecret(secretResult)
      void list.load()
    },
    handleToggleStatus,
    handleResetKey,
    handleDelete,
  }
}
