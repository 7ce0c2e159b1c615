import { until } from '@vueuse/core'
import { ElMessageBox } from 'element-plus'
import { storeToRefs } from 'pinia'
import { onMounted, onUnmounted, ref } from 'vue'
import { useI18n } from 'vue-i18n'
import { useRouter } from 'vue-router'
import { AuthApi } from '@/api/AuthApi'
import { syncPendingPasswordChangeFromServer } from '@/api/session'
import { getErrorMessage, isTiqApiError } from '@/api/TiqApiError'
import { UserApi } from '@/api/UserApi'
import { CHAT_ROUTE } from '@/store/chat/chatPage'
import { useChatStore } from '@/store/chatStore'
import { useFriendStore } from '@/store/friendStore'
import { useGroupStore } from '@/store/groupStore'
import { useImmunityStore } from '@/store/immunityStore'
import { ChatEffectService } from '@/store/services/ChatEffectService'
import { resync } from '@/store/services/resync'
import { useSettingStore } from '@/store/settingStore'
import { useSysConfigStore } from '@/store/sysConfigStore'
import { useUserStore } from '@/store/userStore'
import { onReconnect, useWsStore } from '@/store/wsStore'
import { askToConfirm } from '@/view-logic/platform/askToConfirm'
import { useInjectWindowControl } from '@/view-logic/platform/windowControl'
import { setupWindowEvents } from './windowEvents'

const MUTED_CHATS_PATIENCE_MS = 2000
const LINK_PATIENCE_MS = 3000

/** Brings the signed-in client up when the main frame appears, and signs it out. */
export function useHomeSession() {
  const router = useRouter()
  const { t } = useI18n()
  const windowControl = useInjectWindowControl()
  const userStore = useUserStore()
  const { user } = storeToRefs(userStore)
  const fullscreenLoading = ref(false)

  let disposeChatEffects: (() => void) | undefined
  let isMounted = true
  /** Stays false while the password must be changed first. */
  let hasStarted = false
  onReconnect(() => {
    if (hasStarted) resync()
  })

  /** Fetches the user; false when the frame has to stop here. */
  async function enter(stands: () => boolean): Promise<boolean> {
    const hadUser = Boolean(user.value)
    try {
      const current = await UserApi.currentUser()
      if (!stands()) return false
      if (!hadUser) {
        userStore.storeUser(current.id, { name: current.name, avatar: current.avatar })
        await useChatStore().reloadChats()
        if (!stands()) return false
      }
      syncPendingPasswordChangeFromServer(current.needChangePassword)
      // The frame shows its page as soon as there is a user: open the password page before.
      if (current.needChangePassword) await router.push('/index/system/pwd')
      if (!stands()) return false
      userStore.setUser(current)
      if (!hadUser) void connect(stands)
      return !current.needChangePassword
    } catch (error) {
      console.error('Loading the current user failed:', error)
      // Signed out meanwhile: what stands now is somebody else's.
      if (!stands()) return false
      const refusal = isTiqApiError(error) && getErrorMessage(error)
      // A slow server has refused nobody: who has a link stays.
      if (hadUser && !refusal && (await hasLink())) return stands()
      if (stands()) await AuthApi.logout(refusal || t('login.messages.autoLoginFailed'))
    }
    return false
  }

  /** Whether the link stands, or comes to stand in the time that it may take. */
  async function hasLink(): Promise<boolean> {
    const wsStore = useWsStore()
    return until(() => wsStore.connected).toBe(true, { timeout: LINK_PATIENCE_MS })
  }

  /** What has waited comes at once with the link, and by then it should be known which chats are muted. */
  async function connect(stands: () => boolean): Promise<void> {
    const patience = new Promise((resolve) => setTimeout(resolve, MUTED_CHATS_PATIENCE_MS))
    await Promise.race([useImmunityStore().loadData(), patience])
    if (stands()) useWsStore().init()
  }

  async function start(): Promise<void> {
    await AuthApi.ensureToken()
    const token = AuthApi.getToken()
    if (!token) {
      await router.replace('/')
      return
    }
    const stands = (): boolean => isMounted && AuthApi.getToken() === token
    // Messages that come before it is known whose they are would be lost.
    if (user.value) void connect(stands)
    if (!(await enter(stands))) return

    // After a reload only the chat page itself asks for its list, and the badge needs it everywhere.
    const isAtChats = router.currentRoute.value.path === CHAT_ROUTE
    if (!isAtChats && !useChatStore().chats.length) void useChatStore().reloadChats()
    useFriendStore()
      .loadData()
      .catch((error: unknown) => console.error('Friends not loaded:', error))
    // The other stores log their own failures. All keep what they had.
    void useGroupStore().loadData()
    void useSysConfigStore().loadData()
    disposeChatEffects = ChatEffectService.bindWindowControl(windowControl)
    void useSettingStore().loadData()
    void useFriendStore().loadWaitCheckList()
    void useFriendStore().loadSentList()
    setupWindowEvents(windowControl)
    hasStarted = true
  }

  async function tiqLogout(): Promise<void> {
    const question = { text: t('home.logout.confirmDetail'), title: t('home.logout.confirmTitle') }
    if (!(await askToConfirm(question))) return
    fullscreenLoading.value = true
    await AuthApi.logout()
    fullscreenLoading.value = false
  }

  onMounted(start)
  onUnmounted(() => {
    isMounted = false
    // Questions and alerts that stand when the server ends the sign-in were for the user who left.
    ElMessageBox.close()
    ChatEffectService.clearUnreadEffects()
    disposeChatEffects?.()
  })

  return { user, fullscreenLoading, tiqLogout }
}
