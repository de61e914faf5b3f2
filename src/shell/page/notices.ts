/*
 * Shows desktop notifications at the core's request and tells it of clicks and closing, both under
 * the number that the core gave.
 */
import { answerCore, onPush, tellCore } from './core-connection'

const shown = new Map<unknown, Notification>()

export function serveNotices(): void {
  answerCore('shell:notify', show)
  onPush('shell:close-notice', number => shown.get(number)?.close())
}

function show(number: number, title: string, body: string): Promise<void> {
  const notice = new Notification(title, { body, silent: true })
  notice.onclick = () => tellCore('shell:notice', number, 'click')
  notice.onclose = () => {
    shown.delete(number)
    tellCore('shell:notice', number, 'close')
  }
  return new Promise((resolve, reject) => {
    notice.onshow = () => {
      // Kept only once it is on screen, so a refused one leaves no entry behind.
      shown.set(number, notice)
      resolve()
    }
    notice.onerror = () => reject(new Error('The desktop has refused the notification.'))
  })
}
