import { onScopeDispose, ref } from 'vue'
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
    try {
      const { img, uuid } = await getCodeImg()
      codeUrl.value = `data:image/gif;base64,${img}`
      onUuidChange(uuid)
    } catch (error) {
      if (!hasLeft) reportFailure(error)
    }
  }

  return { captchaOnOff, codeUrl, getCode }
}
