import { mount } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import { reactive } from 'vue'
import { McpClientApi } from '@/api/McpClientApi'
import { endRequests } from '@/api/session'
import { TiqApiError } from '@/api/TiqApiError'
import { messageError, messageSuccess } from '@/constants/toasts'
import { i18n, updateI18nLocale } from '@/locales'
import type { McpClient, SecretResult } from '@/types'
import { askToConfirm } from '@/view-logic/platform/askToConfirm'
import { useMcpClientForm } from './useMcpClientForm'
import { useMcpClients } from './useMcpClients'

vi.mock('@/constants/toasts')
vi.mock('@/view-logic/platform/askToConfirm')

const ALL = 'mcp.message.send'
const PLUGIN = 'mcp.message.send.plugin'
const UPLOAD = 'mcp.file.upload'
const SECRET: SecretResult = { clientCode: 'c', apiKey: 'k' }

const client = (id: string, more: Partial<McpClient> = {}): McpClient => ({
  id,
  clientName: id,
  clientCode: `code ${id}`,
  scope: ALL,
  status: '1',
  fromUserId: '7',
  ...more,
})

beforeEach(() => {
  vi.clearAllMocks()
  updateI18nLocale('en-US')
  vi.spyOn(console, 'error').mockReturnValue()
  vi.mocked(askToConfirm).mockResolvedValue(true)
  vi.spyOn(McpClientApi, 'meta').mockResolvedValue({})
  vi.spyOn(McpClientApi, 'list').mockResolvedValue([])
  vi.spyOn(McpClientApi, 'save').mockResolvedValue(SECRET)
  vi.spyOn(McpClientApi, 'update').mockResolvedValue(undefined)
  vi.spyOn(McpClientApi, 'resetKey').mockResolvedValue(SECRET)
  vi.spyOn(McpClientApi, 'updateStatus').mockResolvedValue(undefined)
})

function use<T extends object>(logic: () => T) {
  let used: T | undefined
  mount(
    {
      setup() {
        used = logic()
        return () => null
      },
    },
    { global: { plugins: [i18n] } },
  )
  if (!used) throw new Error('There is no logic.')
  return reactive(used)
}

const onSaved = vi.fn()
const close = vi.fn()
const form = (edited?: McpClient) =>
  use(() => useMcpClientForm({ client: edited, meta: () => undefined, isValid: async () => true, onSaved, close }))

test('a new client gets the standard scopes, and its key is shown', async () => {
  const { formData, handleSubmit } = form()
  Object.assign(formData, { clientName: ' Agent ', remark: ' ' })
  await Promise.all([handleSubmit(), handleSubmit()])
  expect(vi.mocked(McpClientApi.save).mock.calls).toEqual([
    [{ clientName: 'Agent', scope: `${ALL},${UPLOAD}`, status: '1' }],
  ])
  expect(onSaved).toHaveBeenCalledExactlyOnceWith(SECRET)
  expect(close).toHaveBeenCalledOnce()
})

test.each([
  [{ scope: `${UPLOAD},${ALL}`, pluginCodes: 'mail' }, 'standard', { scope: `${ALL},${UPLOAD}` }],
  [{ scope: PLUGIN, pluginCodes: 'mail,new' }, 'pluginOnly', { scope: PLUGIN, pluginCodes: 'mail,new' }],
  [{ scope: 'mcp.new, mcp.new', pluginCodes: 'mail' }, 'custom', { scope: 'mcp.new' }],
  [{ scope: '', status: '' as never, remark: 'r' }, 'custom', { scope: '', remark: 'r' }],
])('%j opens as %s and is saved as %j', async (more, mode, body) => {
  const { configMode, handleSubmit } = form(client('A', more))
  expect(configMode).toBe(mode)
  await handleSubmit()
  expect(McpClientApi.update).toHaveBeenCalledExactlyOnceWith({ id: 'A', clientName: 'A', status: '1', ...body })
})

test('the mode follows the selected scopes, and saving warns about an ignored whitelist', async () => {
  const logic = form(client('A', { scope: PLUGIN, pluginCodes: 'mail' }))
  const choose = (...scope: string[]): unknown => {
    logic.formData.scope = scope
    logic.handleScopeManualChange()
    return [logic.configMode, logic.isWhitelistShown, logic.formData.pluginCodes]
  }
  expect(choose(PLUGIN, UPLOAD)).toEqual(['custom', true, ['mail']])
  expect(choose(PLUGIN, UPLOAD, ALL)).toEqual(['custom', false, ['mail']])
  vi.mocked(askToConfirm).mockResolvedValueOnce(false)
  await logic.handleSubmit()
  expect(McpClientApi.update).not.toHaveBeenCalled()
  await logic.handleSubmit()
  expect(vi.mocked(McpClientApi.update).mock.lastCall?.[0]).not.toHaveProperty('pluginCodes')
  logic.handleConfigModeChange('messageOnly')
  expect(logic.formData).toMatchObject({ scope: [ALL], pluginCodes: [] })
})

