/*
 * Mounts the notification list and the toasts according to the shared store. The code of each is
 * loaded when it is first rendered, and until then nothing stands in its place.
 */
import { lazy, Suspense } from 'react'
import { notificationStore } from './notification-store'
import './notification-toast.css'

/**
 * React's lazy expects a default export, so the named one is wrapped.
 */
const NotificationHistoryPanel = lazy(async () => ({
  default: (await import('./notification-history-panel')).NotificationHistoryPanel,
}))

const NotificationToast = lazy(async () => ({
  default: (await import('./notification-toast')).NotificationToast,
}))

export function NotificationHistory() {
  const opened = notificationStore.use(state => state.opened)
  return <Suspense>{opened && <NotificationHistoryPanel />}</Suspense>
}

/** What the desktop has not shown, at the top of the window. */
export function NotificationToastIslands() {
  // The live region below is rendered even without toasts, so that assistive technology already
  // watches it when the first one is added.
  const toasts = notificationStore.use(state => state.toasts)

  return (
    <div className="notification-islands" aria-live="polite">
      <Suspense>
        {toasts.map(toast => (
          <NotificationToast key={toast.key} toast={toast} />
        ))}
      </Suspense>
    </div>
  )
}
