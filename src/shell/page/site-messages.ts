/** How the window's page shows a browser page. */
export interface SiteStyle {
  /** In window pixels, for as long as the anchor is not in the page. */
  box?: { x: number; y: number; width: number; height: number }
  /** The CSS anchor whose box the browser page follows. */
  anchor?: string
  shown?: boolean
  /** Hidden, and yet drawing. */
  painting?: boolean
}

/** What the core asks of a browser page's element. */
export interface SiteActions {
  style(style: SiteStyle): void
  focus(): void
  reload(): void
  zoom(factor: number): void
  card(picture: string | null): void
  clear(what: 'cache' | 'site-data'): Promise<void>
  askForLogin(host: string): Promise<SiteLogin | undefined>
  close(): void
}

export interface SiteLogin {
  username: string
  password: string
}

/** What the window's page reports of a browser page in it. */
export type SiteNotice =
  | { type: 'aborted'; url: string; code: number; reason: string }
  /** The site has closed itself. */
  | { type: 'closed' }
  /** Without a key when the popup was refused. */
  | { type: 'popup'; key?: string; url: string; disposition: string }
