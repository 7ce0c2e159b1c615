import type { Way } from './delivery'

/** What can go wrong with the answer to a call. */
export interface AnswerFault {
  /** Answers so many milliseconds late; the call itself is carried out at once. */
  delay?: number
  /** Takes the body of the call in over so many milliseconds. */
  slow?: number
  /** Refuses the call instead of carrying it out. */
  refuse?: { code?: number; errorCode?: string; msg?: string; [detail: string]: unknown }
  /** Answers with a bare HTTP status instead of carrying it out. */
  status?: number
  /** Answers with these data instead of carrying it out, such as `false`. */
  data?: unknown
  /** Carries the call out and cuts the connection before the answer. */
  lose?: boolean
  /** Holds the answer back until the next answer to the same call has left. */
  swap?: boolean
  /** Sends the caller on to another address. */
  redirect?: string
  /** The answer's body has no length, stops halfway and stays silent, is cut there, comes by single bytes or packed. */
  body?: Way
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

export const createFaults = () => ({
  /** By call: "GET /tiq/server/friends". */
  answers: new Faults<AnswerFault>(),
  /** By login name. */
  echoes: new Faults<EchoFault>(),
  /** Error codes for frames, by login name and code: "emma message". */
  frames: new Faults<string>(),
})
