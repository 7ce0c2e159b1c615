import type { AckItem } from '@/types'

const ACK_BATCH_SIZE = 10
const ACK_INTERVAL = 2000

/** Sends acknowledgements in batches: after ten, or two seconds after the first. */
export class AckBatch {
  private items: AckItem[] = []
  private timer?: ReturnType<typeof setTimeout>

  constructor(private readonly send: (items: AckItem[]) => void) {}

  add(item: AckItem): void {
    this.items.push(item)
    if (this.items.length >= ACK_BATCH_SIZE) this.flush()
    else this.timer ??= setTimeout(() => this.flush(), ACK_INTERVAL)
  }

  clear(): void {
    clearTimeout(this.timer)
    this.timer = undefined
    this.items = []
  }

  private flush(): void {
    const items = this.items
    this.clear()
    if (items.length > 0) this.send(items)
  }
}
