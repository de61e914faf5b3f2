import type { AppWindow } from './app-window'
import type { Services } from './messages/connection'
import { changeSharedSetup, findPage } from './window/window-page'

export interface Caller {
  page: number
  window: AppWindow
}

type Work = (from: Caller, ...args: unknown[]) => unknown

const answers = new Map<string, Work>()
const hearers = new Map<string, Work>()
const presets: Record<string, unknown> = {}

/** Answers the requests of window pages on one channel. */
export function answer(channel: string, work: Work): void {
  answers.set(channel, work)
}

/** Hears the notices of window pages on one channel; they get no reply. */
export function hear(channel: string, work: (from: Caller, ...args: unknown[]) => void): void {
  hearers.set(channel, work)
}

/** Reaches the document that a page shows now. While it loads or closes, the value is dropped. */
export function push(page: number, channel: string, value?: unknown): void {
  findPage(({ number }) => number === page)?.tell(channel, value)
}

/** The same, but a page that has fallen behind gets only the newest value of each subject. */
export function pushNewest(page: number, channel: string, subject: string, value: unknown): void {
  findPage(({ number }) => number === page)?.tellNewest(channel, subject, value)
}

/** Values that every window page has before its first script. */
export function preset(values: Record<string, unknown>): void {
  Object.assign(presets, values)
  changeSharedSetup({ presets })
}

export function servicesFor(window: AppWindow): Services {
  const caller = () => ({ page: window.page, window })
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
