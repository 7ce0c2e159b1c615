import { AuthApi } from '@/api/AuthApi'
import { path } from '@/utils/path'
import { useInjectWindowControl } from '@/view-logic/platform/windowControl'
import type { Oauth2 } from '../types'

/** Opens a web application in a new window, which starts at the consent page. */
export function useAppClick() {
  const windowControl = useInjectWindowControl()
  return {
    handleAppClick({ clientId, scope, callbackUrl }: Oauth2, { detail }: MouseEvent): void {
      // A double click opens one window.
      if (detail > 1) return
      const address = path`/checkLogin?response_type=code&client_id=${clientId}&scope=${scope}&redirect_uri=${callbackUrl}`
      windowControl.openAppWindow(address, windowControl.isWeb ? undefined : { accessToken: AuthApi.getToken() })
    },
  }
}
