import type { RouteLocation, RouteRecordNameGeneric } from 'vue-router'

/** The last open detail page of each section, by the section's route name. */
const lastPaths = new Map<RouteRecordNameGeneric, string>()

/** Call it after each navigation. Only remembers pages with the route mark `isRestorable`. */
export function rememberDetailRoute(to: RouteLocation, from: RouteLocation): void {
  const [frame, section] = from.matched
  // Leaving the main frame means signing out: forget everything.
  if (to.matched[0] !== frame) lastPaths.clear()
  else if (section && to.matched[1] !== section)
    lastPaths.set(section.name, from.meta.isRestorable ? from.fullPath : '')
}

/** For a section's own route: redirects to its last detail page, if there is one. */
export const restoreDetailRoute = ({ name }: RouteLocation): string | true => lastPaths.get(name ?? undefined) || true
