import { afterEach, expect, test, vi } from 'vitest'
import { endPluginSessions, MessageUnKnown, registerPlugins, TiqPlugin } from '.'

afterEach(() => vi.useRealTimers())

test('the first plug-in with a message type or frame code wins; unknown ones are logged', () => {
  const heard: string[] = []
  const view = { render: () => null }
  const plugin = (name: string, ...claims: string[]) => ({
    messageViewPlugins: () => claims.map((messageType) => ({ messageType, renderMessage: () => ({ ...view, name }) })),
    messageListenerPlugins: () => claims.map((code) => ({ code, listener: () => heard.push(`${name} ${code}`) })),
  })
  registerPlugins([plugin('first', 'a'), plugin('second', 'a', 'b')])
  const report = vi.spyOn(console, 'error').mockReturnValue()

  for (const code of ['a', 'b', 'c']) TiqPlugin.messageListener({ code, message: null })
  expect(heard).toEqual(['first a', 'second b'])
  expect(TiqPlugin.renderMessage('a')).toHaveProperty('name', 'first')
  expect(TiqPlugin.renderMessage('c')).toBe(MessageUnKnown)
  expect(report.mock.calls).toEqual([
    ['未找到消息处理器', 'c'],
    ['未找到消息插件', 'c'],
  ])
})

test('a plug-in with misspelt exports is reported with their names', () => {
  const log = vi.spyOn(console, 'error').mockReturnValue()
  const plugin: object = { homeViewPlugin: () => [] }
  registerPlugins([plugin])
  expect(String(log.mock.lastCall?.[1])).toContain('homeViewPlugin]')
})

test('an error in one plug-in affects no other', async () => {
  vi.useFakeTimers()
  const fail = (): never => {
    throw new Error('broken')
  }
  const later = async () => fail()
  const ended = vi.fn()
  const entry = (isVisible: () => boolean) => ({ name: '', component: { render: () => null }, isVisible })
  registerPlugins([
    { homeViewPlugins: () => [entry(() => true)], globalComponentPlugins: fail, endSession: ended },
    { homeViewPlugins: () => [entry(fail)], chatViewPlugins: () => [{ ...entry(fail), handle: fail }], init: later },
    { messageListenerPlugins: () => [{ code: 'later', listener: later }], endSession: fail },
    { endSession: () => new Promise(() => {}) },
    { homeViewPlugins: () => [entry(() => true)], endSession: ended },
  ])
  TiqPlugin.messageListener({ code: 'later', message: null })
  expect(TiqPlugin.homeViewPlugins()).toHaveLength(1)
  expect(TiqPlugin.chatViewPlugins({ id: '1', type: 'friend', name: '', avatar: '' })).toEqual([])

  const end = endPluginSessions()
  expect(ended).toHaveBeenCalledOnce()
  await vi.advanceTimersByTimeAsync(1000)
  await end
})
