import type { RouteLocation, RouteRecordNameGeneric } from 'vue-router'

/** What stood beside the list of each section when the user left it. */
const left = new Map<RouteRecordNameGeneric, string>()

/** Pages that a section comes back to have the mark `isRestorable`. */
export function rememberDetailRoute(to: RouteLocation, from: RouteLocation): void {
  const [frame, section] = from.matched
  // Out of the main frame goes whoever signs out; the next user starts afresh.
  if (to.matched[0] !== frame) left.clear()
  else if (section && to.matched[1] !== section) left.set(section.name, from.meta.isRestorable ? from.fullPath : '')
}

/** Whoever enters a section by its own path finds it as it was; a link to one of its pages arrives there. */
export const restoreDetailRoute = ({ name }: RouteLocation): string | true => left.get(name ?? undefined) || true
