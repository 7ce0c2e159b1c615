import { randomInt, randomUUID } from 'node:crypto'
import { Refusal } from '../texts'

// Without characters that look alike.
const characters = 'ACDEFHJKLMNPRTUVWXY34679'

export class Captchas {
  private codes = new Map<string, string>()
  private latest = ''

  create() {
    const uuid = randomUUID()
    const code = Array.from({ length: 4 }, () => characters[randomInt(characters.length)]).join('')
    this.codes.set(uuid, code)
    this.latest = uuid
    return { uuid, code }
  }

  /** Returns the code of a captcha, by default of the latest. */
  read = (uuid = this.latest) => this.codes.get(uuid)

  /** A captcha is valid for one attempt. */
  check(uuid: string, typed: string) {
    const code = this.codes.get(uuid)
    this.codes.delete(uuid)
    if (!code || code !== typed?.trim().toUpperCase()) throw new Refusal('WRONG_CAPTCHA')
  }
}
