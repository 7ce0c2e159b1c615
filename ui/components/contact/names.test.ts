import { mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { UserApi } from '@/api/UserApi'
import { messageError } from '@/constants/toasts'
import { i18n } from '@/locales'
import { ensureLocaleStore, store } from '@/locales/localeStore'
import { closeMountedApps } from '@/view-logic/platform/mountModalApp'
import { openEditAliasDialog } from './openEditAliasDialog'
import ProfileDetailAliasRow from './ProfileDetailAliasRow.vue'
import { showUser } from './showUser'
import UserNameTag from './UserNameTag.vue'

vi.mock('@/constants/toasts')
vi.mock('./showUser')

beforeEach(() => {
  ensureLocaleStore().setLocale('en-US')
  vi.spyOn(console, 'error').mockReturnValue()
})
afterEach(() => {
  closeMountedApps()
  vi.restoreAllMocks()
})

const button = (name: string) =>
  [...document.querySelectorAll('button')].find((element) => element.textContent?.trim() === name)

test.each<[string, string, boolean, string | undefined]>([
  [' Boss ', 'Boss', true, undefined],
  ['  ', '', true, undefined],
  ['x'.repeat(64), 'x'.repeat(64), false, undefined],
  ['x'.repeat(65), '', true, 'Maximum 64 characters'],
  ['x'.repeat(65), '', false, 'Length must be between 1 and 64 characters'],
  ['  ', '', false, 'Type it'],
])('the alias %j is saved as %j (may be empty: %s), or refused: %s', async (value, saved, allowEmpty, refusal) => {
  const onSave = vi.fn().mockRejectedValueOnce(new Error('no')).mockResolvedValue(undefined)
  const texts = { label: 'Alias', emptyText: 'None', dialogTitle: 'Alias', dialogConfirmText: 'Save' }
  const row = mount(ProfileDetailAliasRow, {
    props: { ...texts, dialogPlaceholder: 'Type it', value, allowEmpty, onSave },
    // jsdom runs no transitions, so a dialog would never finish closing.
    global: { stubs: { transition: false } },
  })
  expect(row.get('.value').text()).toBe(value.trim() || 'None')
  await row.trigger('click')
  await vi.waitFor(() => expect(document.querySelector('input')?.value).toBe(value))
  button('Save')?.click()
  if (refusal) {
    await vi.waitFor(() => expect(document.querySelector('.el-form-item__error')?.textContent?.trim()).toBe(refusal))
    expect(onSave).not.toHaveBeenCalled()
    return
  }
  await vi.waitFor(() => expect(messageError).toHaveBeenLastCalledWith('Save failed. Please try again later.'))
  expect(document.querySelector('input')?.value).toBe(value)
  await vi.waitFor(() => expect(button('Save')?.disabled).toBe(false))
  button('Save')?.click()
  await vi.waitFor(() => expect(document.querySelector('.el-dialog')).toBeNull())
  expect(onSave.mock.calls).toEqual([[saved], [saved]])
})

test('a refused alias is reported even if the user has closed the dialog by then', async () => {
  let refuse = (_: Error): void => {}
  const onSave = vi.fn(() => new Promise<void>((_, reject) => (refuse = reject)))
  const texts = { title: 'Alias', placeholder: 'Type it', confirmText: 'Save' }
  openEditAliasDialog({ ...texts, initialValue: 'Boss', allowEmpty: false, onSave })
  await vi.waitFor(() => expect(document.querySelector('input')?.value).toBe('Boss'))
  button('Save')?.click()
  await vi.waitFor(() => expect(onSave).toHaveBeenCalledOnce())
  closeMountedApps()
  vi.mocked(messageError).mockClear()
  refuse(new Error('no'))
  await vi.waitFor(() => expect(messageError).toHaveBeenCalledExactlyOnceWith('Save failed. Please try again later.'))
})

test('a name tag shows the id until the name is loaded, and opens the card', async () => {
  vi.spyOn(UserApi, 'getUser').mockResolvedValue({ id: '7', name: 'Ann' })
  const tag = mount(UserNameTag, { props: { id: ' 7 ' }, global: { plugins: [store, i18n] } })
  expect(tag.text()).toBe('7')
  await vi.waitFor(() => expect(tag.text()).toBe('Ann'))
  await tag.trigger('click')
  expect(showUser).toHaveBeenCalledExactlyOnceWith('7')
  await tag.setProps({ id: '  ' })
  expect(tag.find('button').exists()).toBe(false)
})
