import { gt, valid } from 'semver'
import { isPlainRecord } from '../plain-record'

/** An update that the user has started. */
export type ApplicationUpdateState =
  | ({ phase: 'downloading'; version: string; percent: number } & DownloadProgress)
  | { phase: 'installing'; version: string }
  | { phase: 'failed'; version: string | null; message: string }

export interface DownloadProgress {
  /** In bytes, as is `total`. */
  transferred: number
  total: number
  bytesPerSecond: number
}

/** A newer version that waits for the user's decision. */
export interface UpdateNotice {
  version: string
  noticedAt: string
  seen: boolean
}

export interface UpdateNoticeChange {
  notice: UpdateNotice | null
  /** True in the one window that is to tell the user. */
  announce: boolean
}

/** What is kept between launches. A rule that changes nothing gives back the very same record. */
export interface UpdateRecord {
  /** The day of the last automatic check that succeeded, as `localDayKey` writes it. */
  lastAutomaticCheckDay: string | null
  skippedVersion: string | null
  notice: UpdateNotice | null
}

export const EMPTY_UPDATE_RECORD: UpdateRecord = {
  lastAutomaticCheckDay: null,
  skippedVersion: null,
  notice: null,
}

export function isFirstLaunchOfDay({ lastAutomaticCheckDay }: UpdateRecord, today: string): boolean {
  return lastAutomaticCheckDay !== today
}

/** A version is announced once, and never when the user has skipped it. */
export function recordAvailableVersion(
  record: UpdateRecord,
  version: string,
  now: Date,
): { record: UpdateRecord; announce: boolean } {
  if (version === record.skippedVersion || version === record.notice?.version) {
    return { record, announce: false }
  }
  const notice = { version, noticedAt: now.toISOString(), seen: false }
  return { record: { ...record, notice }, announce: true }
}

/** Drops a notice that the running version satisfies. */
export function clearInstalledNotice(record: UpdateRecord, runningVersion: string): UpdateRecord {
  const { notice } = record
  if (!notice) return record
  const areVersions = valid(notice.version) !== null && valid(runningVersion) !== null
  const isNewer = areVersions ? gt(notice.version, runningVersion) : notice.version !== runningVersion
  return isNewer ? record : dropNotice(record)
}

export function dropNotice(record: UpdateRecord): UpdateRecord {
  return record.notice ? { ...record, notice: null } : record
}

export function skipNoticedVersion(record: UpdateRecord): UpdateRecord {
  const { notice } = record
  return notice ? { ...record, skippedVersion: notice.version, notice: null } : record
}

export function markNoticeSeen(record: UpdateRecord): UpdateRecord {
  const { notice } = record
  return notice && !notice.seen ? { ...record, notice: { ...notice, seen: true } } : record
}

/** What is malformed counts as not there. That costs no more than another check. */
export function parseUpdateRecord(value: unknown): UpdateRecord {
  if (!isPlainRecord(value)) return EMPTY_UPDATE_RECORD
  const { lastAutomaticCheckDay: day, skippedVersion, notice } = value
  return {
    lastAutomaticCheckDay: typeof day === 'string' && /^\d{4}-\d{2}-\d{2}$/.test(day) ? day : null,
    skippedVersion: isShortText(skippedVersion) ? skippedVersion : null,
    notice: parseNotice(notice),
  }
}

function parseNotice(value: unknown): UpdateNotice | null {
  if (!isPlainRecord(value)) return null
  const { version, noticedAt, seen } = value
  const isNotice = isShortText(version) && isShortText(noticedAt) && typeof seen === 'boolean'
  return isNotice ? { version, noticedAt, seen } : null
}

function isShortText(value: unknown): value is string {
  return typeof value === 'string' && value.length >= 1 && value.length <= 64
}
