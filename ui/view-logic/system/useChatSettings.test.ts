import { flushPromises, mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { SettingApi } from '@/api/SettingApi'
import { i18n } from '@/locales'
import { store } from '@/locales/localeStore'
import { useUserStore } from '@/store/userStore'
import type { Setting } from '@/types'
import { useChatSettings } from './useChatSettings'

const sent: Setting = {
  userId: 'me',
  canAddFriend: '1',
  addFriendValidate: '0',
  canSendMessage: '1',
  canSoundRemind: '1',
  canVoiceRemind: '1',
  showMobile: '0',
  showEmail: '1',
}

test('a change is saved with the latest values of all other switches, and without locks', async () => {
  const held = { ...sent, addFriendValidate: 'yes', showEmail: '0', canSoundRemindLocked: true } as unknown as Setting
  vi.spyOn(SettingApi, 'get')
    .mockResolvedValueOnce({ ...held, showMobile: '1' })
    .mockResolvedValue(held)
  const update = vi.spyOn(SettingApi, 'update').mockResolvedValue(true)
  useUserStore().setUser({ id: 'me', name: 'Me' })
  let settings: ReturnType<typeof useChatSettings> | undefined
  const Page = {
    setup() {
      settings = useChatSettings()
      return () => null
    },
  }
  mount(Page, { global: { plugins: [store, i18n] } })
  void settings?.save('showMobile', true)
  await flushPromises()
  expect(update).not.toHaveBeenCalled()

  void settings?.save('showEmail', true)
  void settings?.save('showMobile', true)
  await flushPromises()
  expect(update).toHaveBeenCalledExactlyOnceWith(sent)
})
