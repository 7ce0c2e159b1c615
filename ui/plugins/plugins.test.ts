import { expect, test, vi } from 'vitest'
import { MessageUnKnown, registerPlugins, TiqPlugin } from '.'

test('the first plug-in to claim a message type or a frame code keeps it; what nobody claims is reported', () => {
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
