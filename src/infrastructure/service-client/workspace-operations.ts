/*
 * Builds the requests that read and change workspaces, tabs and panes over one service connection.
 * Closing takes two steps: a prepare call reads a confirmation, and the close call sends a
 * confirmationToken. Calls that depend on how a tab is laid out also send the
 * expectedLayoutVersion that the caller last knew. The functions keep no state of their own, so
 * ids, versions and tokens come from the caller each time.
 */
import { randomUUID } from 'node:crypto'
import type {
  DetachPaneInput,
  MergeSessionTabInput,
  MovePaneInput,
  ReorderSessionTabInput,
  ReorderWorkspaceInput,
  ResizeSplitInput,
} from '../../domain/channels/workspace-channels'
import type { SessionTab, SplitAxis } from '../../domain/workspaces/snapshot'
import type { ServiceConnection } from './service-connection'

/** Until the panes send their real sizes. */
export const NEW_TERMINAL_SIZE = { rows: 24, columns: 80 }

export function workspaceOperations(service: ServiceConnection) {
  return {
    getSnapshot: () => service.read({ getSnapshot: { afterEventSequence: 0 } }, 'snapshot'),

    // The spread puts rows 24 and columns 80 beside rootPath and label, since a new workspace has
    // no measured pane yet.
    createWorkspace: (rootPath: string, label: string) =>
      service.change({ createWorkspace: { rootPath, label, ...NEW_TERMINAL_SIZE } }, 'workspace'),
    getWorkspaceDirectory: (workspaceId: string) =>
      service.read({ getWorkspaceDirectory: { workspaceId } }, 'workspaceDirectory'),
    // Sends the old root along with the new one, so the request says which directory the caller
    // believed it was replacing.
    reassignWorkspaceDirectory: (workspaceId: string, expectedRootPath: string, rootPath: string) =>
      service.change(
        { reassignWorkspaceDirectory: { workspaceId, expectedRootPath, rootPath } },
        'workspace',
      ),
    renameWorkspace: (workspaceId: string, label: string) =>
      service.change({ renameWorkspace: { workspaceId, label } }, 'workspace'),
    reorderWorkspace: (input: ReorderWorkspaceInput) => service.perform({ reorderWorkspace: input }),
    // Changes nothing by itself and goes through read; it has to come before closeWorkspace.
    prepareCloseWorkspace: (workspaceId: string) =>
      service.read({ prepareCloseWorkspace: { workspaceId } }, 'closeWorkspaceConfirmation'),
    closeWorkspace: (workspaceId: string, confirmationToken: string) =>
      service.perform({ closeWorkspace: { workspaceId, confirmationToken } }),

    /** The temporary tabs belong to no workspace. */
    setActiveView: (workspaceId: string | null, sessionTabId: string, paneId: string) =>
      service.perform({ setActiveView: { workspaceId: workspaceId ?? '', sessionTabId, paneId } }),
    // The record travels as JSON text, so undefined properties are lost on the way. The expected
    // revision goes beside it, and the reply is a whole snapshot rather than the view alone.
    saveWorkbenchView: (record: object, expectedRevision: number) =>
      service.change(
        { saveWorkbenchView: { recordJson: JSON.stringify(record), expectedRevision } },
        'snapshot',
      ),

    createSessionTab: (workspaceId: string, workingDirectory: string) =>
      service.change(
        { createSessionTab: { workspaceId, workingDirectory, ...NEW_TERMINAL_SIZE } },
        'sessionTab',
      ),
    // The starting size is the entire request: a temporary tab is given neither a workspace nor a
    // working directory.
    createTemporaryTab: () => service.change({ createTemporaryTab: NEW_TERMINAL_SIZE }, 'sessionTab'),
    renameSessionTab: (sessionTabId: string, name: string) =>
      service.change({ renameSessionTab: { sessionTabId, name } }, 'sessionTab'),
    reorderSessionTab: (input: ReorderSessionTabInput) => service.perform({ reorderSessionTab: input }),
    mergeSessionTab: (input: MergeSessionTabInput) => service.perform({ mergeSessionTab: input }),
    // Pass the same layout version here and to closeSessionTab, so that both steps speak of one
    // layout.
    prepareCloseSessionTab: (sessionTabId: string, expectedLayoutVersion: string) =>
      service.read(
        { prepareCloseSessionTab: { sessionTabId, expectedLayoutVersion } },
        'closeSessionTabConfirmation',
      ),
    closeSessionTab: (sessionTabId: string, expectedLayoutVersion: string, confirmationToken: string) =>
      service.perform({ closeSessionTab: { sessionTabId, expectedLayoutVersion, confirmationToken } }),

    // No size is sent for the new pane, unlike when a tab is created; the reply is the whole tab
    // with its changed layout.
    splitPane: (paneId: string, axis: SplitAxis, expectedLayoutVersion: string) =>
      service.change({ splitPane: { paneId, axis, expectedLayoutVersion } }, 'sessionTab'),
    movePane: (input: MovePaneInput) => service.change({ movePane: input }, 'sessionTab'),
    // Names no reply field, unlike movePane, so the caller gets no updated tab from this call.
    detachPaneToTab: (input: DetachPaneInput) => service.perform({ detachPaneToTab: input }),
    resizeSplit: (input: ResizeSplitInput) => service.change({ resizeSplit: input }, 'sessionTab'),
    prepareClosePane: (paneId: string, expectedLayoutVersion: string) =>
      service.read({ prepareClosePane: { paneId, expectedLayoutVersion } }, 'closePaneConfirmation'),
    /** Undefined when the tab went with its last pane. */
    async closePane(
      paneId: string,
      expectedLayoutVersion: string,
      confirmationToken: string,
    ): Promise<SessionTab | undefined> {
      const body = { closePane: { paneId, expectedLayoutVersion, confirmationToken } }
      // Uses request directly and picks the field itself, because a reply without a tab is a
      // normal outcome here. The fresh UUID gives each call an id of its own.
      return (await service.request(body, randomUUID())).sessionTab
    },
  }
}
