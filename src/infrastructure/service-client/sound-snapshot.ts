import { readBrowserProfiles } from '../../domain/browser/browser-profiles'
import { readBrowserSessions } from '../../domain/browser/browser-session'
import { readBrowserProfileLeases } from '../../domain/browser/profile-lease'
import { readSplitTree } from '../../domain/workbench/read-layout'
import type { ServiceSnapshot, SessionTab, Workspace } from '../../domain/workspaces/snapshot'

/** Whoever reads its texts later relies on them, so those that hold no such record are left out. */
export function soundSnapshot(snapshot: ServiceSnapshot): ServiceSnapshot {
  const { browserSessionsJson, browserProfilesJson, browserProfileLeasesJson } = snapshot
  return {
    ...snapshot,
    workspaces: snapshot.workspaces.map(soundWorkspace),
    temporaryTabs: snapshot.temporaryTabs.map(soundTab),
    browserSessionsJson: browserSessionsJson.filter(text => isReadable(() => readBrowserSessions([text]))),
    browserProfilesJson: isReadable(() => readBrowserProfiles(browserProfilesJson))
      ? browserProfilesJson
      : '',
    browserProfileLeasesJson: isReadable(() => readBrowserProfileLeases(browserProfileLeasesJson))
      ? browserProfileLeasesJson
      : '',
  }
}

export function soundWorkspace(workspace: Workspace): Workspace {
  return { ...workspace, sessionTabs: workspace.sessionTabs.map(soundTab) }
}

export function soundTab(tab: SessionTab): SessionTab {
  return { ...tab, root: readSplitTree(tab.root) }
}

function isReadable(read: () => unknown): boolean {
  try {
    read()
    return true
  } catch {
    return false
  }
}
