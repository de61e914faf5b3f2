/*
 * Renders one entry of the notification list as a row that unfolds into its Markdown body and
 * action buttons. The parent holds which entry is expanded and supplies the current time, while
 * the mark for new entries comes from the notification store. An action closes the list and goes
 * to its target, unless that target names a pane that no longer exists.
 */
import { Bot, ChevronDown, ChevronRight, Workflow } from 'lucide-react'
import {
  type NotificationButton,
  notificationActions,
} from '../../../domain/notifications/notification-actions'
import { plainPreview } from '../../../domain/notifications/plain-preview'
import {
  notificationSource,
  type ServiceNotification,
} from '../../../domain/notifications/service-notification'
import { findPaneInSnapshot } from '../../../domain/workspaces/snapshot-lookups'
import { activeLocale } from '../../../locales/i18n'
import { useTranslator } from '../../kit/localization/use-translator'
import { ProductMark } from '../../kit/look/product-mark'
import { Markdown } from '../../kit/markdown/markdown'
import { useShell } from '../../model/state/shell-store'
import { openTarget } from '../../model/targets/open-target'
import { closeNotifications } from './notification-list'
import { notificationStore } from './notification-store'
import { formatNotificationTime, notificationSourceLabel } from './notification-wording'

/**
 * Keyed by the kind that notificationSource returns, so a further kind needs an icon here and a
 * label in the wording.
 */
const SOURCE_ICONS = {
  workflow: <Workflow />,
  agent: <Bot />,
  product: <ProductMark size={16} />,
}

interface NotificationEntryProps {
  entry: ServiceNotification
  /**
   * Handed down by the list, so that all entries reckon their age from the same moment and are
   * drawn anew as it advances.
   */
  now: number
  isExpanded: boolean
  onToggle: () => void
}

export function NotificationEntry({ entry, now, isExpanded, onToggle }: NotificationEntryProps) {
  // Opening the list soon marks its entries as seen. The ids kept in newIds hold the dot in place
  // after that, so the user can still tell what was new.
  const isNew = notificationStore.use(({ newIds }) => !entry.seen || newIds.includes(entry.id))
  const { title, body, createdAt } = entry
  // A body of nothing but white space counts as none: the row then has neither chevron nor
  // preview. It can still be unfolded, and shows a detail part only if there are action buttons.
  const hasBody = body.trim() !== ''
  const buttons = notificationActions(entry)
  const Chevron = isExpanded ? ChevronDown : ChevronRight

  return (
    <article className="notification-entry">
      <button type="button" className="notification-entry-row" aria-expanded={isExpanded} onClick={onToggle}>
        {SOURCE_ICONS[notificationSource(entry.source).kind]}
        <span className="notification-entry-title" title={title}>
          {title}
        </span>
        <span className="notification-entry-state">
          {isNew && <span className="notification-unread-dot" />}
          <time dateTime={createdAt} title={new Date(createdAt).toLocaleString(activeLocale())}>
            {formatNotificationTime(createdAt, now)}
          </time>
        </span>
        <small>{notificationSourceLabel(entry)}</small>
        {hasBody && <Chevron className="notification-entry-chevron" />}
        {hasBody && !isExpanded && <span className="notification-entry-preview">{plainPreview(body)}</span>}
      </button>
      {isExpanded && (hasBody || buttons.length > 0) && (
        <div className="notification-entry-detail">
          {hasBody && <Markdown text={body} />}
          {buttons.map(button => (
            <ActionButton key={JSON.stringify(button)} {...button} />
          ))}
        </div>
      )}
    </article>
  )
}

function ActionButton({ name, primary, target }: NotificationButton) {
  const { t } = useTranslator()
  // A target without a pane id never counts as closed. The snapshot is read through the hook, so
  // the button becomes disabled when its pane goes while the list is open.
  const isPaneClosed = useShell(
    ({ snapshot }) => 'paneId' in target && !findPaneInSnapshot(snapshot, target.paneId),
  )
  // Closing also invalidates a list request that is still under way, so its answer cannot change
  // the list after the user has moved on to the target.
  const open = () => {
    closeNotifications()
    openTarget(target)
  }

  return isPaneClosed ? (
    <button type="button" className="button" title={t('shell.notifications.closedPane.detail')} disabled>
      {t('shell.notifications.paneClosed')}
    </button>
  ) : (
    <button type="button" className={primary ? 'primary-button' : 'button'} onClick={open}>
      {t(`shell.notifications.actions.${name}`)}
    </button>
  )
}
