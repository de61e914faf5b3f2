/*
 * Answers the requests that create, rename, move and reorder workspaces, and those that note what
 * the user looks at. Input is checked first, and the changes then go through the shared layout:
 * `change` for the list of workspaces, `remember` for the active view and browser. A handler that
 * has to wait for the disk or a terminal reads the layout only after the wait, so it does not
 * write back an old state.
 */
import { randomUUID } from 'node:crypto'
import { placeBeside } from '../../domain/workspaces/place-beside'
import { cleanPath } from '../files/clean-path'
import { isFolderThere, requireFolder } from '../files/require-folder'
import { invalidArgument, staleRevision } from '../requests/failure'
import type { RequestHandlers } from '../requests/requests'
import { requireStorable } from '../state/require-storable'
import type { Terminals } from '../terminals/terminals'
import type { Layout } from './layout'
import type { WorkspaceLayout } from './layout-record'
import { newTab } from './new-tab'
import { shownWorkspace } from './shown-records'

const LONGEST_LABEL = 120
const LONGEST_ID_BYTES = 1024

export function workspaceRequests(layout: Layout, terminals: Terminals) {
  const replace = (changed: WorkspaceLayout) => {
    const { workspaces } = layout.record
    // Keeps the order of the list. An id that is not in it would change nothing, so callers begin
    // with a workspace that the layout has just given them.
    layout.change({ workspaces: workspaces.map(other => (other.id === changed.id ? changed : other)) })
    return { workspace: shownWorkspace(layout, changed) }
  }

  return {
    createWorkspace({ rootPath, label, rows, columns }) {
      // Label and path are checked before the terminal starts, so a bad request leaves no process
      // behind.
      const workspace = { id: randomUUID(), label: requireLabel(label), rootPath: cleanPath(rootPath) }
      return terminals.start(workspace.rootPath, rows, columns, pane => {
        // The list is read inside the callback, so workspaces added during the start are kept. The
        // workspace comes before the tab that refers to it.
        layout.change({ workspaces: [...layout.record.workspaces, workspace] })
        layout.addTab(newTab(workspace.id, pane), pane)
        return { workspace: shownWorkspace(layout, workspace) }
      })
    },

    async getWorkspaceDirectory({ workspaceId }) {
      const { rootPath } = layout.workspace(workspaceId)
      return { workspaceDirectory: { rootPath, available: await isFolderThere(rootPath) } }
    },

    /** Terminals that run already stay where they are. */
    async reassignWorkspaceDirectory({ workspaceId, expectedRootPath, rootPath }) {
      const folder = cleanPath(rootPath)
      await requireFolder(folder)
      // Read after the folder check, with no further wait before `replace`, so the comparison with
      // `expectedRootPath` holds for what is replaced.
      const workspace = layout.workspace(workspaceId)
      if (workspace.rootPath !== expectedRootPath) throw staleRevision()
      return replace({ ...workspace, rootPath: folder })
    },

    renameWorkspace({ workspaceId, label }) {
      return replace({ ...layout.workspace(workspaceId), label: requireLabel(label) })
    },

    reorderWorkspace({ workspaceId, targetWorkspaceId, before }) {
      const workspace = layout.workspace(workspaceId)
      const target = layout.workspace(targetWorkspaceId)
      layout.change({ workspaces: placeBeside(layout.record.workspaces, workspace, target.id, before) })
    },

    setActiveView({ workspaceId, sessionTabId, paneId }, { connection }) {
      // Unlike the tab and the pane, the workspace is not looked up here, so its id is at least
      // limited before it is remembered.
      requireStorable('the id of the workspace', workspaceId, LONGEST_ID_BYTES)
      layout.tab(sessionTabId)
      layout.pane(paneId)
      connection.usedAt = performance.now()
      // One thing has the user's attention at a time.
      layout.remember({ activeView: { workspaceId, sessionTabId, paneId }, activeBrowserId: '' })
    },

    focusBrowserSession({ browserId }, { connection }) {
      requireStorable('the id of the browser', browserId, LONGEST_ID_BYTES)
      connection.usedAt = performance.now()
      layout.remember({ activeBrowserId: browserId })
    },
  } satisfies Partial<RequestHandlers>
}

function requireLabel(label: string): string {
  // Spreading counts code points, not UTF-16 units: an emoji such as 😀 counts as 1, though its
  // `length` is 2.
  const length = [...label].length
  if (length < 1 || length > LONGEST_LABEL) {
    throw invalidArgument(`The label of a workspace must have 1 to ${LONGEST_LABEL} characters.`)
  }
  return label
}
