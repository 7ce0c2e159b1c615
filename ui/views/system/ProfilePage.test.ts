import { flushPromises, mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { AuthApi } from '@/api/AuthApi'
import { UserApi } from '@/api/UserApi'
import AvatarUpload from '@/components/common/AvatarUpload.vue'
import { messageError, messageSuccess } from '@/constants/toasts'
import { i18n, updateI18nLocale } from '@/locales'
import { store } from '@/locales/localeStore'
import { useUserStore } from '@/store/userStore'
import { useWsStore } from '@/store/wsStore'
import type { User } from '@/types'
import ProfilePage from './ProfilePage.vue'

vi.mock('@/constants/toasts')

const me: User = { id: 'me', name: 'Noah', mobile: '13800000000', avatar: '/a.png', deptId: '7' }
/** The profile on the server. */
let held: User

beforeEach(() => {
  updateI18nLocale('en-US')
  vi.stubGlobal('matchMedia', () => ({ matches: false }))
  vi.spyOn(console, 'error').mockReturnValue()
  held = me
  vi.spyOn(UserApi, 'currentUser').mockImplementation(async () => held)
  vi.spyOn(UserApi, 'update').mockImplementation(async (_id, user) => {
    held = { ...user }
  })
  AuthApi.setToken('mine')
  useUserStore().setUser({ id: 'me', name: 'Noah' })
})
afterEach(() => {
  vi.restoreAllMocks()
  vi.clearAllMocks()
})

async function open() {
  const page = mount(ProfilePage, { global: { plugins: [store, i18n] } })
  await flushPromises()
  const press = async (name: string) => {
    await page
      .findAll('button')
      .find((button) => button.text() === name)
      ?.trigger('click')
    await flushPromises()
  }
  const save = async () => {
    await page.get('form').trigger('submit')
    await flushPromises()
  }
  return { page, name: page.get<HTMLInputElement>('input[maxlength="10"]'), press, save }
}

/** A promise that the test settles. */
function later<T>() {
  let resolve = (_value: T): void => {}
  let reject = (_error: unknown): void => {}
  const promise = new Promise<T>((...ends) => {
    ;[resolve, reject] = ends
  })
  return { promise, resolve, reject }
}

test('the form is locked until the profile is loaded, and a save sends all fields', async () => {
  vi.mocked(UserApi.currentUser).mockRejectedValueOnce(new Error('Down'))
  const { page, name, press, save } = await open()
  expect(page.text()).toContain('Failed to load profile information')
  expect(name.element.disabled).toBe(true)
  await save()
  expect(UserApi.update).not.toHaveBeenCalled()

  await press('Reset')
  await name.setValue('Liam')
  await save()
  expect(held).toMatchObject({ ...me, name: 'Liam' })
  expect(useUserStore().user?.avatar).toMatch(/^\/a\.png\?v=\d+$/)
})

test('a profile that failed to load is loaded when the connection is back', async () => {
  Object.assign(useWsStore(), { connected: false, hasEverConnected: true })
  vi.mocked(UserApi.currentUser).mockRejectedValueOnce(new Error('Down'))
  const { name } = await open()
  // The connection breaks again during the request: a second one would later replace what the user has typed.
  const responses = [later<User>(), later<User>()]
  for (const { promise } of responses) vi.mocked(UserApi.currentUser).mockReturnValueOnce(promise)
  for (const connected of [true, false, true]) {
    useWsStore().connected = connected
    await flushPromises()
  }
  responses[0]?.resolve(me)
  await flushPromises()
  expect(name.element.disabled).toBe(false)
  await name.setValue('Liam')
  responses[1]?.resolve(me)
  await flushPromises()
  expect(name.element.value).toBe('Liam')
})

test.each([
  ['13800000000', 'N', false],
  ['12800000000', 'Noah', false],
  ['1380000000', 'Noah', false],
  ['19999999999', '李雷', true],
])('the number %s and the name %s can be saved: %s', async (mobile, nickname, isSaved) => {
  const { page, name, save } = await open()
  await page.get('input[maxlength="11"]').setValue(mobile)
  await name.setValue(nickname)
  await save()
  expect(vi.mocked(UserApi.update).mock.calls.length).toBe(isSaved ? 1 : 0)
  expect(vi.mocked(messageError).mock.calls.length).toBe(isSaved ? 0 : 1)
})

test('a name over the limit can be saved unchanged, but not edited to another long one', async () => {
  held = { ...me, name: 'Emma Clarke' }
  const { name, save } = await open()
  await save()
  expect(UserApi.update).toHaveBeenCalledOnce()
  await name.setValue('Emma C. Clarke')
  await save()
  expect(UserApi.update).toHaveBeenCalledOnce()
})

test('a save waits for a running upload and fails with it', async () => {
  const { page, save } = await open()
  const choose = () => {
    const picture = later<string>()
    page.getComponent(AvatarUpload).vm.$emit('upload', picture.promise)
    return picture
  }
  const lost = choose()
  await save()
  lost.reject(new Error('Too large'))
  await flushPromises()
  expect(UserApi.update).not.toHaveBeenCalled()
  expect(messageError).toHaveBeenCalledExactlyOnceWith('Failed to save profile, please retry')

  const picture = choose()
  await save()
  picture.resolve('/b.png')
  await flushPromises()
  expect(held.avatar).toBe('/b.png')
  expect(messageSuccess).toHaveBeenCalledOnce()
})
