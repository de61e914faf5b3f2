/**
 * Runs in the site's own world, before the site does. Chromium refuses some rights without a word, and does not say
 * which device a site asks for, so this tells what the site has called. Nothing is decided here.
 */
import type { BrowserPermission } from '../../domain/browser/site-info'
import { WISH_EVENT } from './site-report'

type Ask = (...words: never[]) => unknown

const { dispatchEvent } = globalThis

follow(globalThis.MediaDevices?.prototype, 'getUserMedia', (wish?: MediaStreamConstraints) => [
  ...(wish?.audio ? (['microphone'] as const) : []),
  ...(wish?.video ? (['camera'] as const) : []),
])
follow(globalThis.MediaDevices?.prototype, 'getDisplayMedia', () => ['screen'])
follow(globalThis.Notification, 'requestPermission', () => ['notifications'])

/** A proxy looks like the function itself. */
function follow<Name extends string>(
  owner: Record<Name, Ask> | undefined,
  name: Name,
  wanted: (...words: never[]) => BrowserPermission[],
): void {
  if (!owner) return
  owner[name] = new Proxy(owner[name], {
    apply(ask, self, words: never[]) {
      const detail = wanted(...words).join(' ')
      dispatchEvent.call(window, new CustomEvent(WISH_EVENT, { detail }))
      return Reflect.apply(ask, self, words)
    },
  })
}
