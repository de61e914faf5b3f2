import type { PushChannel } from '../domain/channels/channel'
import type { AppWindow, WindowRole } from './app-window'
import type { Services } from './messages/connection'
import { changeSharedSetup, findPage } from './window/window-page'

export interface Caller {
  windowId: number
  window: AppWindow
}

type Work = (from: Caller, ...args: unknown[]) => unknown

/** The windows whose pages may use a channel, and what the others are told. */
export interface Audience {
  roles: readonly WindowRole[]
  refusal?: string
}

const MAIN_WINDOWS: Audience = { roles: ['main'] }

const answers = new Map<string, Work>()
const hearers = new Map<string, Work>()
const presets: Record<string, unknown> = {}

/** Answers the requests of window pages on one channel. */
export function answer(channel: string, work: Work, audience = MAIN_WINDOWS): void {
  answers.set(channel, onlyFor(audience, channel, work))
}

/** Hears the notices of window pages on one channel; they get no reply. */
export function hear(
  channel: string,
  work: (from: Caller, ...args: unknown[]) => void,
  audience = MAIN_WINDOWS,
): void {
  hearers.set(channel, onlyFor(audience, channel, work))
}

function onlyFor({ roles, refusal }: Audience, channel: string, work: Work): Work {
  return (from, ...args) => {
    if (roles.includes(from.window.role)) return work(from, ...args)
    throw new Error(refusal ?? `The channel "${channel}" is not meant for this window.`)
  }
}

/** Reaches the document that a page shows now. While it loads or closes, the value is dropped. */
export function push(windowId: number, channel: PushChannel<void>): void
export function push<Value>(windowId: number, channel: PushChannel<Value>, value: NoInfer<Value>): void
export function push(windowId: number, { name }: PushChannel<unknown>, value?: unknown): void {
  findPage(({ number }) => number === windowId)?.tell(name, value)
}

/** The same, but a page that has fallen behind gets only the newest value of each subject. */
export function pushNewest<Value>(
  windowId: number,
  { name }: PushChannel<Value>,
  subject: string,
  value: NoInfer<Value>,
): void {
  findPage(({ number }) => number === windowId)?.tellNewest(name, subject, value)
}

/** Values that every window page has before its first script. */
export function preset(values: Record<string, unknown>): void {
  Object.assign(presets, values)
  changeSharedSetup({ presets })
}

export function servicesFor(window: AppWindow): Services {
  const caller = () => ({ windowId: window.windowId, window })
  return {
    answer(channel, args) {
      const work = answers.get(channel)
      if (!work) throw new Error(`Nothing answers "${channel}".`)
      return work(caller(), ...args)
    },
    async hear(channel, args) {
      try {
        await hearers.get(channel)?.(caller(), ...args)
      } catch (error) {
        // Nobody waits for an answer who could show it.
        console.error(`The notice "${channel}" failed`, error)
      }
    },
  }
}
