import type { Notice, NoticeContent, NoticeSender } from './notice'
import { notifyThroughPage, servePageNotices } from './page-notices'

const IS_MAC = process.platform === 'darwin'

let sender: NoticeSender

export function serveNotices(named: NoticeSender): void {
  sender = named
  servePageNotices()
}

/** A Linux desktop shows notices through a service of its own, which may be missing, and may come later. */
export async function canNotify(): Promise<boolean> {
  return IS_MAC || (await import('./notification-service')).hasNotificationService()
}

/** Settles when the desktop has taken the notice, and rejects with the reason when it has not. It makes no sound. */
export async function notify({ title, subtitle, body, clickLabel }: NoticeContent): Promise<Notice> {
  const text = [subtitle, body.trim()].filter(Boolean).join('\n')
  if (IS_MAC) return notifyThroughPage(title, text)
  return (await import('./notification-service')).notifyThroughService(sender, title, text, clickLabel)
}
