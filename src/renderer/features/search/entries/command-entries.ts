/*
 * Turns commands, settings and agent management tabs into entries of one shape for the search to
 * rank. Each entry carries an action that says what choosing it does. Commands and agent tabs get
 * ids with their own prefix, so that equal names do not clash, while settings items bring their
 * own ids.
 */
import { settingsSearchItems } from '../../../../domain/settings/settings-index'
import { AGENT_MANAGEMENT_TABS } from '../../../../domain/settings/settings-pages'
import type { AppCommand, Keybindings } from '../../../../domain/shortcuts/command-registry'
import { englishT, type t } from '../../../../locales/i18n'
import { shortcutLabel } from '../../../kit/keys/shortcut-label'
import { isSettingOffered } from '../../settings/offered-settings'
import type { SearchEntry } from '../search-entry'

/** They choose by a number, or are what the user is doing already. */
const HIDDEN_SEARCH_COMMANDS = /^(?:(?:tab|agent)-\d|unified-search)$/

/** The commands, the tabs and rows of the settings, and the tabs of agent management. */
export function commandEntries(
  translate: typeof t,
  commands: readonly { command: AppCommand; label: string }[],
  keybindings: Keybindings,
): SearchEntry[] {
  // The hidden pattern must match the whole name and takes one digit: "tab-3" is left out, while
  // "tab-12" would be shown. Agent tabs also carry their englishT name as a keyword, so that name
  // finds them whatever language the title is in.
  return [
    ...commands
      .filter(({ command }) => !HIDDEN_SEARCH_COMMANDS.test(command))
      .map(
        ({ command, label }): SearchEntry => ({
          id: `command:${command}`,
          kind: 'command',
          title: label,
          subtitle: shortcutLabel(keybindings[command]),
          action: { type: 'command', command },
        }),
      ),
    ...settingsSearchItems(translate, englishT, isSettingOffered).map(
      (item): SearchEntry => ({ ...item, action: { type: 'settings', ...item.action } }),
    ),
    ...AGENT_MANAGEMENT_TABS.map(
      (tab): SearchEntry => ({
        id: `agents:${tab}`,
        kind: 'command',
        title: translate('shell.search.agentTab', { tab: translate(`agents.management.tabs.${tab}`) }),
        subtitle: translate('agents.management.title'),
        keywords: ['agent', tab, englishT(`agents.management.tabs.${tab}`)],
        action: { type: 'agents', tab },
      }),
    ),
  ]
}
