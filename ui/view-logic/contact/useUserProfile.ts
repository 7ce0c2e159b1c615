/*
 * Loads the data behind one person's page and exposes it as refs and computed flags. `loadProfile`
 * resets the shared refs, shows the friend list's entry for the moment and then runs the loaders
 * side by side. Two separate guards let a newer request for the user or the settings outdate an
 * older one without affecting the other. A watcher and a reconnect hook keep the result up to date
 * afterwards.
 */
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
import { createLatestGuard } from '@/utils/async'

/** A person's profile and what they allow others. Until the settings are loaded, nothing is allowed. */
export function useUserProfile(userId: () => string) {
  const profile = shallowRef<User>()
  const setting = shallowRef<Setting>()
  /** The reason why the profile didn't load. */
  const failure = ref('')
  const userGuard = createLatestGuard()
  const settingGuard = createLatestGuard()

  async function loadUser(id: string): Promise<void> {
    const isCurrent = userGuard.start()
    try {
      const user = await UserApi.getUser(id)
      if (!isCurrent()) return
      // A response without a user is no exception: it empties the profile and sets the not-found
      // text.
      profile.value = user ?? undefined
      failure.value = user ? '' : hookTranslate('errors.api.NOT_FOUND')
    } catch (error) {
      console.error('Profile not loaded:', error)
      // The profile keeps what it had, such as the friend list's entry, while `failure` is set. An
      // outdated request is logged but must not put its error on another person's page.
      if (isCurrent()) failure.value = resolveApiErrorMessage(error, hookTranslate, hasText)
    }
  }

  async function loadSetting(id: string): Promise<void> {
    const isCurrent = settingGuard.start()
    try {
      const answer = await SettingApi.get(id)
      if (isCurrent()) setting.value = answer
    } catch (error) {
      console.error('Settings of a person not loaded:', error)
    }
  }

  // The answer of the check isn't used here, and a failure is only logged, so it can't reject the
  // `Promise.all` in `loadProfile`.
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
      // While the page changes to another person, the loaded profile can still belong to the
      // previous one, so the ids must match before merging.
      if (profile.value?.id !== userId() || !cached) return
      // The defaults keep the loaded value where the cache has none: a cached entry with only a
      // new avatar leaves the name as it is.
      const { name = profile.value.name, avatar = profile.value.avatar } = cached
      // A new object is needed, because a `shallowRef` doesn't notice changes to the fields of its
      // value.
      profile.value = { ...profile.value, name, avatar }
    },
  )
  onReconnect(() => {
    void loadUser(userId())
    void loadSetting(userId())
  })

  // An undefined setting is not equal to `YES`, so each flag is false before loading and after a
  // failed first load.
  const allows = (what: 'canAddFriend' | 'addFriendValidate' | 'canSendMessage') =>
    computed(() => setting.value?.[what] === DictUtils.YES)

  return {
    profile,
    failure,
    canAddFriend: allows('canAddFriend'),
    addFriendValidate: allows('addFriendValidate'),
    canSendMessage: allows('canSendMessage'),
    /** Loads everything in parallel. A failed part stays empty and blocks nothing else. */
    async loadProfile(): Promise<void> {
      // Read once, so that all parts load the same person even if `userId()` changes meanwhile.
      const id = userId()
      // Both guards are cancelled before the refs are reset, so that a late answer for the
      // previous person can't fill them again. For the user's own profile no new settings request
      // would outdate the old one.
      userGuard.cancel()
      settingGuard.cancel()
      // Show what the friend list knows until the profile is loaded.
      profile.value = useFriendStore().getFriend(id)
      setting.value = undefined
      failure.value = ''
      const isMe = id === useUserStore().user?.id
      await Promise.all([loadUser(id), ...(isMe ? [] : [loadSetting(id), loadFriendship(id), refreshRequestLists()])])
    },
  }
}
