import { computed, watch } from 'vue'
import { useI18n } from 'vue-i18n'
import { type RouteRecordNameGeneric, useRoute } from 'vue-router'
import type { FlatSidebarMenuItem } from '@/components/layout/flatSidebarMenu'
import { useMailStore } from '../store/mailStore'

/** Icons by menu key, which is the last part of the route. */
export const baseMenus = {
  compose: 'icon-t-xieyoujian',
  inbox: 'icon-t-shoujianxiang',
  outbox: 'icon-t-fajianxiang',
  drafts: 'icon-t-caogaoxiang1',
  trash: 'icon-t-delete1',
  starred: 'icon-t-shoucang',
}

/** The page of a mail has no menu entry and highlights the inbox. */
function deriveKeyFromRoute(name: RouteRecordNameGeneric): string {
  const key = String(name).replace('tiqmail-', '')
  return key in baseMenus ? key : 'inbox'
}

export function useMailMenu() {
  const { t } = useI18n()
  const route = useRoute()
  const mailStore = useMailStore()
  const activeKey = computed(() => deriveKeyFromRoute(route.name))

  void mailStore.loadUnReadCount()
  watch(
    () => route.name === 'tiqmail-inbox',
    (isInbox) => isInbox && void mailStore.loadUnReadCount(),
  )

  const sidebarItems = computed<FlatSidebarMenuItem[]>(() =>
    Object.entries(baseMenus).map(([key, icon]) => ({
      key,
      icon,
      label: t(`plugins.tiqmail.index.menu.${key}`),
      to: `/index/tiqmail/${key}`,
      active: key === activeKey.value,
      badge: key === 'inbox' ? mailStore.unReadCount : undefined,
    })),
  )
  return { sidebarItems }
}
