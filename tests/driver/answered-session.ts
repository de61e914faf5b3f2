import { asOne } from '../../src/domain/as-one'
import type { Protocol, Session } from '../../src/shell/chromium/protocol'

/** No button is let go of. A page hears nothing of that. */
const NOTHING = { type: 'mouseReleased', x: 0, y: 0, button: 'none' } as const

/**
 * Input for a page may be meant for a site or frame in it. When that closes, or shows another document, Chromium never
 * answers what was on its way there, and tells of the change afterwards. What the page has had itself it answers before
 * any later input.
 */
export function answeredSession(protocol: Protocol, sessionId: string): Session {
  const session = protocol.session(sessionId)
  protocol.browser.send('Target.setDiscoverTargets', { discover: true })
  return {
    ...session,
    send(method, ...params) {
      const answer = session.send(method, ...params)
      if (!method.startsWith('Input.')) return answer
      let stop = () => {}
      const changed = new Promise<void>(resolve => {
        stop = asOne(
          protocol.browser.on('Target.targetInfoChanged', () => resolve()),
          protocol.browser.on('Target.targetDestroyed', () => resolve()),
        )
      })
      const later = changed.then(() => session.send('Input.dispatchMouseEvent', NOTHING))
      return Promise.race([answer, later]).finally(stop) as typeof answer
    },
  }
}
