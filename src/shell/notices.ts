import { notAvailable } from './not-available'
import type { On } from './subscription'

export interface NoticeContent {
  title: string
  subtitle?: string
  body: string
  sound: boolean
}

export interface Notice {
  clicked: On
  closed: On
  close(): void
}

/** Chromium shows notices by itself where the desktop has no place for them. */
export function canNotify(): boolean {
  return true
}

/** Settles when the desktop has taken the notice, and rejects with the reason when it has not. */
export function notify(_content: NoticeContent): Promise<Notice> {
  return notAvailable()
}
