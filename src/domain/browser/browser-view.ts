import type { BrowserLoadError } from './browser-load-error'
import type { ZoomOverviewGeometry } from './zoom-overview'

/** A pane's rectangle in the window's page. */
export interface BrowserBounds {
  x: number
  y: number
  width: number
  height: number
}

/** What a pane draws of its page. */
export interface BrowserViewSnapshot {
  url: string
  loading: boolean
  canGoBack: boolean
  canGoForward: boolean
  devToolsOpen: boolean
  /** Why there is nothing from `url` to show. */
  loadError: BrowserLoadError | null
}

export interface BrowserDataSummary {
  cacheBytes: number
  cookieCount: number
  historyCount: number
}

export interface BrowserHistoryEntry {
  url: string
  title: string
  /** Milliseconds since 1970. */
  visitedAt: number
  /** The page came by itself, or its machine opened it. No typed name leads there because of that. */
  isUnasked?: boolean
}

/** Something has happened in the page of the pane with this id. */
export type BrowserViewEvent = { id: string } & (
  | { type: 'focused' }
  /** The user has pressed a key or a button there, and may be in a text by now, or no longer. */
  | { type: 'pressed'; isKey: boolean; isInText?: boolean }
  | { type: 'close-requested' }
  | { type: 'close-find-requested' }
  | { type: 'find-requested' }
  | { type: 'address-focus-requested' }
  | { type: 'find-result'; activeMatchOrdinal: number; matches: number }
  | { type: 'open-requested'; url: string; childId: string; inBackground: boolean }
  | { type: 'changed'; page: BrowserViewSnapshot }
  /** The site goes elsewhere than where its user wanted to go last. */
  | { type: 'led-away' }
  | { type: 'zoom-overview'; overview: ZoomOverviewGeometry }
  /** The user has taken the page over from its agent, or has handed it back. */
  | { type: 'agent-control'; paused: boolean }
  /** The agent has given these files to the page. */
  | { type: 'agent-upload'; files: { name: string; size: number }[] }
)

/** The CSS anchor that a pane gives to its viewport element. The page of that id follows its box in every frame. */
export function browserAnchor(browserId: string): string {
  return `--browser-${browserId}`
}
