import { until } from '@vueuse/core'
import { computed, ref, shallowRef, type WritableComputedRef } from 'vue'
import { createSerialQueue } from '@/utils/async'

/** The user's calls, from the first ring on, and meetings. A reactive `Set` would keep those that have ended in memory. */
const open = shallowRef<readonly Conversation[]>([])
/** The one that the user opened last. Only this one has the microphone, the camera and the shared screen. */
const active = shallowRef<Conversation>()
/**
 * All changes of devices. A conversation adds its changes only while it is active, and first switches off the devices of the
 * one before. So two never send at once, however slowly devices open.
 */
const runInOrder = createSerialQueue()

/** Switches off all that the user sends, and returns for each device that was on a function that switches it on again. */
export type Pause = () => Promise<(() => Promise<unknown>)[]>

export const isInConversation = computed(() => open.value.length > 0)

/** A call, which may still ring, or a joined meeting. `take` gives it the microphone and the camera. */
export class Conversation {
  private markEnded = (): void => {}
  private readonly ended = new Promise<void>((resolve) => {
    this.markEnded = resolve
  })

  /** `silence` closes all open devices at once: `pause` waits for those that are still opening. */
  constructor(
    private readonly pause: Pause,
    private readonly silence: () => void,
  ) {
    open.value = [...open.value, this]
  }

  get isOnHold(): boolean {
    return open.value.includes(this) && active.value !== this
  }

  /** Makes this the active conversation and puts the previous one on hold. */
  take(): void {
    const previous = active.value
    if (previous === this || !open.value.includes(this)) return
    active.value = this
    previous?.silence()
    void runInOrder(async () => previous?.hold())
  }

  /** Runs `work`, which may switch one device on. It waits while the conversation is on hold. */
  async use(work: () => Promise<unknown>): Promise<void> {
    for (let hasRun = false; !hasRun; ) {
      while (this.isOnHold) await until(() => this.isOnHold).toBe(false)
      await runInOrder(async () => {
        // The user may have opened another one since.
        hasRun = !this.isOnHold
        if (hasRun) await this.untilEnded(work)
      })
    }
  }

  /** Call it when the user leaves. */
  end(): void {
    open.value = open.value.filter((other) => other !== this)
    if (active.value === this) active.value = undefined
    this.markEnded()
  }

  private async hold(): Promise<void> {
    if (open.value.includes(this)) for (const reopen of await this.pause()) void this.use(reopen)
  }

  /** A device that opens slowly delays the next conversation only until the user has left this one. */
  private async untilEnded(work: () => Promise<unknown>): Promise<void> {
    if (open.value.includes(this)) await Promise.race([work(), this.ended])
  }
}

/** Whether the drawer of a conversation is expanded. On hold it is always folded: to unfold it ends the hold. */
export function createDrawerState(
  findConversation: () => Conversation | undefined,
  isExpandedAtFirst: boolean,
): WritableComputedRef<boolean> {
  const isExpanded = ref(isExpandedAtFirst)
  return computed({
    get: () => isExpanded.value && !findConversation()?.isOnHold,
    set(expands) {
      isExpanded.value = expands
      if (expands) findConversation()?.take()
    },
  })
}
