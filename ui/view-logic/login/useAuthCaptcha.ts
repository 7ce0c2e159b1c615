import { onScopeDispose, ref } from 'vue'
import { AuthApi } from '@/api/AuthApi'
import { getCodeImg } from '@/api/LoginApi'
import { reportFailure } from './reportFailure'

/** The captcha of a page; the page keeps the picture's id beside the typed code. */
export function useAuthCaptcha(onUuidChange: (uuid: string) => void) {
  const captchaOnOff = ref(true)
  const codeUrl = ref('')
  let hasLeft = false
  onScopeDispose(() => {
    hasLeft = true
  })

  async function getCode(): Promise<void> {
    // A silent server is heard of long after the user has chosen another.
    const server = AuthApi.getIp()
    const matters = (): boolean => !hasLeft && server === AuthApi.getIp()
    try {
      const { img, uuid } = await getCodeImg()
      if (!matters()) return
      codeUrl.value = `data:image/gif;base64,${img}`
      onUuidChange(uuid)
    } catch (error) {
      if (matters()) reportFailure(error)
    }
  }

  return { captchaOnOff, codeUrl, getCode }
}
