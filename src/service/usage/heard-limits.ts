/*
 * Keeps the latest limit windows of each kind of agent in memory and in a state file. A new report
 * replaces all that its kind told before, and stored content passes through `readLimits` on its
 * way in. Windows whose time has passed are kept too, so whoever reads `latest` must sort them
 * out.
 */
import { isDeepStrictEqual } from 'node:util'
import { fieldsOf, isPlainRecord } from '../../domain/plain-record'
import { StateFile } from '../state/state-file'
import { arrayValue, numberValue, stringValue } from '../state/value-readers'
import type { ToldLimits, ToldWindow } from './usage-notes'

/** By agents' kinds, the limits that they write down nowhere and tell only to those who listen. */
export class HeardLimits {
  private readonly file: StateFile<Record<string, ToldLimits>>

  constructor(path: string) {
    this.file = new StateFile(path, {}, readLimits)
  }

  get latest(): Readonly<Record<string, ToldLimits>> {
    return this.file.value
  }

  note(kind: string, windows: ToldWindow[]): void {
    // Compared before the value is replaced, or nothing would look new. `toldAtMs` moves on in
    // memory at every call, but the file hears of a change only when the windows differ, so the
    // stored time may lag behind.
    const isNews = !isDeepStrictEqual(windows, this.latest[kind]?.windows)
    this.file.value = { ...this.latest, [kind]: { toldAtMs: Date.now(), windows } }
    // A status line repeats them several times a second while its agent works.
    if (isNews) this.file.changed()
  }

  finish(): Promise<void> {
    return this.file.finish()
  }
}

function readLimits(stored: unknown): Record<string, ToldLimits> {
  if (!isPlainRecord(stored)) throw new Error('The limits are no record.')
  const kinds = Object.entries(stored).map(([kind, told]) => {
    const { toldAtMs, windows } = fieldsOf(told)
    return [kind, { toldAtMs: numberValue(toldAtMs), windows: arrayValue(windows).map(readWindow) }]
  })
  return Object.fromEntries(kinds)
}

function readWindow(stored: unknown): ToldWindow {
  const { windowMinutes, usedPercent, resetsAtMs, scope } = fieldsOf(stored)
  return {
    windowMinutes: numberValue(windowMinutes),
    usedPercent: numberValue(usedPercent),
    resetsAtMs: numberValue(resetsAtMs),
    scope: stringValue(scope),
  }
}
