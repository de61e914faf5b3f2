import { unannouncedNotifications } from '../../../domain/notifications/announced-through'
import {
  MOST_NOTIFICATIONS,
  type ServiceNotification,
} from '../../../domain/notifications/service-notification'
import { subscribeServiceEvent } from '../../model/events/service-events'
import { machineViewKey } from '../../model/state/selectors'
import { shell } from '../../model/state/shell-store'
import { announceMissed, announceNew } from './announce'
import { showAsSeen } from './notification-list'
import { hasUnread, notificationStore, stillConnected } from './notification-store'

const ANNOUNCED_THROUGH = 'quillfen.notifications.announcedThrough.'

/** Follows the notifications of the connected machine, and announces each once on this device. */
export function keepNotifications(): void {
  shell.subscribe(machineViewKey, key => {
    notificationStore.setState(({ generation }) => ({
      ...notificationStore.getInitialState(),
      generation: generation + 1,
    }))
    if (key) void catchUp(key)
  })
  subscribeServiceEvent(event => {
    if (event.kind === 'notification') receive(event.notification)
  })
  // The service does not tell what was seen in another window or on another device.
  addEventListener('focus', () => {
    if (hasUnread(notificationStore.getState())) void learnWhatWasSeen()
  })
}

async function catchUp(key: string): Promise<void> {
  const isStillConnected = stillConnected()
  // An entry that arrives before the list moves the mark past all that was missed.
  const announcedThrough = loadAnnouncedThrough(key)
  const listed = await quilfen.listNotifications().catch(() => null)
  if (!isStillConnected()) return
  if (!listed) return notificationStore.setState({ error: 'loadFailed' })

  const arrived = notificationStore.getState().notifications
  const hasNotArrived = (entry: ServiceNotification) => !arrived.some(({ id }) => id === entry.id)
  const notifications = [...arrived, ...listed.filter(hasNotArrived)]
  notificationStore.setState({ notifications })
  if (notifications[0]) saveAnnouncedThrough(key, notifications[0])
  await announceMissed(unannouncedNotifications(listed, announcedThrough).filter(hasNotArrived), key)
}

function receive(notification: ServiceNotification): void {
  const key = machineViewKey(shell.getState())
  if (!key) return
  saveAnnouncedThrough(key, notification)
  notificationStore.setState(({ notifications }) => ({
    notifications: [notification, ...notifications.filter(({ id }) => id !== notification.id)].slice(
      0,
      MOST_NOTIFICATIONS,
    ),
  }))
  void announceNew(notification)
}

async function learnWhatWasSeen(): Promise<void> {
  const listed = await quilfen.listNotifications().catch(() => [])
  showAsSeen(listed.filter(({ seen }) => seen).map(({ id }) => id))
}

function loadAnnouncedThrough(key: string): string | null {
  return localStorage.getItem(ANNOUNCED_THROUGH + key)
}

function saveAnnouncedThrough(key: string, { id }: ServiceNotification): void {
  try {
    localStorage.setItem(ANNOUNCED_THROUGH + key, id)
  } catch {
    // With a full storage the user rather hears of something twice than not at all.
  }
}
