/*
 * Draws the bell that opens the notification list, with a dot while something is unread. Unread
 * entries of the connected machine and an unseen update notice both count, and both change the
 * label for screen readers as well. Without a connection the button is disabled.
 */
import { Bell } from 'lucide-react'
import { useTranslator } from '../../kit/localization/use-translator'
import { IconButton } from '../../kit/look/icon-button'
import { useShell } from '../../model/state/shell-store'
import { openNotifications } from './notification-list'
import { hasUnread, notificationStore } from './notification-store'
import { updateNotice } from './update-notice'
import './notification-button.css'

export function NotificationButton() {
  const { t } = useTranslator()
  const isConnected = useShell(({ connectionState }) => connectionState === 'connected')
  // Without a notice the comparison is with undefined and gives false, so only an existing, unseen
  // notice counts.
  const hasUnreadNotice = updateNotice.use(({ notice }) => notice?.seen === false)
  const unread = notificationStore.use(hasUnread) || hasUnreadNotice

  return (
    <IconButton
      className="notification-history-button"
      title={t('app.sidebar.notifications')}
      label={t(unread ? 'app.sidebar.openNotificationsUnread' : 'app.sidebar.openNotifications')}
      disabled={!isConnected}
      onClick={openNotifications}
    >
      <Bell />
      {unread && <span className="notification-unread-dot" />}
    </IconButton>
  )
}
