import { readsAlike } from '../../../../domain/comparable-text'
import type { t } from '../../../../locales/i18n'
import type { MachineChoice } from '../../machines/machine-choices'
import type { SearchEntry } from '../search-entry'

export function serverEntry(
  translate: typeof t,
  { id, name, detail, keywords }: MachineChoice,
  isConnected: boolean,
): SearchEntry {
  return {
    id: `server:${id}`,
    kind: 'server',
    title: name,
    subtitle: isConnected ? translate('shell.search.serverConnected', { detail }) : detail,
    keywords,
    local: isConnected,
    action: { type: 'server', id },
  }
}

/**
 * Another machine whose name was typed stands above what the shown one calls the same: any program there names its own
 * terminal, and the next password would go to it.
 */
export function typedServer(entries: readonly SearchEntry[], text: string): SearchEntry | undefined {
  return entries.find(({ kind, title, local }) => kind === 'server' && !local && readsAlike(title, text))
}
