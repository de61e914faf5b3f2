/** A longer recording ends by itself. */
export const TRANSCRIPTION_MAX_RECORDING_MS = 600_000
export const TRANSCRIPTION_REMINDER_MS = 180_000
export const TRANSCRIPTION_ENDING_SOON_MS = 540_000
export const TRANSCRIPTION_REMINDER_VISIBLE_MS = 6000

export type RecordingNotice = 'reminder' | 'ending-soon' | 'limit-reached'

/** What the user is told about the limit after this much of a recording. */
export function transcriptionRecordingNotice(elapsedMs: number): RecordingNotice | null {
  if (elapsedMs >= TRANSCRIPTION_MAX_RECORDING_MS) return 'limit-reached'
  if (elapsedMs >= TRANSCRIPTION_ENDING_SOON_MS) return 'ending-soon'
  const isReminderDue =
    elapsedMs >= TRANSCRIPTION_REMINDER_MS &&
    elapsedMs % TRANSCRIPTION_REMINDER_MS < TRANSCRIPTION_REMINDER_VISIBLE_MS
  return isReminderDue ? 'reminder' : null
}

/** Such as "0:07". */
export function formatTranscriptionElapsed(elapsedMs: number): string {
  const withinLimit = Math.min(Math.max(0, elapsedMs), TRANSCRIPTION_MAX_RECORDING_MS)
  const seconds = Math.floor(withinLimit / 1000)
  return `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`
}
