import { expect, test, vi } from 'vitest'
import { Conversation, isInConversation } from './Conversation'

const pause = (): Promise<void> => new Promise((resolve) => setTimeout(resolve, Math.random() * 4))

/** Devices that open and close slowly. `sending` holds the conversations that have one. */
function start(name: string, sending: Set<string>): Conversation {
  const open = async (): Promise<void> => {
    await pause()
    sending.add(name)
    expect([...sending]).toEqual([name])
    await pause()
  }
  const conversation = new Conversation(
    async () => {
      const wasOn = sending.has(name)
      await pause()
      sending.delete(name)
      return wasOn ? [open] : []
    },
    () => {},
  )
  conversation.take()
  void conversation.use(open)
  return conversation
}

test('only the conversation that was opened last sends, however slowly devices open and close', async () => {
  const sending = new Set<string>()
  const call = start('call', sending)
  const meeting = start('meeting', sending)
  for (let round = 0; round < 40; round++) {
    const chosen = round % 3 ? call : meeting
    chosen.take()
    if (round % 4 === 0) await pause()
    expect([call.isOnHold, meeting.isOnHold]).toEqual([chosen !== call, chosen !== meeting])
  }
  await expect.poll(() => [...sending]).toEqual(['meeting'])

  start('short call', sending).end()
  expect([call.isOnHold, meeting.isOnHold]).toEqual([true, true])
  await vi.waitUntil(() => !sending.size)

  // Another device never opens. Once the user has left the meeting, the call doesn't wait for it.
  meeting.take()
  void meeting.use(() => new Promise(() => {}))
  meeting.end()
  sending.clear()
  expect([call.isOnHold, isInConversation.value]).toEqual([true, true])
  call.take()
  await expect.poll(() => [...sending]).toEqual(['call'])
  call.end()
  expect(isInConversation.value).toBe(false)
})

test('a slow device keeps no other one of its conversation on, and none opens after it while on hold', async () => {
  const silence = vi.fn()
  const call = new Conversation(async () => [], silence)
  call.take()
  let open: (() => void) | undefined
  const microphone = call.use(() => new Promise<void>((resolve) => (open = resolve)))
  const openCamera = vi.fn(async () => {})
  const camera = call.use(openCamera)
  await vi.waitUntil(() => open)
  const meeting = new Conversation(async () => [], vi.fn())
  expect(silence).not.toHaveBeenCalled()
  meeting.take()
  expect(silence).toHaveBeenCalledOnce()

  open?.()
  await microphone
  await meeting.use(async () => {})
  expect(openCamera).not.toHaveBeenCalled()
  call.take()
  await camera
  expect(openCamera).toHaveBeenCalledOnce()
  for (const conversation of [call, meeting]) conversation.end()
})
