/*
 * Shows a notice through the desktop's notification service on the session bus, and turns the
 * service's signals into the events of that one notice. Sending asks first what the service can
 * do, then subscribes, and only then sends. The reply brings the id by which later signals are
 * matched.
 */
import { Variant } from '@jellybrick/dbus-next'
import { asOne } from '../../domain/as-one'
import { escapeMarkup } from '../../domain/escape-markup'
import { BUS, type BusObject, callBus, hearBus } from '../session-bus'
import { createEvent } from '../subscription'
import type { Notice, NoticeSender } from './notice'

const NAME = 'org.freedesktop.Notifications'
const SERVICE: BusObject = { destination: NAME, path: '/org/freedesktop/Notifications', interface: NAME }
const REPLACES_NONE = 0
const USUAL_TIME = -1

/** Some desktops start theirs for the first notice. */
export async function hasNotificationService(): Promise<boolean> {
  try {
    const [isRunning] = await callBus<[boolean]>(BUS, 'NameHasOwner', 's', NAME)
    return isRunning || (await callBus<[string[]]>(BUS, 'ListActivatableNames'))[0].includes(NAME)
  } catch {
    // There is no bus.
    return false
  }
}

export async function notifyThroughService(
  { name, iconPath }: NoticeSender,
  title: string,
  text: string,
  clickLabel: string,
): Promise<Notice> {
  const [capabilities] = await callBus<[string[]]>(SERVICE, 'GetCapabilities')
  const [clicked, closed] = [createEvent(), createEvent()]
  let id: number | undefined
  // The service signals about the notices of all programs, so each listener compares ids. Until
  // the reply has set `id`, it is undefined and matches none.
  const subscriptions = await Promise.all([
    hearBus(SERVICE, 'ActionInvoked', (of: number) => of === id && clicked.emit()),
    hearBus(SERVICE, 'NotificationClosed', (of: number) => of === id && closed.emit()),
    // The next service gives the same ids to other notices.
    hearBus(BUS, 'NameOwnerChanged', (of: string) => of === NAME && closed.emit()),
  ])
  closed.on(asOne(...subscriptions))

  // A service that reads markup would take a "<" in the text for a tag; another would show the
  // escapes as written.
  const body = capabilities.includes('body-markup') ? escapeMarkup(text) : text
  const hints = {
    'desktop-entry': new Variant('s', name.toLowerCase().replaceAll(' ', '-')),
    'suppress-sound': new Variant('b', true),
  }
  const texts = [title, body].map(withoutZeros)
  // The order has to follow the signature in the call: `as` takes the actions as pairs of key and
  // label, and "default" is the key for a click on the notice itself.
  const values = [name, REPLACES_NONE, iconPath, ...texts, ['default', clickLabel], hints, USUAL_TIME]
  try {
    ;[id] = await callBus<[number]>(SERVICE, 'Notify', 'susssasa{sv}i', ...values)
  } catch (error) {
    // No caller has these events yet. This runs the listener set on `closed` above, so that a
    // failed sending leaves no subscriptions behind.
    closed.emit()
    throw error
  }
  // Some services refuse to close what has gone already.
  const close = () => void callBus(SERVICE, 'CloseNotification', 'u', id).catch(() => {})
  return { clicked: clicked.on, closed: closed.on, close }
}

/** No text on the bus can hold one. */
function withoutZeros(text: string): string {
  return text.replaceAll('\0', '')
}
