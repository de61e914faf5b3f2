/** The strokes that the script in every frame looks for, in lower case. */
export interface FrameSetup {
  /** Taken before a frame inside a window's page sees them, with the names they are reported by. */
  taken: Record<string, string>
  /** Strokes of the menu bar, which act only on presses that everybody has left alone. */
  menu: string[]
}

/** What the script in a frame tells the shell. */
export type FrameReport =
  | { type: 'taken'; name: string; heard?: HeardCounts }
  | { type: 'menu'; stroke: string }
  | { type: 'modifier'; press: boolean; key: string }
  | { type: 'focus'; on: boolean }
  | { type: 'press' }
  | { type: 'pointer' }
  | HeldReport

/** How much documents have told of: keys that they have held back by their own names, and strokes. */
export type HeardCounts = Record<string, number>

/** What a page is lent the user's keyboard for: an agent presses something there, or types. */
export type KeyboardLoan = 'press' | 'typing'

/** Who has acted in a page last, or led it to an address. */
export type PageUser = 'user' | 'agent'

/** A key that the user has pressed or released while an agent had the keyboard. */
export interface HeldKey {
  type: 'keydown' | 'keyup'
  key: string
  code: string
  keyCode: number
  location: number
  modifiers: number
  repeat: boolean
  /** Milliseconds since 1970; 0 if it was typed again, and came to something else that its user had pressed meanwhile. */
  time: number
  /** The window has it in place of a site. */
  isForSite: boolean
}

export interface HeldReport {
  type: 'held'
  key: HeldKey
  /** How many the document has held so far, by its own name. */
  document: string
  count: number
}
