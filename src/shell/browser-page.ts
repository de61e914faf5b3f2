import type { BrowserLoadError } from '../domain/browser/browser-load-error'
import type { BrowserPermission, SiteCertificate } from '../domain/browser/site-info'
import type { LoginPopupChoice, LoginPopupModel } from '../domain/passwords/login-messages'
import type { AppWindow } from './app-window'
import type { Box } from './box'
import type { KeyRule } from './keys'
import type { Off, On } from './subscription'

/** Chromium lets no site share the screen. */
export type SiteRight = Exclude<BrowserPermission, 'screen'>

/** Applies to the documents that have this origin while the whole page has it, too. */
export interface SiteGrant {
  origin: string
  allow: readonly SiteRight[]
}

/** How the document of a page has been reached, as Chromium has seen it. */
export interface SiteConnection {
  url: string
  isSecure: boolean
  certificate: SiteCertificate | null
}

/** One load of a page's document, on its way to its one end. */
export interface Load {
  /** Chromium's `loaderId`. */
  readonly id: string
  /** Where it leads, and from `shown` on where it has led. */
  url: string
  phase: 'begun' | 'shown' | 'over' | 'failed' | 'replaced' | 'nothing came'
  /** Why there is no document. */
  failure?: BrowserLoadError
}

export type ScrollPhase = 'begins' | 'flings' | 'ends'

export type PageEvent =
  /** It has entered this phase. */
  | { type: 'load'; load: Readonly<Load> }
  /** The address has changed within the document. */
  | { type: 'moved'; url: string }
  | { type: 'found'; match: number; matches: number }
  /** The site can have been too busy to tell before its user has left it for something else. */
  | { type: 'key'; name: string; isLeft: boolean }
  | { type: 'focus' }
  | { type: 'devTools'; open: boolean }
  | { type: 'popup'; page: BrowserPage; url: string; inBackground: boolean }
  /** The reply comes back by the same name, to the very document that has spoken. */
  | { type: 'script'; name: string; value: unknown; top: boolean; reply: (value: unknown) => void }
  /** The fingers touch down, throw the page or lift. A stock Chromium does not tell; only tests do. */
  | { type: 'scroll'; phase: ScrollPhase }
  /** A site has asked for something, whether it may have it or not. */
  | { type: 'wants'; right: BrowserPermission }
  /** What the user has chosen in the login popup. */
  | { type: 'login'; choice: LoginPopupChoice }
  /** The site asks its user something, and does nothing else until it has an answer. */
  | { type: 'dialog'; on: boolean }
  /** It goes somewhere, if only to write a letter. Whatever was on its way does not come any more. */
  | { type: 'leaving' }
  | { type: 'gone'; crashed: boolean }

export interface BrowserPageState {
  url: string
  title: string
  loading: boolean
  back: boolean
  forward: boolean
  focused: boolean
  devTools: boolean
  dialog: boolean
  zoom: number
  gone: boolean
  /** Why there is nothing from `url`. */
  failure: BrowserLoadError | null
}

/** The site in a browser pane. */
export interface BrowserPage {
  readonly id: number
  readonly window: AppWindow
  readonly partition: string
  readonly state: Readonly<BrowserPageState>
  /** Null when nobody has seen the document come. */
  readonly connection: SiteConnection | null
  place(box: Box): void
  /** The page takes the box of a CSS anchor in the window's page, whenever there is one of this name. */
  follow(anchor: string): void
  show(on: boolean): void
  /** Keeps a hidden page painting until the returned function is called. */
  keepPainting(): Off
  focus(): void
  close(): void
  /** Answers the end of that load; nothing when the page has only scrolled. */
  load(url: string): Promise<Readonly<Load> | undefined>
  go(step: -1 | 1): void
  reload(fresh?: boolean): void
  /** Marks a text in the page; '' ends the search. */
  find(text: string, options?: { backwards?: boolean; next?: boolean }): void
  /** Holds for all documents of this page, and for no other page. */
  setZoom(factor: number): void
  magnify(factor: number): void
  /** Shows a picture for screens of twice the density in the bottom left corner, until the next document comes. */
  showCard(picture: string | null): void
  /** Saved logins above the page, where no site can read or press them. The same popup takes a new model and box. */
  showLogins(model: LoginPopupModel, box: Box): void
  showLoginError(text: string): void
  hideLogins(): void
  toggleDevTools(): Promise<boolean>
  /** Null when the page has not drawn itself in time. */
  picture(options?: { area?: Box; longestEdge?: number; limitMs?: number }): Promise<Uint8Array | null>
  /** All that is in view, so small that it only serves to compare. A page that is hidden has to be kept painting. */
  glimpse(): Promise<Uint8Array | null>
  rules(rules: { keys?: KeyRule[]; grants?: SiteGrant[] }): void
  /** Sends a value to the page's script in all documents. */
  tell(name: string, value: unknown): void
  /** The same for the page's own document alone. Settles when that has heard it, or has gone. */
  tellTop(name: string, value: unknown): Promise<void>
  events: On<PageEvent>
}
