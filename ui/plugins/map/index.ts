import type { Component } from 'vue'
import { resolveShowMap } from '@/config/sysConfig'
import { MessageType, SendCode } from '@/enum'
import { hookTranslate } from '@/locales'
import type { IChatViewPlugin, IMessageViewPlugin } from '@/plugins'
import { asyncMessageView } from '@/plugins/asyncMessageView'
import { useChatStore } from '@/store/chatStore'
import { MessageBuilder } from '@/store/services/MessageBuilder'
import { sendOptimisticMessage } from '@/store/services/optimisticSend'
import { useSysConfigStore } from '@/store/sysConfigStore'
import { createModalOpener } from '@/view-logic/platform/createModalOpener'
import type { MapLocation } from './types'

export { loadAmapScript } from './api/loadAmapScript'

const openMapPicker = createModalOpener<{ onConfirm: (location: MapLocation) => void }>(
  () => import('./components/MapPicker.vue'),
)

/** The composer button that sends a location. */
export class MapChatViewPlugin implements IChatViewPlugin {
  icon = 'icon-t-daohang1'
  title = 'chat.toolbar.location'
  isVisible = (): boolean => resolveShowMap(useSysConfigStore().sysConfig)
  handle = (chatId?: string): Promise<void> => this.openPicker(chatId)

  async openPicker(chatId = useChatStore().chat?.id): Promise<void> {
    if (chatId) await openMapPicker({ onConfirm: (location) => this.sendLocation(chatId, location) })
    else console.warn('No open chat to send a location to.')
  }

  sendLocation(chatId: string, location: MapLocation): void {
    const chat = useChatStore().getChat(chatId)
    if (!chat) return
    const name = location.name || hookTranslate('plugins.map.message.previewLabel')
    sendOptimisticMessage(SendCode.MESSAGE, {
      ...MessageBuilder.base(chat.id, chat.type),
      messageType: MessageType.LOCATION,
      content: hookTranslate('plugins.map.message.previewContent', { name }),
      extend: { ...location },
    })
  }
}

const LocationMessage = asyncMessageView(() => import('./components/LocationMessage.vue'))

class MapMessageViewPlugin implements IMessageViewPlugin {
  messageType = MessageType.LOCATION
  renderMessage = (): Component => LocationMessage
}

export const chatViewPlugins = (): IChatViewPlugin[] => [new MapChatViewPlugin()]

export const messageViewPlugins = (): IMessageViewPlugin[] => [new MapMessageViewPlugin()]
