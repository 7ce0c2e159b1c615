import { Notification, type NotificationConstructorOptions } from 'electron'
import { getAppIconPath } from './appIcon'
import { APP_CONFIG } from './config'

// A notification that nothing refers to is collected, and its click with it.
const openNotifications = new Set<Notification>()

/** Linux desktops read the body as markup: a "<b" would vanish, and any word could hide a link. */
const escapeMarkup = (text: string): string =>
  text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;')

/** Messages of a user who has signed out must not stay on the screen. */
export function closeNotifications(): void {
  for (const notification of openNotifications) notification.close()
}

/** Shows a notification in the client's name. */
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
  notification.on('close', () => openNotifications.delete(notification))
  notification.on('click', () => {
    openNotifications.delete(notification)
    onClick()
  })
  notification.show()
}
