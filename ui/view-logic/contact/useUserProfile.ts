import { computed, ref, shallowRef, watch } from 'vue'
import { SettingApi } from '@/api/SettingApi'
import { resolveApiErrorMessage } from '@/api/TiqApiError'
import { UserApi } from '@/api/UserApi'
import { DictUtils } from '@/enum'
import { hasText, hookTranslate } from '@/locales'
import { useFriendStore } from '@/store/friendStore'
import { refreshRequestLists } from '@/store/services/friendRequests'
import { useUserStore } from '@/store/userStore'
import { onReconnect } from '@/store/wsStore'
import type { Setting, User } from '@/types'

/** Somebody's profile, and what they allow others: nothing, until that is known. */
export function useUserProfile(userId: () => string) {
  const profile = shallowRef<User>()
  const setting = shallowRef<Setting>()
  /** Why there is no profile. */
  const failure = ref('')

  async function loadUser(id: string): Promise<void> {
    try {
      const user = await UserApi.getUser(id)
      if (userId() !== id) return
      profile.value = user ?? undefined
      failure.value = user ? '' : hookTranslate('errors.api.NOT_FOUND')
    } catch (error) {
      console.error('Profile not loaded:', error)
      if (userId() === id) failure.value = resolveApiErrorMessage(error, hookTranslate, hasText)
    }
  }

  async function loadSetting(id: string): Promise<void> {
    try {
      const answer = await SettingApi.get(id)
      if (userId() === id) setting.value = answer
    } catch (error) {
      console.error('What somebody allows others is not known:', error)
    }
  }

  async function loadFriendship(id: string): Promise<void> {
    try {
      await useFriendStore().checkIsFriend(id)
    } catch (error) {
      console.warn('The friend list decides who is a friend:', error)
    }
  }

  // Pushed profile updates change the cached name and picture.
  watch(
    () => useUserStore().userMap.get(userId()),
    (cached) => {
      if (profile.value?.id !== userId() || !cached) return
      const { name = profile.value.name, avatar = profile.value.avatar } = cached
      profile.value = { ...profile.value, name, avatar }
    },
  )
  onReconnect(() => {
    void loadUser(userId())
    void loadSetting(userId())
  })

  const allows = (what: 'canAddFriend' | 'addFriendValidate' | 'canSendMessage') =>
    computed(() => setting.value?.[what] === DictUtils.YES)

  return {
    profile,
    failure,
    canAddFriend: allows('canAddFriend'),
    addFriendValidate: allows('addFriendValidate'),
    canSendMessage: allows('canSendMessage'),
    /** Asks for everything at once; what fails leaves its gap and holds up nothing else. */
    async loadProfile(): Promise<void> {
      const id = userId()
      // The friend list has most of it already.
      profile.value = useFriendStore().getFriend(id)
      setting.value = undefined
      failure.value = ''
      const isMe = id === useUserStore().user?.id
      await Promise.all([loadUser(id), ...(isMe ? [] : [loadSetting(id), loadFriendship(id), refreshRequestLists()])])
    },
  }
}
