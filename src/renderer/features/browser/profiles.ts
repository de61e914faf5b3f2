import { useMemo } from 'react'
import { type BrowserProfiles, readBrowserProfiles } from '../../../domain/browser/browser-profiles'
import { t } from '../../../locales/i18n'
import { connectedServiceId } from '../../model/state/selectors'
import { shell, useShell } from '../../model/state/shell-store'

/** Those of the shown machine. */
export function useBrowserProfiles(): BrowserProfiles {
  const text = useShell(({ snapshot }) => snapshot?.browserProfilesJson)
  return useMemo(() => readBrowserProfiles(text), [text])
}

/** Saves the whole list for all clients. Rejects when another one has changed it meanwhile. */
export async function saveBrowserProfiles(changed: Omit<BrowserProfiles, 'revision'>): Promise<void> {
  const { snapshot } = shell.getState()
  if (!snapshot) throw new Error(t('app.browser.connectToEditProfiles'))
  const { revision } = readBrowserProfiles(snapshot.browserProfilesJson)
  const saved = await quilfen.saveBrowserProfiles(snapshot.serviceId, { ...changed, revision }, revision)
  if (connectedServiceId(shell.getState()) === saved.serviceId) shell.setState({ snapshot: saved })
}
