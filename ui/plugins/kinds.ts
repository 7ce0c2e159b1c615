import type { Component } from 'vue'
import type { Chat, SendInfo } from '@/types'

/** What the main frame's workspace launcher shows: one `LauncherEntry`, or several. */
export interface IHomeViewPlugin {
  component?: Component
  isVisible(): boolean
  badgeCount?(): number
}

/** A button of the composer's toolbar, or a view of its own there when it has no icon. */
export interface IChatViewPlugin {
  component?: Component
  icon?: string
  title?: string
  isVisible(chat: Chat): boolean
  handle(): void
}

/** The view of one message type; it is given `message` and `history`. */
export interface IMessageViewPlugin {
  messageType: string
  renderMessage(): Component
}

/** Takes the frames of one code that the client itself does not know. */
export interface IMessageListenerPlugin {
  code: string
  listener(sendInfo: SendInfo): unknown
}

/** A view that the main frame shows once at its root. */
export interface IGlobalComponentPlugin {
  name: string
  component: Component
  isVisible?(): boolean
}

/** What the index module of a plug-in's folder may export. */
export interface PluginModule {
  homeViewPlugins?(): IHomeViewPlugin[]
  chatViewPlugins?(): IChatViewPlugin[]
  messageViewPlugins?(): IMessageViewPlugin[]
  messageListenerPlugins?(): IMessageListenerPlugin[]
  globalComponentPlugins?(): IGlobalComponentPlugin[]
  init?(): unknown
  /**
   * The account leaves: hang up, save, empty the stores. Frames that are sent at once still arrive, and whatever takes
   * longer has a second. Also asked where nothing is under way, and without a link.
   */
  endSession?(): unknown
}
