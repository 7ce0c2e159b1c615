/*
 * Runs the configuration manager inside a mounted component, with the API methods replaced by
 * spies and the toasts mocked. The tests drive it as a page would, by opening, editing, saving and
 * activating, and then check the form state, the data passed to `AiApi.updateConfig` and the
 * messages shown. Promises settled by hand put overlapping requests into a fixed order.
 */
import { mount } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import { nextTick, reactive } from 'vue'
import { TiqApiError } from '@/api/TiqApiError'
import { messageError, messageSuccess } from '@/constants/toasts'
import { i18n, updateI18nLocale } from '@/locales'
import { AiApi } from '../api/AiApi'
import type { AiConfig } from '../types'
import { useAiConfigManager } from './useAiConfigManager'

vi.mock('@/constants/toasts')

/**
 * A configuration as the server might return it: the masked key reveals whether a stored key is
 * sent back, and `region` is an extra field that must survive a save.
 */
const config = (name: string, more: Partial<AiConfig> = {}): AiConfig =>
  ({
    id: name,
    name,
    provider: 'Oak',
    baseUrl: 'u',
    model: 'm',
    isActive: '0',
    apiKey: '***',
    region: 'eu',
    ...more,
  }) as AiConfig
/**
 * A promise that the test settles itself. The executor runs at once, so `settle` is already the
 * real resolver when it is returned.
 */
const later = <T>() => {
  let settle = (_: T): void => {}
  const promise = new Promise<T>((resolve) => {
    settle = resolve
  })
  return { promise, settle }
}

beforeEach(() => {
  // Clears the recorded calls, because several tests count them or read the last one.
  vi.clearAllMocks()
  updateI18nLocale('en-US')
  vi.spyOn(console, 'error').mockReturnValue()
  const providers = ['Oak', 'Birch'].map((provider) => ({
    provider,
    baseUrl: `${provider}/v1`,
    defaultModelName: 'leaf',
  }))
  vi.spyOn(AiApi, 'listProviders').mockResolvedValue(providers)
  vi.spyOn(AiApi, 'listConfigs').mockResolvedValue([])
  vi.spyOn(AiApi, 'listActiveConfigs').mockResolvedValue([])
  vi.spyOn(AiApi, 'addConfig').mockResolvedValue(undefined)
  vi.spyOn(AiApi, 'updateConfig').mockResolvedValue(undefined)
})

function open() {
  let manager: ReturnType<typeof useAiConfigManager> | undefined
  mount(
    {
      setup() {
        manager = useAiConfigManager()
        return () => null
      },
    },
    { global: { plugins: [i18n] } },
  )
  if (!manager) throw new Error('There is nothing to manage.')
  // `reactive` unwraps the refs, so the tests read and write `manager.configForm` without
  // `.value`.
  return reactive(manager)
}

test('a template fills the fields of its provider and stays selected until the provider is changed', async () => {
  const manager = open()
  await manager.openConfigForm()
  manager.configForm.name = 'Mine'
  manager.applyProviderTemplate('Birch')
  // The watcher that derives the template key runs deferred, not during the assignment.
  await nextTick()
  expect([manager.configForm, manager.selectedTemplateKey]).toMatchObject([
    { name: 'Mine', provider: 'Birch', baseUrl: 'Birch/v1', model: 'leaf' },
    'Birch',
  ])
  // 'Birches' equals neither provider, so the key becomes empty while the address filled in from
  // Birch stays.
  manager.configForm.provider = 'Birches'
  await nextTick()
  expect([manager.configForm.baseUrl, manager.selectedTemplateKey]).toEqual(['Birch/v1', ''])
})

test('an API key is sent only if it was typed, and unknown fields are returned to the server', async () => {
  const manager = open()
  const sent = () => vi.mocked(AiApi.updateConfig).mock.lastCall?.[0]
  await manager.openConfigForm(config('A'))
  expect(manager.configForm.apiKey).toBe('')
  await manager.handleSaveConfig()
  expect(sent()).toMatchObject({ id: 'A', region: 'eu' })
  expect(sent()).not.toHaveProperty('apiKey')
  await manager.openConfigForm(config('A'))
  // The spaces show that trimming only decides whether a key was typed; the key itself is sent
  // unchanged.
  manager.configForm.apiKey = ' k '
  await manager.handleSaveConfig()
  expect(sent()).toHaveProperty('apiKey', ' k ')
  await manager.handleActivateConfig(config('A'))
  expect(sent()).toMatchObject({ id: 'A', isActive: '1' })
  expect(sent()).not.toHaveProperty('apiKey')
  // Two saves and one activation have run by now, and only the activation reports success.
  expect(messageSuccess).toHaveBeenCalledExactlyOnceWith('Switched to configuration: A (m)')
})

test('the form opened last wins, and saving closes only its own form', async () => {
  const manager = open()
  const slow = later<[]>()
  // Only the first opening gets the slow answer; the second gets the two default providers. The
  // late empty list must not replace them, hence 'B' and 2 below.
  vi.mocked(AiApi.listProviders).mockReturnValueOnce(slow.promise)
  const first = manager.openConfigForm(config('A'))
  await manager.openConfigForm(config('B'))
  slow.settle([])
  await first
  expect([manager.configForm.name, manager.providers.length]).toEqual(['B', 2])

  const saved = later<void>()
  vi.mocked(AiApi.updateConfig).mockReturnValueOnce(saved.promise)
  const saving = manager.handleSaveConfig()
  // The first save is still pending, so this one returns without a request.
  void manager.handleSaveConfig()
  // Puts a new object into the form, so the save of B finds that its form is no longer current and
  // leaves C open.
  await manager.openConfigForm(config('C'))
  saved.settle()
  await saving
  expect(AiApi.updateConfig).toHaveBeenCalledOnce()
  expect([manager.showConfigForm, manager.configForm.name]).toEqual([true, 'C'])
})

test('a missing field or a refusal shows an error and keeps the form open', async () => {
  const manager = open()
  // The empty name fails the check before a request is made, which gives the first of the three
  // messages. The save and the activation after it are both refused by the server.
  await manager.openConfigForm(config('', { id: 'A' }))
  await manager.handleSaveConfig()
  manager.configForm.name = 'A'
  vi.mocked(AiApi.updateConfig).mockRejectedValue(new TiqApiError('', 500, { aiErrorCode: 'CONFIG_INVALID' }))
  await manager.handleSaveConfig()
  await manager.handleActivateConfig(config('A'))
  expect(vi.mocked(messageError).mock.calls.flat()).toEqual([
    'Please complete required fields',
    'AI configuration is invalid.',
    'AI configuration is invalid.',
  ])
  expect([manager.showConfigForm, manager.isSavingConfig, manager.isChangingConfig]).toEqual([true, false, false])
})
