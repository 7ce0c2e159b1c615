import { computed, onActivated, ref } from 'vue'
import { useI18n } from 'vue-i18n'
import { kickSessionDevice, listMySessions } from '@/api/SessionApi'
import { messageError, messageSuccess } from '@/constants/toasts'
import type { DeviceSession } from '@/types'
import { now } from '@/utils/now'
import { timeAgo } from '@/utils/timeAgo'
import { askToConfirm } from '@/view-logic/platform/askToConfirm'
import { useLoaded } from '@/view-logic/platform/useLoaded'

/** The server sends seconds, with up to ten digits, or milliseconds. */
function activeTime(lastActiveAt: DeviceSession['lastActiveAt'] | string): number {
  const time = Number(lastActiveAt) || 0
  return String(lastActiveAt).length <= 10 ? time * 1000 : time
}

/** The devices on which the user is signed in. Other devices can be signed out. */
export function useDeviceSessions() {
  const { t } = useI18n()
  const {
    value,
    isLoading: loading,
    hasFailed,
    load: loadSessions,
  } = useLoaded(listMySessions, () => messageError(t('sys.devices.loadFailed')))
  const sessions = computed<DeviceSession[]>(() => value.value ?? [])
  const kickingDeviceId = ref('')

  const isPc = (session: DeviceSession): boolean => session.channel === 'pc'

  async function handleKick(deviceId: string): Promise<void> {
    if (!(await askToConfirm({ text: t('sys.devices.kickConfirm') }))) return
    kickingDeviceId.value = deviceId
    try {
      await kickSessionDevice(deviceId)
      messageSuccess(t('sys.devices.kickSuccess'))
      await loadSessions()
    } catch (error) {
      console.error('Signing out the device failed:', error)
      messageError(t('sys.devices.kickFailed'))
    } finally {
      if (kickingDeviceId.value === deviceId) kickingDeviceId.value = ''
    }
  }

  function buildSessionMeta({ loginType, clientIp, lastActiveAt }: DeviceSession): string {
    const time = activeTime(lastActiveAt)
    const { key, count } = timeAgo(now.value.getTime() - time)
    return [
      t(loginType === 'qrcode' ? 'sys.devices.loginTypeQrcode' : 'sys.devices.loginTypePassword'),
      clientIp,
      time && `${t('sys.devices.detailLastActive')} ${t(key, { count })}`,
    ]
      .filter(Boolean)
      .join(' · ')
  }

  // Also runs when the page is shown for the first time.
  onActivated(loadSessions)

  return {
    loading,
    hasFailed,
    sessions,
    currentSession: computed(() => sessions.value.find((session) => session.current)),
    otherSessions: computed(() =>
      sessions.value
        .filter((session) => !session.current)
        .sort((a, b) => activeTime(b.lastActiveAt) - activeTime(a.lastActiveAt)),
    ),
    deviceStats: computed(() => {
      const pc = sessions.value.filter(isPc).length
      return { total: sessions.value.length, pc, mobile: sessions.value.length - pc }
    }),
    loadSessions,
    handleKick,
    isKicking: (deviceId: string): boolean => kickingDeviceId.value === deviceId,
    resolveChannelLabel: (session: DeviceSession): string =>
      t(isPc(session) ? 'sys.devices.channelPc' : 'sys.devices.channelMobile'),
    resolveDeviceIconClass: (session: DeviceSession): string => (isPc(session) ? 'icon-t-PC-Excel' : 'icon-t-phone'),
    buildSessionMeta,
  }
}
