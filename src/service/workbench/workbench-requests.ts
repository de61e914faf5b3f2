/*
 * Saves a client's workbench view and announces the change only if that did not throw. The
 * snapshot is taken after the save, so the answer holds the new revision.
 */
import type { ServiceSnapshot } from '../../domain/workspaces/snapshot'
import type { Announcements } from '../connections/announcements'
import type { RequestHandlers } from '../requests/requests'
import type { WorkbenchViews } from './workbench-views'

export function workbenchRequests(
  views: WorkbenchViews,
  announcements: Announcements,
  snapshot: () => ServiceSnapshot,
) {
  return {
    saveWorkbenchView({ recordJson, expectedRevision }) {
      views.save(recordJson, expectedRevision)
      announcements.stateChanged()
      return { snapshot: snapshot() }
    },
  } satisfies Partial<RequestHandlers>
}
