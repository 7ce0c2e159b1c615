export interface WaitingFrame {
  text: string
  /** A frame takes the place of the one that waits under the same key. */
  key?: string
  /**
   * Whether somebody still waits for the answer: time may have overtaken what waits. Such a frame may leave twice. It is
   * told how long ago the frame was written, if it was.
   */
  isWanted?: (writtenAgo?: number) => boolean
  /** Nobody's words: it gives way first. */
  isMinor?: boolean
}

interface WrittenFrame extends WaitingFrame {
  writtenAt: number
}

const MAX_PENDING_MESSAGES = 50

/** Frames that cannot leave yet, oldest first. A full queue gives up its oldest. */
export class OutgoingQueue {
  private frames: WaitingFrame[] = []
  /** Written, but not yet answered. */
  private written: WrittenFrame[] = []

  add(frame: WaitingFrame): void {
    if (frame.key !== undefined) this.frames = this.frames.filter((waiting) => waiting.key !== frame.key)
    this.frames.push(frame)
    if (this.frames.length <= MAX_PENDING_MESSAGES) return
    const minor = this.frames.findIndex(({ isMinor }) => isMinor)
    this.frames.splice(Math.max(minor, 0), 1)
  }

  /** Takes note of a frame that has been written. */
  noteWritten(frame: WaitingFrame): void {
    if (!frame.isWanted) return
    const others = this.written.filter((other) => other.key !== frame.key && isStillWanted(other))
    this.written = [...others, { ...frame, writtenAt: Date.now() }]
  }

  /** The link has broken, and what was not answered may be lost with it. */
  takeBack(): void {
    const lost = this.written.filter(isStillWanted).map(({ writtenAt: _, ...frame }) => frame)
    this.frames = [...lost, ...this.frames]
    this.written = []
  }

  /** Empties the queue and gives what should still leave. */
  take(): WaitingFrame[] {
    const { frames } = this
    this.frames = []
    return frames.filter(isStillWanted)
  }

  clear(): void {
    this.frames = []
    this.written = []
  }
}

const isStillWanted = ({ isWanted, writtenAt }: WaitingFrame & Partial<WrittenFrame>): boolean =>
  isWanted?.(writtenAt && Date.now() - writtenAt) ?? true
