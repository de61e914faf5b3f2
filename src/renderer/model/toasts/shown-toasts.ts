import { addSystemToast, type ToastRequest } from '../../../domain/toasts/system-toast'
import { shell } from '../state/shell-store'
import { SYSTEM_TOAST_EVENT } from './show-toast'

/** Takes up every toast that is sent. It starts with the page, so that none is lost before there is an area for them. */
export function collectToasts(): () => void {
  let lastId = 0
  const collect = (event: Event) => {
    const request = (event as CustomEvent<ToastRequest | undefined>).detail
    if (!request?.title) return
    lastId += 1
    shell.setState(({ toasts }) => ({ toasts: addSystemToast(toasts, request, lastId) }))
  }
  addEventListener(SYSTEM_TOAST_EVENT, collect)
  return () => removeEventListener(SYSTEM_TOAST_EVENT, collect)
}

export function removeToast(toastId: number): void {
  shell.setState(({ toasts }) => ({ toasts: toasts.filter(({ id }) => id !== toastId) }))
}
