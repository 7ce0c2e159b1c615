import { type Component, defineAsyncComponent } from 'vue'
import { resolveShowCloudDisk } from '@/config/sysConfig'
import type { IGlobalComponentPlugin, IHomeViewPlugin, IMessageViewPlugin } from '@/plugins'
import { asyncMessageView } from '@/plugins/asyncMessageView'
import { useSysConfigStore } from '@/store/sysConfigStore'
import { hasMissingUploads } from './store/missingUploads'
import { CloudDiskMessageType } from './types'

class CloudDiskHomeViewPlugin implements IHomeViewPlugin {
  component = defineAsyncComponent(() => import('./components/CloudDiskComponents.vue'))
  isVisible = (): boolean => resolveShowCloudDisk(useSysConfigStore().config)
}

const MessageCloudDiskFolder = asyncMessageView(() => import('./components/MessageCloudDiskFolder.vue'))

class CloudDiskMessagePlugin implements IMessageViewPlugin {
  messageType = CloudDiskMessageType.FOLDER
  renderMessage = (): Component => MessageCloudDiskFolder
}

class MissingUploadsPlugin implements IGlobalComponentPlugin {
  name = 'CloudDiskMissingUploads'
  component = defineAsyncComponent(() => import('./components/CloudDiskMissingUploads'))
  isVisible = hasMissingUploads
}

export { endSession } from './store/sessionEnd'
export const homeViewPlugins = (): IHomeViewPlugin[] => [new CloudDiskHomeViewPlugin()]
export const messageViewPlugins = (): IMessageViewPlugin[] => [new CloudDiskMessagePlugin()]
export const globalComponentPlugins = (): IGlobalComponentPlugin[] => [new MissingUploadsPlugin()]
