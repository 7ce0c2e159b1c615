import { computed, ref, shallowRef } from 'vue'
import { useI18n } from 'vue-i18n'
import { SettingApi } from '@/api/SettingApi'
import { getErrorMessage } from '@/api/TiqApiError'
import { messageError } from '@/constants/toasts'
import { DictUtils } from '@/enum'
import { useSettingStore } from '@/store/settingStore'
import { useUserStore } from '@/store/userStore'
import type { Flag, Setting } from '@/types'

const SWITCHES = [
  'canAddFriend',
  'addFriendValidate',
  'canSendMessage',
  'canSoundRemind',
  'showMobile',
  'showEmail',
] as const
export type SettingSwitch = (typeof SWITCHES)[number]

/** The body of a save: all switches, without the locks, which only the server sets. */
function flagsOf(setting: Setting): Setting {
  const flag = (value: string): Flag => (value === DictUtils.YES ? DictUtils.YES : DictUtils.NO)
  return {
    userId: setting.userId,
    canAddFriend: flag(setting.canAddFriend),
    addFriendValidate: flag(setting.addFriendValidate),
    canSendMessage: flag(setting.canSendMessage),
    canSoundRemind: flag(setting.canSoundRemind),
    canVoiceRemind: flag(setting.canVoiceRemind),
    showMobile: flag(setting.showMobile),
    showEmail: flag(setting.showEmail),
  }
}

/** The user's privacy and notification settings. Every change is saved at once. */
export function useChatSettings() {
  const { t } = useI18n()
  const settingStore = useSettingStore()
  const userId = useUserStore().user?.id
  /** Shows the stored settings until the server's arrive. */
  const setting = shallowRef(settingStore.setting)
  const shown = ref<'stored' | 'loaded' | 'failed'>('stored')
  const loading = ref(false)
  const saving = ref(false)

  function report(log: string, error: unknown, key: string): void {
    console.error(log, error)
    messageError(getErrorMessage(error) || t(key))
  }

  async function load(): Promise<void> {
    if (!userId || loading.value) return
    loading.value = true
    try {
      setting.value = await SettingApi.get(userId)
      shown.value = 'loaded'
    } catch (error) {
      if (shown.value !== 'loaded') shown.value = 'failed'
      report('Loading the settings failed:', error, 'sys.setting.loadFailed')
    } finally {
      loading.value = false
    }
  }

  async function save(flag: SettingSwitch, on: boolean): Promise<void> {
    const before = setting.value
    if (saving.value || shown.value !== 'loaded' || !before || !userId) return
    const change = { userId, [flag]: on ? DictUtils.YES : DictUtils.NO }
    let held = before
    saving.value = true
    setting.value = { ...before, ...change }
    try {
      // A save writes every switch: load them first, so that changes from other devices are kept.
      held = await SettingApi.get(userId).catch(() => before)
      setting.value = { ...held, ...change }
      await SettingApi.update(flagsOf(setting.value))
      // Apply the change even if the reload fails.
      settingStore.setting = setting.value
      await settingStore.loadData()
      // The server may have changed or locked a switch.
      setting.value = settingStore.setting
    } catch (error) {
      setting.value = held
      report('Saving the settings failed:', error, 'sys.setting.updateFailed')
      await load()
    } finally {
      saving.value = false
    }
  }

  void load()

  return {
    setting,
    /** A reload after a save shows no loading mask. */
    loading: computed(() => loading.value && !saving.value),
    saving: computed(() => saving.value || shown.value !== 'loaded'),
    hasFailed: computed(() => shown.value === 'failed'),
    hasLocks: computed(() => SWITCHES.some((flag) => setting.value?.[`${flag}Locked`])),
    isOn: (flag: SettingSwitch): boolean => setting.value?.[flag] === DictUtils.YES,
    isLocked: (flag: SettingSwitch): boolean => setting.value?.[`${flag}Locked`] ?? false,
    load,
    save,
  }
}
