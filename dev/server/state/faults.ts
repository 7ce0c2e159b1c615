/** How the body of a response arrives, if not as it should. */
export type BodyFault = 'unmeasured' | 'silent' | 'cut' | 'dripping' | 'packed'

/** What can go wrong with the answer to a call. */
export interface AnswerFault {
  /** Answers so many milliseconds late; the call itself is carried out at once. */
  delay?: number
  /** Takes the body of the call in over so many milliseconds. */
  slow?: number
  /** Until released, takes in half of the call's body and does nothing, or carries the call out and keeps the answer. */
  hold?: 'call' | 'answer'
  /** Refuses the call instead of carrying it out. */
  refuse?: { code?: number; errorCode?: string; msg?: string; [detail: string]: unknown }
  /** Answers with a bare HTTP status instead of carrying it out. */
  status?: number
  /** Answers with these data instead of carrying it out, such as `false`. */
  data?: unknown
  /** Carries the call out and closes the connection without an answer. */
  lose?: boolean
  /** Holds the answer back until the next answer to the same call has left. */
  swap?: boolean
  /** Sends the caller on to another address. */
  redirect?: string
  /** The answer's body has no length, stops halfway and stays silent, is cut there, comes by single bytes or packed. */
  body?: BodyFault
}

/** What can go wrong with the echo of a sent message. */
export interface EchoFault {
  delay?: number
  lose?: boolean
  twice?: boolean
}

/** Faults that wait for their moment, by name; a "*" in a name stands for anything. */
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

/** Calls wait here until the test releases them, by the name that they were held by. */
class Holds {
  private held = new Map<string, { released: Promise<void>; release: () => void }>()

  /** Resolves on the next release of this name, also for a call that arrives after it. */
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
