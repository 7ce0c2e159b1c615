interface Entry {
  at: number
  /** "GET /tiq/server/friends" for a call, "emma read" for a frame. */
  name: string
  body: unknown
}

const longest = 5000

/** The latest calls and frames of the clients. */
export class Journal {
  private entries: Entry[] = []

  note(name: string, body: unknown) {
    this.entries.push({ at: Date.now(), name, body })
    if (this.entries.length > 2 * longest) this.entries = this.entries.slice(-longest)
  }

  read = (part = '') => this.entries.filter(({ name }) => name.includes(part))
}
