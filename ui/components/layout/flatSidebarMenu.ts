import type { RouteLocationRaw } from 'vue-router'

export interface FlatSidebarMenuItem {
  key: string
  label: string
  ariaLabel?: string
  /** Icon class. */
  icon?: string
  /** Makes the row a link; without it the row is a button. */
  to?: RouteLocationRaw
  active?: boolean
  disabled?: boolean
  badge?: number | string
}

export interface FlatSidebarMenuGroup {
  key: string
  label?: string
  showDividerBefore?: boolean
  showSpacerBefore?: boolean
  items: FlatSidebarMenuItem[]
}

/** Returns false for 0 and for an empty text. */
export function shouldShowBadge(badge: number | string | null | undefined): boolean {
  return typeof badge === 'number' ? badge > 0 : Boolean(badge)
}
