import { AuthApi } from '@/api/AuthApi'
import { path } from '@/utils/path'
import { useInjectWindowControl } from '@/view-logic/platform/windowControl'
import type { Oauth2 } from '../types'

/** Opens a web application in a window of its own. It begins on the page that asks whether the user is let through. */
export function useAppClick() {
  const windowControl = useInjectWindowControl()
  return {
    handleAppClick({ clientId, scope, callbackUrl }: Oauth2, { detail }: MouseEvent): void {
      // Whoever clicks twice wants one window.
      if (detail > 1) return
      const address = path`/checkLogin?response_type=code&client_id=${clientId}&scope=${scope}&redirect_uri=${callbackUrl}`
      windowControl.openAppWindow(address, windowControl.isWeb ? undefined : { accessToken: AuthApi.getToken() })
    },
  }
}
