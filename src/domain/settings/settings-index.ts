/*
 * Turns the list of setting ids into items that the search can find and that open the settings
 * dialog at the right place. The part of an id before the dot gives its tab, and the whole id
 * gives the keys of its texts. Items are built twice over from the catalogs: the shown language
 * supplies titles and subtitles, while both languages supply keywords.
 */
import { LANGUAGES } from '../localization/languages'
import { SETTINGS_TABS, type SettingsTab } from './settings-pages'

/** Every row of the settings dialog, by its tab and its own name. What stands here can be searched for. */
const SETTING_IDS = [
  'appearance.language',
  'appearance.color-theme',
  'appearance.app-scale',
  'appearance.interface-font',
  'appearance.interface-size',
  'appearance.editor-font',
  'appearance.editor-size',
  'appearance.editor-line-height',
  'customization.quota-indicator',
  'customization.quota-agent',
  'customization.quota-periods',
  'customization.quota-value',
  'customization.agents',
  'terminal.default-shell',
  'terminal.scrollback',
  'terminal.font',
  'terminal.font-size',
  'terminal.line-height',
  'terminal.cursor',
  'terminal.scroll-speed',
  'terminal.retain-sessions',
  'browser.agent-links',
  'browser.homepage',
  'browser.profiles',
  'browser.profile-network',
  'browser.profile-continuation',
  'browser.passwords',
  'browser.passkeys',
  'browser.history',
  'browser.clear-data',
  'transcribe.model',
  'transcribe.language',
  'transcribe.vocabulary',
  'transcribe.microphone',
  'transcribe.shortcut',
  'paths.file-links',
  'paths.localhost-routing',
  'alarms.task-done',
  'alarms.agent-done',
  'alarms.agent-attention',
  'alarms.quillfen-notifications',
  'alarms.delivery',
  'alarms.sound',
  'alarms.test',
  'shortcuts.keybindings',
  'connections.device-access',
  'connections.saved-servers',
  'connections.apple-sync',
  'application.usage-data',
  'application.file-access',
  'application.file-cache',
  'application.updates',
  'application.product-guide',
  'application.browser-guide',
  'application.terminate',
] as const satisfies readonly `${SettingsTab}.${string}`[]

/**
 * Derived from the list, so a new row there also extends the translation keys and the targets.
 */
export type SettingId = (typeof SETTING_IDS)[number]

/** Where the dialog opens, and the row that it points out. */
export interface SettingsTarget {
  tab: SettingsTab
  /**
   * Null opens the tab without pointing out a row.
   */
  settingId: SettingId | null
}

export const DEFAULT_SETTINGS_TARGET: SettingsTarget = { tab: 'appearance', settingId: null }

interface SettingsIndexRow {
  id: SettingId
  tab: SettingsTab
  /** Find the row in every language, and are never shown. */
  searchTerms?: string[]
}

/** The way out of a language that the user cannot read. */
const LANGUAGE_SEARCH_TERMS = [
  ...['language', '언어', '语言', '言語', 'idioma', 'langue', 'Sprache'],
  ...LANGUAGES.map(({ nativeName }) => nativeName),
]

/**
 * The cast holds because `satisfies` above makes each id start with a tab's name and a dot:
 * "terminal.font-size" gives "terminal". For the other rows the condition is false, and spreading
 * false adds no `searchTerms`.
 */
export const SETTINGS_INDEX: readonly SettingsIndexRow[] = SETTING_IDS.map(id => ({
  id,
  tab: id.split('.')[0] as SettingsTab,
  ...(id === 'appearance.language' && { searchTerms: LANGUAGE_SEARCH_TERMS }),
}))

/**
 * Ids keep their dot inside the key, as in "settings.rows.terminal.cursor.label".
 */
type Translate = (
  key:
    | 'settings.title'
    | `settings.tabs.${SettingsTab}`
    | `settings.rows.${SettingId}.${'label' | 'keywords'}`,
) => string

/**
 * Fits the search's own item type. Being commands, these are also found after the prefix ">".
 */
interface SettingsSearchItem {
  id: string
  kind: 'command'
  title: string
  subtitle: string
  keywords: string[]
  action: SettingsTarget
}

/** The tabs and then the offered rows, titled in the language of `translate`. English words find them, too. */
export function settingsSearchItems(
  translate: Translate,
  english: Translate,
  isOffered: (id: SettingId) => boolean,
): SettingsSearchItem[] {
  // Filtered once for both lists, so a row that isn't offered doesn't lead to its tab by its label
  // either.
  const offered = SETTINGS_INDEX.filter(({ id }) => isOffered(id))
  const settingsTitle = translate('settings.title')
  // The ids start with "settings:" here and "setting:" for rows, which keeps the two apart. A tab
  // takes on the labels of its rows, so searching for a row finds its tab as well.
  const tabs = SETTINGS_TABS.map(tab => ({
    id: `settings:${tab}`,
    title: translate(`settings.tabs.${tab}`),
    subtitle: settingsTitle,
    keywords: [
      english(`settings.tabs.${tab}`),
      'preferences',
      english('settings.title'),
      ...offered.filter(row => row.tab === tab).map(row => rowCopy(translate, row).label),
    ],
    action: { tab, settingId: null },
  }))
  const rows = offered.map(row => {
    const local = rowCopy(translate, row)
    const inEnglish = rowCopy(english, row)
    return {
      id: `setting:${row.id}`,
      title: local.label,
      subtitle: `${settingsTitle} › ${translate(`settings.tabs.${row.tab}`)}`,
      keywords: [...local.keywords, ...(row.searchTerms ?? []), inEnglish.label, ...inEnglish.keywords],
      action: { tab: row.tab, settingId: row.id },
    }
  })
  // The set keeps the first of equal keywords, so the order above survives. Both checks are exact:
  // a keyword that differs from the title only in case stays.
  return [...tabs, ...rows].map(item => ({
    ...item,
    kind: 'command',
    keywords: [...new Set(item.keywords)].filter(keyword => keyword !== item.title),
  }))
}

function rowCopy(translate: Translate, { id }: SettingsIndexRow): { label: string; keywords: string[] } {
  // Splitting an empty text still gives one empty keyword, and "a, ,b" gives a blank one. Trimming
  // first lets the filter below remove both.
  const keywords = translate(`settings.rows.${id}.keywords`).split(',')
  return {
    label: translate(`settings.rows.${id}.label`),
    keywords: keywords.map(keyword => keyword.trim()).filter(keyword => keyword !== ''),
  }
}
