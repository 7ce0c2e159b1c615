import type { Component } from 'vue'
import type { Chat, SendInfo } from '@/types'
import type {
  IChatViewPlugin,
  IGlobalComponentPlugin,
  IHomeViewPlugin,
  IMessageListenerPlugin,
  IMessageViewPlugin,
  PluginModule,
} from './kinds'
import { MessageUnKnown } from './MessageUnKnown'

export type * from './kinds'
export { MessageUnKnown }

const home: IHomeViewPlugin[] = []
const chatTools: IChatViewPlugin[] = []
const messageViews: IMessageViewPlugin[] = []
const listeners = new Map<string, IMessageListenerPlugin>()
const globals: IGlobalComponentPlugin[] = []
const endings: (() => unknown)[] = []

/** What a plug-in fails at, at once or later, costs only itself. */
const attempt = async (work: () => unknown): Promise<void> => {
  try {
    await work()
  } catch (error) {
    console.error('A plug-in failed:', error)
  }
}

/** Asks a plug-in for something; `otherwise` is the answer of one that fails. */
export function ask<Answer>(question: () => Answer, otherwise: Answer): Answer {
  try {
    return question()
  } catch (error) {
    console.error('A plug-in failed:', error)
    return otherwise
  }
}

/** Collects what the plug-ins bring; of two listeners of one code the first stays. */
export function registerPlugins(modules: readonly PluginModule[]): void {
  for (const plugin of modules) void attempt(() => register(plugin))
}

function register(plugin: PluginModule): unknown {
  // All is asked for before anything is taken: half a plug-in would be of no use.
  const entries = plugin.homeViewPlugins?.() ?? []
  const tools = plugin.chatViewPlugins?.() ?? []
  const views = plugin.messageViewPlugins?.() ?? []
  const heard = plugin.messageListenerPlugins?.() ?? []
  const roots = plugin.globalComponentPlugins?.() ?? []
  home.push(...entries)
  chatTools.push(...tools)
  messageViews.push(...views)
  for (const listener of heard) if (!listeners.has(listener.code)) listeners.set(listener.code, listener)
  globals.push(...roots)
  if (plugin.endSession) endings.push(() => plugin.endSession?.())
  return plugin.init?.()
}

const ENDING_PATIENCE_MS = 1000

/** Lets all plug-ins at once end what the account has under way. One that fails or hangs holds up nobody. */
export const endPluginSessions = (): Promise<unknown> =>
  Promise.race([Promise.all(endings.map(attempt)), new Promise((resolve) => setTimeout(resolve, ENDING_PATIENCE_MS))])

/** What the plug-ins add to the client; every list is the caller's own. */
export const TiqPlugin = {
  homeViewPlugins: (): IHomeViewPlugin[] => home.filter((entry) => ask(() => entry.isVisible(), false)),
  chatViewPlugins: (chat: Chat): IChatViewPlugin[] =>
    chatTools.filter((entry) => ask(() => entry.isVisible(chat), false)),
  messageViewPlugins: (): IMessageViewPlugin[] => [...messageViews],
  messageListenerPlugins: (): IMessageListenerPlugin[] => [...listeners.values()],
  globalComponentPlugins: (): IGlobalComponentPlugin[] =>
    globals.filter((view) => ask(() => view.isVisible?.() ?? true, false)),

  renderMessage(messageType: string): Component {
    const renderer = messageViews.find((view) => view.messageType === messageType)
    if (renderer) return ask(() => renderer.renderMessage(), MessageUnKnown)
    console.error('未找到消息插件', messageType)
    return MessageUnKnown
  },

  messageListener(sendInfo: SendInfo): void {
    const found = listeners.get(sendInfo.code)
    if (found) void attempt(() => found.listener(sendInfo))
    else console.error('未找到消息处理器', sendInfo.code)
  },
}
