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
