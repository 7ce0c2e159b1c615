export interface WaitingFrame {
  text: string
  /** A frame takes the place of the one that waits under the same key. */
  key?: string
  /** Asked at the moment of leaving: time may have overtaken what waits. */
  isWanted?: () => boolean
  /** Nobody's words: it gives way first. */
  isMinor?: boolean
}

const MAX_PENDING_MESSAGES = 50

/** Frames that cannot leave yet, oldest first. A full queue gives up its oldest. */
export class OutgoingQueue {
  private frames: WaitingFrame[] = []

  add(frame: WaitingFrame): void {
    if (frame.key !== undefined) this.frames = this.frames.filter((waiting) => waiting.key !== frame.key)
    this.frames.push(frame)
    if (this.frames.length <= MAX_PENDING_MESSAGES) return
    const minor = this.frames.findIndex(({ isMinor }) => isMinor)
    this.frames.splice(Math.max(minor, 0), 1)
  }

  /** Empties the queue and gives the texts that still should leave. */
  take(): string[] {
    const frames = this.frames
    this.frames = []
    return frames.filter((frame) => frame.isWanted?.() ?? true).map((frame) => frame.text)
  }

  clear(): void {
    this.frames = []
  }
}
