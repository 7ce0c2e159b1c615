/*
 * Creates a captcha and returns its uuid with a base64 picture; the code itself isn't a field.
 */
import { captchaPicture } from '../media/captcha'
import type { Practice } from '../practice'
import { openTo } from '../router'

export const captcha = ({ captchas }: Practice) => [
  openTo('GET /captchaImage', () => {
    const { uuid, code } = captchas.create()
    return { uuid, img: captchaPicture(code).toString('base64') }
  }),
]
