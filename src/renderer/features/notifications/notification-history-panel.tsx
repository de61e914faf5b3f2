/*
 * Renders the open notification list as a dialog in a popup layer: the update notice first, then
 * the entries grouped by day. Entries, error and notice come from shared stores, while the
 * component itself keeps only the expanded entry and the current time. Closing and retrying go
 * through the functions that also opened the list, so the counting of openings there stays right.
 */
import { X } from 'lucide-react'
import { useEffect, useId, useState } from 'react'
import { groupNotificationsByDay } from '../../../domain/notifications/notification-days'
import { useInitialFocus } from '../../kit/dialogs/use-initial-focus'
import { TranslatedText } from '../../kit/localization/translated-text'
import { useTranslator } from '../../kit/localization/use-translator'
import { IconButton } from '../../kit/look/icon-button'
import { PopupLayer } from '../../kit/popups/popup-layer'
import { useMachineName } from '../../model/state/use-machine-name'
import { NotificationEntry } from './notification-entry'
import { closeNotifications, openNotifications } from './notification-list'
import { notificationStore } from './notification-store'
import { dayLabel } from './notification-wording'
import { updateNotice } from './update-notice'
import { UpdateNoticeEntry } from './update-notice-entry'
import './notification-history-panel.css'

/** What the machine's agents, scripts and workflows have told the user lately, day by day. */
export function NotificationHistoryPanel() {
  const { t } = useTranslator()
  // Ties the heading to the dialog through aria-labelledby, with an id that does not clash with
  // others in the document.
  const titleId = useId()
  const panel = useInitialFocus<HTMLDivElement>()
  const machine = useMachineName()
  const notifications = notificationStore.use(state => state.notifications)
  // An error does not hide entries that are already there. It does suppress the empty note, which
  // would otherwise claim that there are no notifications when they merely could not be loaded.
  // Retrying opens the list again, which clears the error first.
  const error = notificationStore.use(state => state.error)
  // Belongs to the application and not to the machine, so it stands above the days and also keeps
  // the empty note away.
  const notice = updateNotice.use(state => state.notice)
  // A single id, so unfolding one entry folds the other. Since it is an id and not a position, the
  // same entry stays unfolded when a new one arrives above it. It is lost when the panel is
  // unmounted.
  const [expandedId, setExpandedId] = useState<string | null>(null)
  // One time for grouping, day headings and entries alike. With separate readings around midnight,
  // an entry could be grouped by one day and labelled by another.
  const now = useMinute()

  return (
    <PopupLayer
      label={t('shell.notifications.history.title')}
      className="notification-history-layer"
      onClose={closeNotifications}
    >
      <div
        ref={panel}
        className="menu notification-history"
        role="dialog"
        aria-labelledby={titleId}
        tabIndex={-1}
      >
        <header>
          <h2 id={titleId}>{t('shell.notifications.history.title')}</h2>
          <small className="notification-history-machine">
            {t('shell.notifications.history.subtitle', { machine })}
          </small>
          <IconButton label={t('shell.notifications.history.close')} onClick={closeNotifications}>
            <X />
          </IconButton>
        </header>
        {error && (
          <div className="notification-history-error" role="alert">
            <p>{t(`shell.notifications.${error}`)}</p>
            <button type="button" className="button" onClick={openNotifications}>
              {t('common.actions.retry')}
            </button>
          </div>
        )}
        <div className="notification-days">
          {notice && <UpdateNoticeEntry notice={notice} now={now} />}
          {notifications.length === 0 && !error && !notice && (
            <div className="empty-note">
              <strong>{t('shell.notifications.history.empty')}</strong>
              <p>
                <TranslatedText
                  i18nKey="shell.notifications.history.emptyDetail"
                  components={{ code: <code /> }}
                />
              </p>
            </div>
          )}
          {groupNotificationsByDay(notifications, now).map(day => (
            <section key={day.key}>
              <h3>{dayLabel(day, now)}</h3>
              {day.items.map(entry => (
                <NotificationEntry
                  key={entry.id}
                  entry={entry}
                  now={now}
                  isExpanded={entry.id === expandedId}
                  onToggle={() => setExpandedId(entry.id === expandedId ? null : entry.id)}
                />
              ))}
            </section>
          ))}
        </div>
      </div>
    </PopupLayer>
  )
}

/**
 * Gives the current time and renders the caller again each minute, so that ages and day headings
 * move on while the list stays open.
 */
function useMinute(): number {
  // The function itself is passed, not its result, so React calls it only for the initial state.
  const [now, setNow] = useState(Date.now)
  useEffect(() => {
    // The minute runs from mounting and not from the turn of the clock, so a displayed age can lag
    // by up to a minute.
    const timer = setInterval(() => setNow(Date.now()), 60_000)
    return () => clearInterval(timer)
  }, [])
  return now
}
