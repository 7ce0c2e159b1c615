/** Without Content-Length, stopped or cut off halfway, byte by byte, or compressed. */
export type BodyFault = 'unmeasured' | 'silent' | 'cut' | 'dripping' | 'packed'

/** A fault in the response to a call. */
export interface AnswerFault {
  /** Carries the call out at once and responds after this many milliseconds. */
  delay?: number
  /** Reads the body of the call over this many milliseconds. */
  slow?: number
  /** Waits for `release`: with half of the body read, or after the call was carried out. */
  hold?: 'call' | 'answer'
  /** Refuses the call instead of carrying it out. */
  refuse?: { code?: number; errorCode?: string; msg?: string; [detail: string]: unknown }
  /** Responds with only this HTTP status instead of carrying it out. */
  status?: number
  /** Responds with this data instead of carrying it out, for example `false`. */
  data?: unknown
  /** Carries the call out and closes the connection without a response. */
  lose?: boolean
  /** Responds after the next response to the same call. */
  swap?: boolean
  /** Redirects to another address. */
  redirect?: string
  /** A fault in the body of the response. */
  body?: BodyFault
}

/** A fault in the echo of a sent message. */
export interface EchoFault {
  delay?: number
  lose?: boolean
  twice?: boolean
}

/** Faults that have not occurred yet, by name. "*" in a name matches any text. */
class Faults<Fault> {
  private waiting: { name: RegExp; fault: Fault; times: number }[] = []

  add(name: string, fault: Fault, times = 1) {
    const pattern = name
      .split('*')
      .map((part) => part.replace(/[.+?^${}()|[\]\\]/g, '\\$&'))
      .join('.*')
    this.waiting.push({ name: new RegExp(`^${pattern}$`), fault, times })
  }

  take(name: string) {
    const found = this.waiting.find((candidate) => candidate.name.test(name))
    if (!found) return
    found.times--
    if (found.times <= 0) this.waiting = this.waiting.filter((other) => other !== found)
    return found.fault
  }

  clear() {
    this.waiting = []
  }
}

/** Lets calls wait until a test releases them by the name given to `answer`. */
class Holds {
  private held = new Map<string, { released: Promise<void>; release: () => void }>()

  /** Resolves when this name is released, also for calls that arrive later. */
  untilReleased(name: string): Promise<void> {
    const known = this.held.get(name)
    if (known) return known.released
    let release = () => {}
    const released = new Promise<void>((resolve) => {
      release = resolve
    })
    this.held.set(name, { released, release })
    return released
  }

  release(name: string) {
    this.held.get(name)?.release()
    this.held.delete(name)
  }

  clear() {
    for (const name of [...this.held.keys()]) this.release(name)
  }
}

export const createFaults = () => ({
  holds: new Holds(),
  /** By call: "GET /tiq/server/friends". */
  answers: new Faults<AnswerFault & { released?: Promise<void> }>(),
  /** By login name. */
  echoes: new Faults<EchoFault>(),
  /** Error codes for frames, by login name and code: "emma message". */
  frames: new Faults<string>(),
})
