/*
 * Reads and writes the one file that holds the consent, the installation id and the last reported
 * activity, passing each change through a fresh read.
 */
import { randomUUID } from 'node:crypto'
import {
  type TelemetryState,
  telemetryStateFrom,
  withTelemetryConsent,
} from '../../domain/telemetry/telemetry-state'
import { readIntactFile, writeStoreFile } from '../../infrastructure/store-file'

/** Keeps the user's decision about usage data. A damaged file counts as none. */
export class TelemetryStateStore {
  constructor(private readonly path: string) {}

  read(): TelemetryState {
    return telemetryStateFrom(readIntactFile(this.path))
  }

  /**
   * Offers a new id each time, but one already stored outlives a no and a later yes.
   */
  setConsent(consent: 'granted' | 'denied', currentVersion: string, now: Date): TelemetryState {
    return this.write(withTelemetryConsent(this.read(), consent, randomUUID(), currentVersion, now))
  }

  /**
   * Consent and id stay as stored.
   */
  recordActivity(lastActiveAt: string, lastVersion: string): void {
    this.write({ ...this.read(), lastActiveAt, lastVersion })
  }

  private write(state: TelemetryState): TelemetryState {
    writeStoreFile(this.path, state)
    return state
  }
}
