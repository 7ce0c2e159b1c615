import { randomInt, randomUUID } from 'node:crypto'
import { Refusal } from '../texts'

// Without the characters that people confuse.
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

  /** The code of a captcha, by default of the one handed out last. */
  read = (uuid = this.latest) => this.codes.get(uuid)

  /** Each captcha is good for one try. */
  check(uuid: string, typed: string) {
    const code = this.codes.get(uuid)
    this.codes.delete(uuid)
    if (!code || code !== typed?.trim().toUpperCase()) throw new Refusal('WRONG_CAPTCHA')
  }
}
