/** A short notice that goes by itself. */
export interface ToastRequest {
  tone: ToastTone
  title: string
  detail?: string
  /** A list to unfold, such as the files that were skipped. */
  items?: readonly string[]
  action?: { label: string; run: () => void }
  /** Replaces the tone's time. */
  durationMs?: number
}

export type ToastTone = 'success' | 'info' | 'warning' | 'error'

export interface SystemToast extends ToastRequest {
  id: number
  /** How often the message has come while it was shown. */
  repeat: number
}

const MAX_SYSTEM_TOASTS = 4

const TONE_DURATION_MS: Record<ToastTone, number> = { success: 2000, info: 3000, warning: 4000, error: 5000 }
const ITEMS_DURATION_MS = 2000

export function systemToastDuration({ tone, items, durationMs }: ToastRequest): number {
  return durationMs ?? TONE_DURATION_MS[tone] + (items?.length ? ITEMS_DURATION_MS : 0)
}

/** The shown toasts, newest first. A repeated message takes the place of its earlier toast, with a time of its own. */
export function addSystemToast(
  shown: readonly SystemToast[],
  request: ToastRequest,
  id: number,
): SystemToast[] {
  const earlier = shown.find(toast => sameMessage(toast, request))
  const toast = { ...request, id, repeat: (earlier?.repeat ?? 0) + 1 }
  return [toast, ...shown.filter(other => other !== earlier)].slice(0, MAX_SYSTEM_TOASTS)
}

function sameMessage(a: ToastRequest, b: ToastRequest): boolean {
  return messageKey(a) === messageKey(b)
}

function messageKey({ tone, title, detail = '', items = [] }: ToastRequest): string {
  return JSON.stringify([tone, title, detail, items])
}
