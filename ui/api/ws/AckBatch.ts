import type { Ack, AckItem } from '@/types'

const ACK_BATCH_SIZE = 10
const ACK_INTERVAL = 2000

/** Sends acknowledgements in batches: after ten, or two seconds after the first. */
export class AckBatch {
  private readonly pendingAckSet = new Set<AckItem>()
  private ackTimer?: ReturnType<typeof setTimeout>

  constructor(private readonly send: (ack: Ack) => void) {}

  add(item: AckItem): void {
    this.pendingAckSet.add(item)
    if (this.pendingAckSet.size >= ACK_BATCH_SIZE) this.flush()
    else this.ackTimer ??= setTimeout(() => this.flush(), ACK_INTERVAL)
  }

  clear(): void {
    clearTimeout(this.ackTimer)
    this.ackTimer = undefined
    this.pendingAckSet.clear()
  }

  private flush(): void {
    const items = [...this.pendingAckSet]
    this.clear()
    if (items.length > 0) this.send({ items })
  }
}
