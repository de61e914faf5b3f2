/**
 * Describes a service's settings and gives the least and most scrollback lines.
 */
export interface ServiceSettings {
  version: string
  shellPath: string
  scrollbackLines: number
  restartRequiredFields: string[]
  retainSessionsAfterLastDetach: boolean
}

export const SCROLLBACK_LINES = { least: 100, most: 100_000 }
