import type { ShellWords } from '../page/dialog-model'
import type { MenuEntry } from '../page/menu-entry'

/** What a site's questions are drawn with. */
type SiteWords = Pick<
  ShellWords,
  'language' | 'ok' | 'cancel' | 'username' | 'password' | 'moreDownloads' | 'programs' | 'sendAgain'
>

/** What the shell gives to every document of a window before its first script, and again when it changes. */
export interface PageSetup {
  /** Where the page reaches the core. It holds the page's secret token. */
  address: string
  presets: Record<string, unknown>
  scale: number
  menus: MenuEntry[]
  words: SiteWords
  /** How many main windows are open. */
  mainWindows: number
}
