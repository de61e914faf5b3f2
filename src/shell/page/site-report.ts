import type { FrameReport } from './frame-report'

/** What the script in a site's documents tells the shell. */
export type SiteReport =
  | FrameReport
  | { type: 'title'; title: string }
  | { type: 'found'; match: number; matches: number }
  /** A message of the page script that the core has given. */
  | { type: 'script'; name: string; value: unknown }
