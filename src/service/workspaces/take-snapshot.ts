/*
 * Builds the one object that describes the current state to clients: workspaces, tabs and the
 * active view are derived from the layout, while the browser values arrive ready-made and pass
 * through unchanged.
 */
import type { ConnectionAttempt, ServiceSnapshot } from '../../domain/workspaces/snapshot'
import type { Layout } from './layout'
import { shownActiveView, shownTab, shownWorkspace } from './shown-records'

/** Everything that clients show of this machine, from memory alone: they ask several times a second. */
export function takeSnapshot(
  serviceId: string,
  layout: Layout,
  workbenchViewsJson: string[],
  browserSessionsJson: string[],
  browserProfilesJson: string,
  browserProfileLeasesJson: string,
  browserContinuationUnavailable: string,
  connectionAttempts: ConnectionAttempt[],
): ServiceSnapshot {
  // Nothing is awaited while this is built, so all parts taken from the layout show the same
  // moment.
  return {
    serviceId,
    workspaces: layout.record.workspaces.map(workspace => shownWorkspace(layout, workspace)),
    temporaryTabs: layout.tabsOf('').map(tab => shownTab(layout, tab)),
    activeView: shownActiveView(layout),
    activeBrowserId: layout.record.activeBrowserId,
    workbenchViewsJson,
    browserSessionsJson,
    browserProfilesJson,
    browserProfileLeasesJson,
    browserContinuationUnavailable,
    connectionAttempts,
  }
}
