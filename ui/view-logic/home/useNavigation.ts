import { storeToRefs } from 'pinia'
import { computed, nextTick, ref, watch } from 'vue'
import { useI18n } from 'vue-i18n'
import { useRoute, useRouter } from 'vue-router'
import { resolveShowDept } from '@/config/sysConfig'
import { useChatStore } from '@/store/chatStore'
import { useFriendStore } from '@/store/friendStore'
import { useGroupStore } from '@/store/groupStore'
import { useSysConfigStore } from '@/store/sysConfigStore'
import { useUserStore } from '@/store/userStore'
import { appendAvatarCacheBust, stripAvatarCacheBust } from '@/utils/avatar'

interface NavItem {
  title: string
  route: string
  icon: string
  /** A getter, so that a new message re-renders the badge and not the whole bar. */
  readonly badgeValue?: number
  onClick?(): void
  onDblClick?(): void
}

/** The entries of the navigation bar with their badges. */
export function useNavigation() {
  const route = useRoute()
  const router = useRouter()
  const { t } = useI18n()
  const chatStore = useChatStore()
  const friendStore = useFriendStore()
  const groupStore = useGroupStore()
  const { sysConfig } = storeToRefs(useSysConfigStore())
  const { user } = storeToRefs(useUserStore())

  // A new avatar may have the same URL: the version reloads the image.
  const avatarVersion = ref(Date.now())
  watch(
    () => user.value?.avatar,
    () => {
      avatarVersion.value = Date.now()
    },
  )

  async function openFirstUnread(): Promise<void> {
    await router.push('/index/chat')
    await nextTick()
    chatStore.scrollToFirstUnread()
  }

  const mainNavItems = computed<NavItem[]>(() => [
    {
      title: t('home.nav.chat'),
      route: '/index/chat',
      icon: 'icon-t-liaotian',
      get badgeValue() {
        return chatStore.totalUnread
      },
      onDblClick: openFirstUnread,
    },
    {
      title: t('home.nav.friend'),
      route: '/index/friend',
      icon: 'icon-t-wode',
      get badgeValue() {
        return friendStore.waitCheckCount
      },
      onClick: () => friendStore.loadData().catch((error: unknown) => console.error('Friends not loaded:', error)),
    },
    {
      title: t('home.nav.group'),
      route: '/index/group',
      icon: 'icon-t-qunzhong',
      get badgeValue() {
        return groupStore.waitCheckCount
      },
    },
    ...(resolveShowDept(sysConfig.value)
      ? [
          {
            title: t('home.nav.department'),
            route: '/index/dept',
            icon: 'icon-t-icon_xinyong_xianxing_jijin-284',
          },
        ]
      : []),
    { title: t('home.nav.collect'), route: '/index/collect', icon: 'icon-t-shoucang' },
  ])

  return {
    user,
    displayAvatar: computed(() => {
      const avatar = user.value?.avatar?.trim()
      return avatar ? appendAvatarCacheBust(stripAvatarCacheBust(avatar), avatarVersion.value) : ''
    }),
    mainNavItems,
    isInSettings: computed(() => route.path.startsWith('/index/system')),
  }
}
