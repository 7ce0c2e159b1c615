import { Notification, type NotificationConstructorOptions } from 'electron'
import { getAppIconPath } from './appIcon'
import { APP_CONFIG } from './config'

// Keeps notifications from being garbage-collected, after which a click would do nothing.
const openNotifications = new Set<Notification>()

/** Linux desktops render the body as markup: "<b" would disappear, and any word could be a link. */
const escapeMarkup = (text: string): string =>
  text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;')

/** Closes all notifications at sign-out and quit: they show the user's messages. */
export function closeNotifications(): void {
  for (const notification of openNotifications) notification.close()
  openNotifications.clear()
}

/** Shows a notification with the client's name and icon. */
export function notify(
  options: { body: string } & Pick<NotificationConstructorOptions, 'timeoutType'>,
  onClick: () => void = () => {},
): void {
  const notification = new Notification({
    icon: getAppIconPath(),
    title: APP_CONFIG.APP.NAME,
    ...options,
    body: process.platform === 'linux' ? escapeMarkup(options.body) : options.body,
  })
  openNotifications.add(notification)
  notification.on('close', ({ reason }) => {
    // After a timeout Windows still lists it in the notification centre.
    if (reason !== 'timedOut') openNotifications.delete(notification)
  })
  notification.on('click', () => {
    openNotifications.delete(notification)
    onClick()
  })
  notification.show()
}
