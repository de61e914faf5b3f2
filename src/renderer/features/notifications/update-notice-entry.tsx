/*
 * Shows a newer version of the application as one entry with two answers, install or skip. Both
 * answers go to `quilfen`, and nothing here changes the notice or hides the entry, so it stays for
 * as long as it is rendered. `now` is handed in and serves only the wording of the time beside the
 * title.
 */
import type { UpdateNotice } from '../../../domain/updates/application-update'
import { activeLocale } from '../../../locales/i18n'
import { useTranslator } from '../../kit/localization/use-translator'
import { ProductMark } from '../../kit/look/product-mark'
import { closeNotifications } from './notification-list'
import { formatNotificationTime } from './notification-wording'

/** Stands above the machine's notifications until the user has decided. */
export function UpdateNoticeEntry({ notice, now }: { notice: UpdateNotice; now: number }) {
  const { t } = useTranslator()
  const { version, noticedAt } = notice
  // The list closes at once, without waiting for the install to begin or end. The empty catch
  // keeps a rejected call from surfacing as an unhandled rejection.
  const install = () => {
    closeNotifications()
    quilfen.installNoticedApplicationUpdate().catch(() => {})
  }
  // Unlike an install, this leaves the list open.
  const skip = () => {
    quilfen.skipNoticedApplicationUpdate().catch(() => {})
  }

  return (
    <article className="notification-entry">
      <div className="notification-entry-row">
        <ProductMark size={16} />
        <span className="notification-entry-title">{t('shell.notifications.update.title')}</span>
        <span className="notification-entry-state">
          <time dateTime={noticedAt} title={new Date(noticedAt).toLocaleString(activeLocale())}>
            {formatNotificationTime(noticedAt, now)}
          </time>
        </span>
        <small>{t('shell.notifications.update.source')}</small>
        <span className="notification-entry-preview">
          {t('shell.notifications.update.body', { version })}
        </span>
      </div>
      <div className="notification-entry-detail">
        <button type="button" className="primary-button" onClick={install}>
          {t('shell.notifications.update.install')}
        </button>
        <button type="button" className="button" onClick={skip}>
          {t('shell.notifications.update.skip')}
        </button>
      </div>
    </article>
  )
}
