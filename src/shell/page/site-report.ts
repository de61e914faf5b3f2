import type { BrowserPermission } from '../../domain/browser/site-info'
import type { FrameReport } from './frame-report'
import type { CoveringErrand } from './site-gate'

/** Carries what a site asks for from its own world into ours, which hears it first and keeps it. */
export const WISH_EVENT = 'shell-wish'

/** Tells the site's own world that ours hears it from now on. In a popup the site can come first. */
export const HEARING_EVENT = 'shell-hearing'

/** Tells that a document has been opened anew. Comes to its navigation, which keeps its listeners then. */
export const OPENING_EVENT = 'shell-opening'

/** Tells our own world that the site has moved the focus. */
export const FOCUS_EVENT = 'shell-focus'

/** Gives our own world a page that the site has opened. */
export const OPENED_EVENT = 'shell-opened'

/** Brings the answer back. Who forges one is still refused by Chromium. */
export function answerEvent(question: number): string {
  return `${WISH_EVENT} ${question}`
}

/** A question to the user that only the shell answers. The site stands still meanwhile. */
export const PRINT_QUESTION = 'shell-print'

/** The same once more, when it has done all that comes before. */
export const PREPARED_QUESTION = 'shell-print-prepared'

/** What the script in a site's documents tells the shell. */
export type SiteReport =
  | FrameReport
  | { type: 'input'; input: UserInput }
  | { type: 'title'; title: string }
  /** Whether the page has the keyboard while nothing in it can hear a key. */
  | { type: 'deaf'; on: boolean }
  | { type: 'wants'; right: BrowserPermission }
  /** Chromium may have held it up for so long at most. */
  | { type: 'errand'; errand: CoveringErrand; question: number; heldMs: number }
  /** A message of the page script that the core has given. */
  | { type: 'script'; name: string; value: unknown }

/** The same, and that something in the document has got the keyboard. */
export type DocumentReport = SiteReport | { type: 'field' }

/** The shell has told the document which frame it is in. */
export interface SignedReport {
  frame: string
  report: DocumentReport
}

/** What one document of the page has of a text. */
export interface FoundText {
  matches: number
  /** Where to begin: at the mark that was there, or with what is seen. */
  first: number
}

/** What somebody has done to a document with mouse, wheel, finger or keys. */
export interface UserInput {
  type: 'mouseDown' | 'mouseWheel' | 'touchStart' | 'keyDown'
  /** Milliseconds since 1970. */
  time: number
  /** In the page; unknown for what happens in an embedded document. */
  position?: { x: number; y: number }
  key?: string
  /** Whether the user is in a text after it, if it tells. */
  isInText?: boolean
  /** As the protocol counts them: 1 Alt, 2 Control, 4 Meta, 8 Shift. */
  modifiers: number
}
