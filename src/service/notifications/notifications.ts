import { randomUUID } from 'node:crypto'
import { cutText } from '../../domain/cut-text'
import {
  isServiceNotification,
  MOST_NOTIFICATIONS,
  type ServiceNotification,
} from '../../domain/notifications/service-notification'
import type { Announcements } from '../connections/announcements'
import { StateFile } from '../state/state-file'

const KEPT_MS = 14 * 24 * 60 * 60 * 1000
const MERGED_FOR_MS = 30_000
const LONGEST_TITLE = 200
const LONGEST_BODY = 4000
const MOST_LISTED_TITLES = 10

export type Message = Pick<ServiceNotification, 'source' | 'title' | 'body' | 'target' | 'actions'>

/** The time after a source's entry, in which its messages are collected for the next. */
interface QuietTime {
  timer: NodeJS.Timeout
  /** Title and body of every message since it began. */
  said: Set<string>
  waiting: Message[]
}

/** What agents, scripts and workflows have told the user of this machine. */
export class Notifications {
  private readonly file: StateFile<ServiceNotification[]>
  private readonly quietTimes = new Map<string, QuietTime>()

  constructor(
    path: string,
    private readonly announcements: Pick<Announcements, 'tell'>,
  ) {
    this.file = new StateFile(path, [], readEntries)
  }

  /** Newest first. The file keeps more: somebody may set the clock ahead, and back. */
  list(): ServiceNotification[] {
    const oldest = Date.now() - KEPT_MS
    return this.file.value.filter(({ createdAt }) => Date.parse(createdAt) > oldest)
  }

  post({ title, body, ...rest }: Message): void {
    const oneLine = title.replace(/[\s\p{Cc}]+/gu, ' ').trim()
    const message = { ...rest, title: cutText(oneLine, LONGEST_TITLE), body: cutText(body, LONGEST_BODY) }
    const quietTime = this.quietTimes.get(message.source)
    if (!quietTime) {
      this.publish([message])
    } else if (!quietTime.said.has(textOf(message))) {
      quietTime.said.add(textOf(message))
      quietTime.waiting.push(message)
    }
  }

  markSeen(ids: readonly string[]): void {
    this.file.set(this.file.value.map(entry => (ids.includes(entry.id) ? { ...entry, seen: true } : entry)))
  }

  /** Before the process ends. What still waits goes into the list. */
  finish(): Promise<void> {
    for (const { timer, waiting } of this.quietTimes.values()) {
      clearTimeout(timer)
      if (waiting.length > 0) this.add(waiting)
    }
    this.quietTimes.clear()
    return this.file.finish()
  }

  private publish(messages: Message[]): void {
    const { source } = messages[0]!
    const waiting: Message[] = []
    const timer = setTimeout(() => {
      this.quietTimes.delete(source)
      if (waiting.length > 0) this.publish(waiting)
    }, MERGED_FOR_MS)
    this.quietTimes.set(source, { timer, said: new Set(messages.map(textOf)), waiting })
    this.add(messages)
  }

  /** The last message speaks for all, with the titles of the others below it. */
  private add(messages: Message[]): void {
    const last = messages.at(-1)!
    const earlier = messages.slice(-1 - MOST_LISTED_TITLES, -1).map(({ title }) => `- ${title}`)
    const entry: ServiceNotification = {
      ...last,
      id: randomUUID(),
      body: [last.body, earlier.join('\n')].filter(Boolean).join('\n\n'),
      createdAt: new Date().toISOString(),
      seen: false,
      merged: messages.length - 1,
    }
    this.file.set([entry, ...this.file.value].slice(0, MOST_NOTIFICATIONS))
    this.announcements.tell({ notification: { notificationJson: JSON.stringify(entry) } })
  }
}

function textOf({ title, body }: Message): string {
  return `${title}\n${body}`
}

function readEntries(stored: unknown): ServiceNotification[] {
  if (!Array.isArray(stored) || !stored.every(isServiceNotification)) {
    throw new Error('This is no list of notifications.')
  }
  return stored
}
