import { Notification, type NotificationConstructorOptions } from 'electron'
import { getAppIconPath } from './appIcon'
import { APP_CONFIG } from './config'

// A notification that nothing refers to is collected, and its click with it.
const openNotifications = new Set<Notification>()

/** Shows a notification in the client's name. */
export function notify(
  options: Pick<NotificationConstructorOptions, 'body' | 'timeoutType'>,
  onClick: () => void = () => {},
): void {
  const notification = new Notification({ icon: getAppIconPath(), title: APP_CONFIG.APP.NAME, ...options })
  openNotifications.add(notification)
  notification.on('close', () => openNotifications.delete(notification))
  notification.on('click', () => {
    openNotifications.delete(notification)
    onClick()
  })
  notification.show()
}
