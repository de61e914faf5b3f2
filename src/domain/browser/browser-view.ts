import type { ZoomOverviewGeometry } from './zoom-overview'

/** A pane's rectangle in the window's page. */
export interface BrowserBounds {
  x: number
  y: number
  width: number
  height: number
}

/** What a pane starts from, whether its page is new or has been there before. */
export interface BrowserViewSnapshot {
  url: string
  /**
   * The address of the tab's record that the page has been led to, for as long as it has gone nowhere by itself or by
   * its user. A site may have sent it on to `url`. A pane that finds its own address here has nothing to load.
   */
  followedURL: string | null
  loading: boolean
  canGoBack: boolean
  canGoForward: boolean
  devToolsOpen: boolean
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
}

/** Something has happened in the page of the pane with this id. */
export type BrowserViewEvent = { id: string } & (
  | { type: 'focused' }
  | { type: 'close-requested' }
  | { type: 'close-find-requested' }
  | { type: 'find-requested' }
  | { type: 'address-focus-requested' }
  | { type: 'find-result'; activeMatchOrdinal: number; matches: number }
  | { type: 'open-requested'; url: string; childId: string; inBackground: boolean }
  | { type: 'loading'; loading: boolean }
  | {
      type: 'navigated'
      url: string
      canGoBack: boolean
      canGoForward: boolean
      devToolsOpen: boolean
      /** The page was led here by the tab's record, which therefore stays as it is. */
      followed: boolean
    }
  | { type: 'load-error'; code: number; description: string; url: string; followed: boolean }
  | { type: 'devtools-changed'; open: boolean }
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
