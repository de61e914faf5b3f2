/** Of a text in UTF-8. */
export const MAX_RECOVERY_BYTES = 10 * 2 ** 20

/** Unsaved text, kept on this computer so that it outlives a crash. */
export interface DocumentRecoveryEntry {
  /** The machine and the workspace. */
  scope: string
  path: string
  text: string
  /** The revision of the file that the text was edited from. */
  baseRevision: string
  /** In Unix milliseconds. */
  recordedAt: number
}

/** Where a text is unsaved. */
export interface UnsavedPlace {
  scope: string
  path: string
  /** Whether another open window works on it. */
  isElsewhere: boolean
}
