import { useMemo } from 'react'
import { type BrowserProfiles, readBrowserProfiles } from '../../../domain/browser/browser-profiles'
import { t } from '../../../locales/i18n'
import { connectedServiceId } from '../../model/state/selectors'
import { shell, useShell } from '../../model/state/shell-store'

/** The browser profiles of the shown machine. */
export function useBrowserProfiles(): BrowserProfiles {
  const text = useShell(({ snapshot }) => snapshot?.browserProfilesJson)
  return useMemo(() => readBrowserProfiles(text), [text])
}

/** Changes the list for all clients, as it is at this moment. Rejects when another one was faster. */
export async function saveBrowserProfiles(
  change: (latest: BrowserProfiles) => Partial<BrowserProfiles>,
): Promise<void> {
  const { snapshot } = shell.getState()
  if (!snapshot) throw new Error(t('app.browser.connectToEditProfiles'))
  const latest = readBrowserProfiles(snapshot.browserProfilesJson)
  const changed = { ...latest, ...change(latest) }
  const saved = await quilfen.saveBrowserProfiles(snapshot.serviceId, changed, latest.revision)
  if (connectedServiceId(shell.getState()) === saved.serviceId) shell.setState({ snapshot: saved })
}
