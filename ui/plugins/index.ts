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

/** Collects what the plug-ins bring; of two listeners of one code the first stays. */
export function registerPlugins(modules: readonly PluginModule[]): void {
  for (const plugin of modules) {
    home.push(...(plugin.homeViewPlugins?.() ?? []))
    chatTools.push(...(plugin.chatViewPlugins?.() ?? []))
    messageViews.push(...(plugin.messageViewPlugins?.() ?? []))
    for (const listener of plugin.messageListenerPlugins?.() ?? [])
      if (!listeners.has(listener.code)) listeners.set(listener.code, listener)
    globals.push(...(plugin.globalComponentPlugins?.() ?? []))
    plugin.init?.()
  }
}

/** What the plug-ins add to the client; every list is the caller's own. */
export const TiqPlugin = {
  homeViewPlugins: (): IHomeViewPlugin[] => home.filter((entry) => entry.isVisible()),
  chatViewPlugins: (chat: Chat): IChatViewPlugin[] => chatTools.filter((entry) => entry.isVisible(chat)),
  messageViewPlugins: (): IMessageViewPlugin[] => [...messageViews],
  messageListenerPlugins: (): IMessageListenerPlugin[] => [...listeners.values()],
  globalComponentPlugins: (): IGlobalComponentPlugin[] => globals.filter((view) => view.isVisible?.() ?? true),

  renderMessage(messageType: string): Component {
    const renderer = messageViews.find((view) => view.messageType === messageType)
    if (renderer) return renderer.renderMessage()
    console.error('未找到消息插件', messageType)
    return MessageUnKnown
  },

  messageListener(sendInfo: SendInfo): void {
    const found = listeners.get(sendInfo.code)
    if (found) found.listener(sendInfo)
    else console.error('未找到消息处理器', sendInfo.code)
  },
}
