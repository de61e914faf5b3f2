import type { Off } from '../subscription'
import './page-shell'

/** The values that the core has preset, always the latest ones. */
export const presets: Readonly<Record<string, unknown>> = pageShell.presets

/** Sends a request to the core and gives its reply. */
export function ask(channel: string, ...args: unknown[]): Promise<unknown> {
  return pageShell.ask(channel, ...args)
}

/** Sends a notice to the core. */
export function tell(channel: string, ...args: unknown[]): void {
  pageShell.tell(channel, ...args)
}

/** Listens to what the core pushes on a channel. */
export function on(channel: string, listener: (value: unknown) => void): Off {
  return pageShell.on(channel, listener)
}
