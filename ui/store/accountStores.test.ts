import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { createApp } from 'vue'
import { SettingApi } from '@/api/SettingApi'
import { SysConfigApi } from '@/api/SysConfigApi'
import { UserApi } from '@/api/UserApi'
import { useLocaleStore } from '@/locales/localeStore'
import type { Setting, User } from '@/types'
import { persistence } from '@/utils/persistence'
import { useSettingStore } from './settingStore'
import { useSysConfigStore } from './sysConfigStore'
import { useUserStore } from './userStore'

const later = <T>() => {
  let resolve: (value: T) => void = () => {}
  const promise = new Promise<T>((done) => {
    resolve = done
  })
  return { promise, resolve }
}

beforeEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
  for (const level of ['warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {})
  setActivePinia(createPinia())
})

describe('profiles', () => {
  test('are requested once, then cached', async () => {
    const answer = later<User>()
    const getUser = vi.spyOn(UserApi, 'getUser').mockReturnValue(answer.promise)
    const users = useUserStore()
    for (const id of ['', 'null', 'undefined']) expect(users.getMapUser(id)).toBeUndefined()
    expect(getUser).not.toHaveBeenCalled()

    expect(users.getMapUser('7')).toBeUndefined()
    const both = [users.fetchUser('7'), users.fetchUser('7')]
    expect(users.isLoading('7')).toBe(true)
    answer.resolve({ id: '7', name: 'Ann' })
    expect(await Promise.all(both)).toEqual([
      { id: '7', name: 'Ann' },
      { id: '7', name: 'Ann' },
    ])
    expect(users.getMapUser('7')).toMatchObject({ name: 'Ann' })
    expect(getUser).toHaveBeenCalledOnce()
  })

  test('that failed to load are not requested at every render', async () => {
    vi.useFakeTimers()
    const getUser = vi.spyOn(UserApi, 'getUser').mockRejectedValue('gone')
    const users = useUserStore()
    await expect(users.fetchUser('7')).rejects.toBe('gone')
    expect(users.error('7')?.message).toBe('gone')
    users.getMapUser('7')
    expect(getUser).toHaveBeenCalledTimes(1)
    vi.advanceTimersByTime(61_000)
    users.getMapUser('7')
    expect(getUser).toHaveBeenCalledTimes(2)
  })

  test('keep fields that an update omits, and lose those it sets to undefined', () => {
    const users = useUserStore()
    users.storeUser('7', { name: 'Ann', remark: 'Boss' })
    users.storeUser('7', { remark: undefined, avatar: 'a' })
    expect(users.getMapUser('7')).toEqual({ name: 'Ann', avatar: 'a', remark: undefined })
  })
})

test('responses that arrive after a sign-out leave the stores empty', async () => {
  const profile = later<User>()
  const setting = later<Setting>()
  const permission = later<string[]>()
  vi.spyOn(UserApi, 'getUser').mockReturnValue(profile.promise)
  vi.spyOn(SettingApi, 'get').mockReturnValue(setting.promise)
  vi.spyOn(SysConfigApi, 'getConfig').mockResolvedValue({ appName: 'A' })
  vi.spyOn(SysConfigApi, 'getPermission').mockReturnValue(permission.promise)
  const [users, settings, config] = [useUserStore(), useSettingStore(), useSysConfigStore()]
  users.setUser({ id: '1', name: 'Me' })
  const loads = [users.fetchUser('7'), settings.loadData(), config.loadData()]
  await vi.waitFor(() => expect(config.sysConfig).toEqual({ appName: 'A' }))

  settings.resetState()
  users.resetState()
  config.resetPermission()
  profile.resolve({ id: '7', name: 'Ann' })
  setting.resolve({ userId: '1' } as Setting)
  permission.resolve(['tiq:server:log'])
  await Promise.all(loads)
  expect([users.user, users.userMap.size, settings.setting, config.permission]).toEqual([null, 0, undefined, []])
  expect(config.sysConfig).toEqual({ appName: 'A' })
})

test('a failed permission request keeps the new configuration and the old permissions', async () => {
  vi.spyOn(SysConfigApi, 'getConfig').mockResolvedValue({ appName: 'A', showMap: false })
  vi.spyOn(SysConfigApi, 'getPermission').mockResolvedValueOnce(['tiq:server:log']).mockRejectedValueOnce(new Error())
  const config = useSysConfigStore()
  await config.loadData()
  vi.mocked(SysConfigApi.getConfig).mockResolvedValue({ appName: 'B', showMap: false })
  await config.loadData()
  vi.spyOn(SysConfigApi, 'getBranding').mockResolvedValue({ appName: 'C' })
  await config.loadBranding()
  expect(config.config).toEqual({ appName: 'C', showMap: false })
  expect([config.hasPermission('tiq:server:log'), config.hasPermission('tiq:server')]).toEqual([true, false])
})

test('stored settings of a wrong type are ignored, and replaced in the storage', () => {
  localStorage.setItem('locale', '{"currentLocale":{"a":1}}')
  localStorage.setItem('config', '{"sysConfig":{"appName":"Ours"},"permission":null}')
  const container = createPinia().use(persistence)
  createApp({}).use(container)
  expect(useLocaleStore(container).locale).toBe('zh-CN')
  const config = useSysConfigStore(container)
  expect([config.sysConfig.appName, config.hasPermission('any')]).toEqual(['Ours', false])
  expect(localStorage.getItem('locale')).toBe('{"currentLocale":"zh-CN"}')
  localStorage.clear()
})
