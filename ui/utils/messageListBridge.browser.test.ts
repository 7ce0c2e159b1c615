import { afterEach, expect, it, vi } from 'vitest'
import { ChatUtils } from './ChatUtils'
import {
  registerChatMessageScrollBridge,
  scrollChatMessageIntoView,
  scrollChatMessageListToBottom,
} from './messageListBridge'

function showList(id = 'message-box'): HTMLElement {
  document.body.innerHTML = `<div id="${id}" style="position: relative; height: 100px; overflow: auto">
    <div id="m-1" style="height: 200px; margin-top: 30px"></div><div id="m-2" style="height: 300px"></div></div>`
  return document.getElementById(id) as HTMLElement
}

afterEach(() => {
  registerChatMessageScrollBridge()
  document.body.innerHTML = ''
})

it('scrolls the rows of a plain list', async () => {
  const box = showList()
  await scrollChatMessageListToBottom()
  expect(box.scrollTop).toBe(430)
  await scrollChatMessageIntoView('1')
  expect(box.scrollTop).toBe(0)
  await ChatUtils.scrollTo('message-box', 'm-2')
  expect(box.scrollTop).toBe(180)
})

it("scrolls a windowed list to rows that aren't rendered", async () => {
  const list = { isVirtualEnabled: () => true, scrollToBottom: vi.fn(), scrollToMessage: vi.fn() }
  registerChatMessageScrollBridge(list)
  await scrollChatMessageListToBottom()
  await scrollChatMessageIntoView('m-9')
  expect(list.scrollToBottom).toHaveBeenCalledOnce()
  expect(list.scrollToMessage).toHaveBeenCalledWith('9')
})

it('stays at the bottom while images load, unless the user scrolls up', async () => {
  const picture = `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" width="10" height="500"/>')}`
  for (const leaves of [false, true]) {
    const box = showList('history')
    const image = document.createElement('img')
    box.append(image)
    image.src = picture
    ChatUtils.imageLoad('history')
    await vi.waitFor(() => expect(box.scrollTop).toBeGreaterThan(0))
    if (leaves) box.scrollTop = 10
    await image.decode()
    await new Promise((resolve) => setTimeout(resolve, 100))
    expect(box.scrollTop > 800).toBe(!leaves)
  }
})