test('a refused save shows the reason and keeps the form open', async () => {
  vi.mocked(McpClientApi.save).mockRejectedValue(new TiqApiError('Too many', 500))
  const logic = form()
  await logic.handleSubmit()
  expect(messageError).toHaveBeenCalledExactlyOnceWith('Too many')
  expect([close.mock.calls, onSaved.mock.calls, logic.submitting]).toEqual([[], [], false])
})

const showForm = vi.fn()
const showSecret = vi.fn()
const clients = async (...list: McpClient[]) => {
  vi.mocked(McpClientApi.list).mockResolvedValue(list)
  const page = use(() => useMcpClients({ showForm, showSecret }))
  await vi.waitFor(() => expect(page.isLoading).toBe(false))
  return page
}

test('the search covers name, code and remark, and the filter the status', async () => {
  const page = await clients(
    client('Ann', { remark: 'Reports' }),
    client('Bo', { status: '0' }),
    client('Cy', { status: '' as never }),
  )
  const found = (text: string, filter: typeof page.statusFilter = 'all'): string[] => {
    page.searchText = text
    page.statusFilter = filter
    return page.filteredClientList.map(({ id }) => id)
  }
  expect(found(' REPORT ')).toEqual(['Ann'])
  expect(found('code b')).toEqual(['Bo'])
  expect([found('', 'enabled'), found('', 'disabled'), found('')]).toEqual([['Ann'], ['Bo'], ['Ann', 'Bo', 'Cy']])
})

test('a late response does not replace the form that was opened after it', async () => {
  const page = await clients()
  let answer = (_: McpClient): void => {}
  vi.spyOn(McpClientApi, 'get').mockReturnValueOnce(
    new Promise((resolve) => {
      answer = resolve
    }),
  )
  const late = page.openEditDialog(client('A'))
  page.openAddDialog()
  answer(client('A'))
  await late
  expect(showForm.mock.calls).toEqual([[]])
})

test('each action asks first, reports its result and reloads the list; a refusal shows the reason', async () => {
  const page = await clients(client('A', { status: '2' as never }))
  const [one] = page.clients
  if (!one) throw new Error('There is no client.')
  vi.mocked(askToConfirm).mockResolvedValueOnce(false)
  await page.handleResetKey(one)
  expect(McpClientApi.resetKey).not.toHaveBeenCalled()
  await page.handleResetKey(one)
  expect(showSecret).toHaveBeenCalledExactlyOnceWith(SECRET)
  await page.handleToggleStatus(one)
  expect(McpClientApi.updateStatus).toHaveBeenCalledExactlyOnceWith('A', '1')
  expect(vi.mocked(messageSuccess).mock.calls.flat()).toEqual([
    'API Key reset successfully',
    'MCP client enabled successfully',
  ])
  expect(McpClientApi.list).toHaveBeenCalledTimes(3)

  vi.spyOn(McpClientApi, 'delete').mockRejectedValue(new TypeError('odd'))
  await page.handleDelete(one)
  vi.mocked(McpClientApi.list).mockRejectedValue(new TiqApiError('Closed', 500))
  await page.loadData()
  expect(vi.mocked(messageError).mock.calls.flat()).toEqual(['Failed to delete MCP client', 'Closed'])
  expect([page.hasFailed, page.clients.length]).toEqual([true, 1])
})

test('a key that arrives after the sign-out is not shown', async () => {
  vi.mocked(McpClientApi.save).mockRestore()
  vi.mocked(McpClientApi.resetKey).mockRestore()
  const page = await clients()
  vi.stubGlobal('fetch', async (_address: string, { signal }: RequestInit) => {
    endRequests()
    signal?.throwIfAborted()
    return Response.json({ code: 200, data: SECRET })
  })
  await page.handleResetKey(client('A'))
  await form().handleSubmit()
  vi.unstubAllGlobals()
  expect([showSecret, onSaved, messageSuccess].flatMap((told) => vi.mocked(told).mock.calls)).toEqual([])
})
