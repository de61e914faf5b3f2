import { useMemo } from 'react'
import { type BrowserProfiles, readBrowserProfiles } from '../../../domain/browser/browser-profiles'
import { useShell } from '../../model/state/shell-store'

/** Those of the shown machine. */
export function useBrowserProfiles(): BrowserProfiles {
  const text = useShell(({ snapshot }) => snapshot?.browserProfilesJson)
  return useMemo(() => readBrowserProfiles(text), [text])
}
