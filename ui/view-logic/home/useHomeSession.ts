import { promiseTimeout, until } from '@vueuse/core'
import { ElMessageBox } from 'element-plus'
import { storeToRefs } from 'pinia'
import { onMounted, onUnmounted, ref } from 'vue'
import { useI18n } from 'vue-i18n'
import { useRouter } from 'vue-router'
import { AuthApi } from '@/api/AuthApi'
import { signInSignal, syncPendingPasswordChangeFromServer } from '@/api/session'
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
import { createLatestGuard } from '@/utils/async'
import { askToConfirm } from '@/view-logic/platform/askToConfirm'
import { useInjectWindowControl } from '@/view-logic/platform/windowControl'
import { setupWindowEvents } from './windowEvents'

const MUTED_CHATS_TIMEOUT_MS = 2000
const CONNECTION_TIMEOUT_MS = 3000

/** Loads the session's data when the main frame mounts, and signs the user out. */
export function useHomeSession() {
  const router = useRouter()
  const { t } = useI18n()
  const windowControl = useInjectWindowControl()
  const userStore = useUserStore()
  const { user } = storeToRefs(userStore)
  const fullscreenLoading = ref(false)

  let disposeChatEffects: (() => void) | undefined
  const starts = createLatestGuard()
  /** Stays false if the user must change the password first. */
  let hasStarted = false
  onReconnect(() => {
    if (hasStarted) resync()
  })

  /** Loads the user. Returns false if nothing else may be loaded: signed out, or the password must be changed. */
  async function loadUser(isCurrent: () => boolean): Promise<boolean> {
    const hadUser = Boolean(user.value)
    try {
      const current = await UserApi.currentUser()
      if (!isCurrent()) return false
      if (!hadUser) {
        userStore.storeUser(current.id, { name: current.name, avatar: current.avatar })
        await useChatStore().reloadChats()
        if (!isCurrent()) return false
      }
      syncPendingPasswordChangeFromServer(current.needChangePassword)
      // Before `setUser`, which shows the page.
      if (current.needChangePassword) await router.push('/index/system/pwd')
      if (!isCurrent()) return false
      userStore.setUser(current)
      if (!hadUser) void connect(isCurrent)
      return !current.needChangePassword
    } catch (error) {
      console.error('Loading the current user failed:', error)
      if (!isCurrent()) return false
      const refusal = isTiqApiError(error) && getErrorMessage(error)
      // Not rejected, only slow or unreachable: stay signed in if the WebSocket connects.
      if (hadUser && !refusal && (await waitForConnection())) return isCurrent()
      if (isCurrent()) await AuthApi.logout(refusal || t('login.messages.autoLoginFailed'))
    }
    return false
  }

  /** Resolves to false on timeout. */
  async function waitForConnection(): Promise<boolean> {
    const wsStore = useWsStore()
    return until(() => wsStore.connected).toBe(true, { timeout: CONNECTION_TIMEOUT_MS })
  }

  /** Loads the muted chats first: missed messages arrive with the connection and must not sound for those. */
  async function connect(isCurrent: () => boolean): Promise<void> {
    // The user may already be writing.
    useWsStore().startSession()
    const timeout = promiseTimeout(MUTED_CHATS_TIMEOUT_MS)
    await Promise.race([useImmunityStore().loadData(), timeout])
    if (isCurrent()) useWsStore().init()
  }

  async function start(): Promise<void> {
    await AuthApi.ensureToken()
    if (!AuthApi.getToken()) {
      await router.replace('/')
      return
    }
    const session = signInSignal()
    const isMounted = starts.start()
    const isCurrent = (): boolean => isMounted() && !session.aborted
    // Without a stored user, connect once it is loaded: earlier messages would be lost.
    if (user.value) void connect(isCurrent)
    if (!(await loadUser(isCurrent))) return

    // The chat page loads its list itself. Other pages need it for the badge.
    const isAtChats = router.currentRoute.value.path === CHAT_ROUTE
    if (!isAtChats && !useChatStore().chats.length) void useChatStore().reloadChats()
    useFriendStore()
      .loadData()
      .catch((error: unknown) => console.error('Friends not loaded:', error))
    // The other stores log their errors themselves. All keep their data when a load fails.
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
    // Close dialogs of the user who was signed out.
    ElMessageBox.close()
    ChatEffectService.clearUnreadEffects()
    disposeChatEffects?.()
  })

  return { user, fullscreenLoading, tiqLogout }
}
