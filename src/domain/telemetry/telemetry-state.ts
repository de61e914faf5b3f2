import { isPlainRecord } from '../plain-record'
import { isUuid } from '../uuid'
import type { TelemetryStatus } from './telemetry-status'

/** Raised when the notice asks for more, so that everybody is asked again. */
const TELEMETRY_NOTICE_VERSION = 1

const ACTIVITY_INTERVAL_MS = 24 * 60 * 60 * 1000

/** What the user has decided, and what has been reported since. */
export interface TelemetryState {
  consent: TelemetryStatus['consent']
  /** Of the notice that the user has answered. */
  noticeVersion: number
  /** Random, made at the first yes, and kept over a later no. */
  installationId: string | null
  decidedAt: string | null
  lastActiveAt: string | null
  /** The application's version at the last report, or at the last no. */
  lastVersion: string | null
}

const UNDECIDED: TelemetryState = {
  consent: 'undecided',
  noticeVersion: TELEMETRY_NOTICE_VERSION,
  installationId: null,
  decidedAt: null,
  lastActiveAt: null,
  lastVersion: null,
}

/** Reads a stored record. Whoever has no valid decision in it is asked again. */
export function telemetryStateFrom(value: unknown): TelemetryState {
  if (!isPlainRecord(value)) return UNDECIDED
  const { consent, noticeVersion, installationId, lastVersion } = value
  if (consent !== 'granted' && consent !== 'denied') return UNDECIDED
  if (noticeVersion !== TELEMETRY_NOTICE_VERSION) return UNDECIDED
  if (installationId !== null && !isUuid(installationId)) return UNDECIDED
  if (consent === 'granted' && installationId === null) return UNDECIDED
  return {
    consent,
    noticeVersion,
    installationId,
    decidedAt: timeOrNull(value.decidedAt),
    lastActiveAt: timeOrNull(value.lastActiveAt),
    lastVersion: typeof lastVersion === 'string' ? lastVersion : null,
  }
}

/** The record after an answer. Whoever says yes for the first time gets the new id. */
export function withTelemetryConsent(
  state: TelemetryState,
  consent: 'granted' | 'denied',
  newId: string,
  version: string,
  now: Date,
): TelemetryState {
  const decided = { ...state, noticeVersion: TELEMETRY_NOTICE_VERSION, decidedAt: now.toISOString() }
  return consent === 'granted'
    ? { ...decided, consent, installationId: state.installationId ?? newId }
    : { ...decided, consent, lastActiveAt: null, lastVersion: version }
}

/** At most once a day. A time in the future, left by a wrong clock, holds until it has passed. */
export function isActivityDue(lastActiveAt: string | null, now: Date): boolean {
  return now.getTime() - (lastActiveAt ? Date.parse(lastActiveAt) : 0) >= ACTIVITY_INTERVAL_MS
}

function timeOrNull(value: unknown): string | null {
  return typeof value === 'string' && !Number.isNaN(Date.parse(value)) ? value : null
}
