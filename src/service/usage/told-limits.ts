import { isPlainRecord } from '../../domain/plain-record'
import { StateFile } from '../state/state-file'
import { arrayValue, numberValue } from '../state/value-readers'

/** A share of an agent's limit, and when it begins anew. */
export interface ToldLimit {
  windowMinutes: number
  usedPercent: number
  resetsAtMs: number
}

/** The limits that agents write down nowhere and tell only to those who listen. They outlive the service. */
export class ToldLimits {
  private readonly file: StateFile<Record<string, ToldLimit[]>>

  constructor(path: string) {
    this.file = new StateFile(path, {}, readLimits)
  }

  note(kind: string, limits: ToldLimit[]): void {
    this.file.set({ ...this.file.value, [kind]: limits })
  }

  /** Without those whose time has passed. */
  of(kind: string): ToldLimit[] {
    return (this.file.value[kind] ?? []).filter(({ resetsAtMs }) => resetsAtMs > Date.now())
  }

  finish(): Promise<void> {
    return this.file.finish()
  }
}

function readLimits(stored: unknown): Record<string, ToldLimit[]> {
  if (!isPlainRecord(stored)) throw new Error('The limits are no record.')
  const kinds = Object.entries(stored).map(([kind, limits]) => [
    kind,
    arrayValue(limits)
      .filter(isPlainRecord)
      .map(({ windowMinutes, usedPercent, resetsAtMs }) => ({
        windowMinutes: numberValue(windowMinutes),
        usedPercent: numberValue(usedPercent),
        resetsAtMs: numberValue(resetsAtMs),
      })),
  ])
  return Object.fromEntries(kinds)
}
