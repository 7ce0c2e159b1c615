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

/** Runs a function of a plug-in. Errors are logged, so that they don't affect the client or other plug-ins. */
const attempt = async (work: () => unknown): Promise<void> => {
  try {
    await work()
  } catch (error) {
    console.error('A plug-in failed:', error)
  }
}

/** Returns the result of a plug-in's function, or `otherwise` if it throws. */
export function ask<Answer>(question: () => Answer, otherwise: Answer): Answer {
  try {
    return question()
  } catch (error) {
    console.error('A plug-in failed:', error)
    return otherwise
  }
}

/** Registers the plug-ins. If two listen to the same code, the first one wins. */
export function registerPlugins(modules: readonly PluginModule[]): void {
  for (const plugin of modules) void attempt(() => register(plugin))
}

const KINDS: Record<keyof PluginModule, true> = {
  homeViewPlugins: true,
  chatViewPlugins: true,
  messageViewPlugins: true,
  messageListenerPlugins: true,
  globalComponentPlugins: true,
  init: true,
  endSession: true,
}

function register(plugin: PluginModule): unknown {
  const names = Object.keys(plugin)
  if (!names.some((name) => name in KINDS)) {
    throw new Error(`It exports [${names}], but none of [${Object.keys(KINDS)}]`)
  }
  // Read all exports first: if one throws, nothing of the plug-in is registered.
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

const END_SESSION_TIMEOUT_MS = 1000

/** Calls `endSession` of all plug-ins in parallel. Errors and hanging plug-ins don't delay the sign-out. */
export const endPluginSessions = (): Promise<unknown> =>
  Promise.race([
    Promise.all(endings.map(attempt)),
    new Promise((resolve) => setTimeout(resolve, END_SESSION_TIMEOUT_MS)),
  ])

/** Access to the registered entries. Each call returns a new list. */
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
