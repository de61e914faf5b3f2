import type { LoginPopupChoice, LoginPopupModel } from '../../domain/passwords/login-messages'
import type { Box } from '../box'
import type { SiteStanding } from './site-gate'

/** How the window's page shows a browser page. */
export interface SiteStyle {
  /** In window pixels, for as long as the anchor is not in the page. */
  box?: Box
  /** The CSS anchor whose box the browser page follows. */
  anchor?: string
  shown?: boolean
  /** Hidden, and yet drawing. */
  painting?: boolean
}

/** What the window's page knows of a site's standing. */
export type SitePlace = Pick<SiteStanding, 'isShown' | 'keyboard'>

/** Whoever in a browser page asks a server for something. */
export interface SiteCaller {
  /** Of the page, and of all that frames around the caller may show. One is empty when it is not known, or was left. */
  origins: string[]
  /** Of the whole page, which is to come. */
  isPage: boolean
}

/** What the core asks of a browser page's element. */
export interface SiteActions {
  standing(): SitePlace
  style(style: SiteStyle): void
  /** Settles when the user's keyboard is there, or stays elsewhere. */
  focus(): Promise<void>
  /** Gives the site the keyboard for a moment, without a sign to the page around it. */
  borrowKeyboard(areKeysAdrift: boolean): Promise<void>
  returnKeyboard(): Promise<void>
  /** The user has pressed something in the site, and the keyboard returns nowhere else. False if they have left it since. */
  keepKeyboard(pressedAt: number): boolean
  /** The user has pressed something in the site. */
  notePress(pressedAt: number): void
  /** Takes the user's own keyboard away for a moment. False if they have left the site since. */
  withholdKeyboard(): boolean
  /** Gives it back, unless they have turned elsewhere. Whether the site has it then. */
  restoreKeyboard(): Promise<boolean>
  /** The site has the keyboard, which Chromium tells the page around it only in passing. */
  noteKeyboard(): void
  /** Asks the user whether the site may save more files than they have pressed for. Nothing when it goes meanwhile. */
  askForDownloads(origin: string): Promise<boolean | undefined>
  /** In the same way, whether it may call the programs of their computer. */
  askForPrograms(origin: string): Promise<boolean | undefined>
  /** The method of the request that has brought the present document. One that a service worker gave has none. */
  askedBy(): string
  /** Asks the user whether a form may be sent a second time. */
  askToSendAgain(): Promise<boolean | undefined>
  reload(): void
  zoom(factor: number): void
  card(picture: string | null): void
  clearCache(): Promise<void>
  /** Above the page, in its own box. */
  showLogins(model: LoginPopupModel, box: Box): void
  showLoginError(text: string): void
  hideLogins(): void
  /** Answers a wish, and settles when Chromium has acted on it. */
  decide(wish: number, isAllowed: boolean): Promise<void>
  /** Settles when Chromium has done what it was asked so far, and has told what has happened. */
  catchUp(): Promise<void>
  /** Whether the newest load has brought no document. */
  hasAborted(): Promise<boolean>
  /** Who is asking for this unencrypted address just now. */
  callersOf(method: string, url: string): Promise<SiteCaller[]>
  close(): void
}

export interface SiteLogin {
  username: string
  password: string
}

/** A document of the site asks for a device, and waits for the answer. */
export interface SiteWish {
  /** Names it in the answer. */
  number: number
  origin: string
  /** Whether the document has the origin of the whole page. */
  isOfTop: boolean
}

/** A site opens another page. */
export interface SitePopup {
  url: string
  disposition: string
  place: SitePlace
}

export interface Spot {
  x: number
  y: number
}

/** Something that the user does with a button of the pointer, and where in the site. */
export interface PointerPress extends Spot {
  button: number
  modifiers: number
}

/** What the window's page reports of a browser page in it. */
export type SiteNotice =
  | { type: 'aborted'; url: string; code: number; reason: string }
  /** The site waits for its user to answer a dialog. */
  | { type: 'dialog'; on: boolean }
  /** The site has closed itself. */
  | { type: 'closed' }
  /** The user has dropped files of this window on the site. */
  | { type: 'files'; paths: string[]; x: number; y: number }
  /** The user has pressed the element instead of the site in it, or let go of it there. */
  | ({ type: 'press'; step: 'mousePressed' | 'mouseReleased' } & PointerPress)
  /**
   * A button has been let go of elsewhere in the window that was not pressed there. If it was not pressed in the site either, a
   * list of that has kept the press, and closed, and it is for what lies there.
   */
  | ({ type: 'let-go'; lostPress?: Spot } & PointerPress)
  | ({ type: 'wish' } & SiteWish)
  | { type: 'download'; wish: number; place: SitePlace }
  | { type: 'login'; choice: LoginPopupChoice }
