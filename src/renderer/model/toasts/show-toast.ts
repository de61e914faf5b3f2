import { shownErrorMessage } from '../../../domain/error-message'
import type { ToastRequest } from '../../../domain/toasts/system-toast'

/** The window event that carries a toast to the area which draws them. */
export const SYSTEM_TOAST_EVENT = 'quilfen:system-toast'

export function showToast(toast: ToastRequest): void {
  dispatchEvent(new CustomEvent(SYSTEM_TOAST_EVENT, { detail: toast }))
}

/** Tells in one translated line what failed, and below it why. */
export function showErrorToast(title: string, failure: unknown): void {
  showToast({ tone: 'error', title, detail: shownErrorMessage(failure) })
}
