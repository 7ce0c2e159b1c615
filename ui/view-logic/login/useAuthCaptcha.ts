import { ref } from 'vue'
import { AuthApi } from '@/api/AuthApi'
import { getCodeImg } from '@/api/LoginApi'
import { createLatestGuard } from '@/utils/async'
import { reportFailure } from './reportFailure'

/** Loads the captcha. The page stores the picture's id, which is sent with the code. */
export function useAuthCaptcha(onUuidChange: (uuid: string) => void) {
  const captchaOnOff = ref(true)
  const codeUrl = ref('')
  const guard = createLatestGuard()

  async function getCode(): Promise<void> {
    // The user may switch to another server before this one responds.
    const server = AuthApi.getIp()
    const isLatest = guard.start()
    const isCurrent = (): boolean => server === AuthApi.getIp() && isLatest()
    try {
      const { img, uuid } = await getCodeImg()
      if (!isCurrent()) return
      codeUrl.value = `data:image/gif;base64,${img}`
      onUuidChange(uuid)
    } catch (error) {
      if (isCurrent()) reportFailure(error)
    }
  }

  return { captchaOnOff, codeUrl, getCode }
}
