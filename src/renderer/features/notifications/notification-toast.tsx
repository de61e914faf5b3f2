/*
 * Shows one toast with a short preview that unfolds into the full Markdown text. Folded, it
 * removes itself after a fixed time; unfolded, it stays and counts as read. Removal goes through
 * the toast store by key, and marking as seen through the functions that the list uses too.
 */
import { Bell, X } from 'lucide-react'
import { useEffect, useState } from 'react'
import { plainPreview } from '../../../domain/notifications/plain-preview'
import { useTranslator } from '../../kit/localization/use-translator'
import { IconButton } from '../../kit/look/icon-button'
import { Markdown } from '../../kit/markdown/markdown'
import { openTarget } from '../../model/targets/open-target'
import { dismissToast } from './announce'
import { markSeen, markUpdateSeen } from './notification-list'
import type { NotificationToastRecord } from './notification-store'

const NOTIFICATION_TOAST_MS = 6000

/**
 * Goes when its time is over. The pointer unfolds it, which reads it, and takes it along when it leaves. So does the
 * keyboard, and leaves it its time.
 */
export function NotificationToast({ toast }: { toast: NotificationToastRecord }) {
  const { t } = useTranslator()
  const [isUnfolded, setUnfolded] = useState(false)
  const { key, title, subtitle, detail, target, notificationIds, isUpdate } = toast

  // Unfolding cancels the timer through the cleanup, and so does unmounting. Folding back starts
  // the full 6000 milliseconds again, not what was left of them.
  useEffect(() => {
    if (isUnfolded) return
    const timer = setTimeout(() => dismissToast(key), NOTIFICATION_TOAST_MS)
    return () => clearTimeout(timer)
  }, [isUnfolded, key])

  const dismiss = () => dismissToast(key)
  // Runs when the pointer enters and again whenever the focus moves within the toast, so it has to
  // bear repetition. For a summary of missed notifications the id list is empty, and markSeen
  // returns without asking the service.
  const unfold = () => {
    setUnfolded(true)
    // After a failure the entry keeps its dot.
    markSeen(notificationIds).catch(() => {})
    if (isUpdate) markUpdateSeen()
  }
  // Serves both the summary and the separate button. Without a target the summary is disabled and
  // the other button is not rendered.
  const open = () => {
    if (target) openTarget(target)
    dismiss()
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: its buttons can be used without
    <div
      className="floating notification-toast"
      onPointerEnter={unfold}
      onPointerLeave={dismiss}
      onFocus={unfold}
      onBlur={() => setUnfolded(false)}
    >
      <Bell />
      <button type="button" className="notification-toast-summary" disabled={!target} onClick={open}>
        <small>{subtitle}</small>
        <strong>{title}</strong>
        {!isUnfolded && <span>{plainPreview(detail)}</span>}
      </button>
      {target && (
        <button type="button" className="button" onClick={open}>
          {t('notificationHistory' in target ? 'shell.notifications.view' : 'common.actions.open')}
        </button>
      )}
      <IconButton label={t('shell.notifications.dismiss')} onClick={dismiss}>
        <X />
      </IconButton>
      {isUnfolded && detail && (
        <div className="notification-toast-detail">
          <Markdown text={detail} />
        </div>
      )}
    </div>
  )
}
