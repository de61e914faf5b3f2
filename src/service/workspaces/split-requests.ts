/*
 * Answers the requests that split, move, detach, merge or resize panes. The handlers look up the
 * panes and tabs concerned, passing along the layout version that the client expects, and then
 * give the layout a new tree or list of tabs to keep. Where terminals have work to do in between,
 * the version is passed once more afterwards, since the layout can change during the wait.
 */
import { randomUUID } from 'node:crypto'
import { findSplitNode, removeWorkbenchLeaf, withSplitRatio } from '../../domain/workbench/split-tree'
import { movePane, putBeside } from '../../domain/workspaces/move-pane'
import { placeBeside } from '../../domain/workspaces/place-beside'
import type { SplitAxis } from '../../domain/workspaces/snapshot'
import { entityNotFound, invalidArgument } from '../requests/failure'
import type { RequestHandlers } from '../requests/requests'
import type { ControlLeases } from '../terminals/control-leases'
import { requireSize } from '../terminals/require-size'
import type { Terminals } from '../terminals/terminals'
import { type Layout, requireRoom } from './layout'
import { newTab } from './new-tab'
import { shownTab } from './shown-records'

/** Changes of the trees in which panes stand. Nodes that survive keep their ids, by which clients compare trees. */
export function splitRequests(layout: Layout, terminals: Terminals, leases: ControlLeases) {
  return {
    splitPane({ paneId, axis, expectedLayoutVersion }) {
      requireAxis(axis)
      const { folder, rows, columns } = layout.pane(paneId)
      // The result is not needed. The call stands here so that an outdated version fails before a
      // terminal has been started for nothing.
      layout.tabWith(paneId, expectedLayoutVersion)
      return terminals.start(folder, rows, columns, pane => ({
        sessionTab: shownTab(layout, layout.splitPane(paneId, axis, pane, expectedLayoutVersion)),
      }))
    },

    movePane({ paneId, targetNodeId, axis, before, expectedLayoutVersion }) {
      requireAxis(axis)
      const tab = layout.tabWith(layout.pane(paneId).id, expectedLayoutVersion)
      // Only this tab's tree is rewritten below, so a target that stands in another tab counts as
      // not found.
      if (layout.tabWith(targetNodeId) !== tab) throw entityNotFound()
      const root = movePane(tab.root, paneId, { targetNodeId, axis, before, branchId: randomUUID() })
      if (!root) throw invalidArgument('A pane cannot be moved beside itself.')
      return { sessionTab: shownTab(layout, layout.changeTree(tab, root)) }
    },

    detachPaneToTab({ paneId, targetSessionTabId, before, expectedLayoutVersion }) {
      const pane = layout.pane(paneId)
      const tab = layout.tabWith(paneId, expectedLayoutVersion)
      const { id: targetId, workspaceId } = layout.tab(targetSessionTabId)
      const remaining = removeWorkbenchLeaf(tab.root, paneId)
      // Taken from the old tree, so the pane's node enters its new tab with the id it had. It must
      // be there, because the tab was found by this very pane.
      const root = findSplitNode(tab.root, paneId)!
      // Comes before `layout.record.tabs` is read below, so that the new list builds on the
      // shrunken tree instead of undoing it.
      if (remaining) layout.changeTree(tab, remaining)
      // A tab with only this pane is already what is asked for, and just moves.
      const detached = remaining ? { ...newTab(workspaceId, pane), root } : { ...tab, workspaceId }
      layout.change({ tabs: placeBeside(layout.record.tabs, detached, targetId, before) })
    },

    mergeSessionTab(body) {
      requireAxis(body.axis)
      const source = layout.tab(body.sourceSessionTabId, body.expectedSourceLayoutVersion)
      const target = layout.tabWith(body.targetNodeId, body.expectedTargetLayoutVersion)
      if (source === target) throw invalidArgument('A tab cannot be merged into itself.')
      const { targetNodeId, axis, before } = body
      const place = { targetNodeId, axis, before, branchId: randomUUID() }
      // The room is checked before the first change, so a refused merge leaves both tabs as they
      // were.
      const root = requireRoom(putBeside(target.root, source.root, place))
      // The source goes before the target takes over its panes, so no pane stands in two tabs in
      // between.
      layout.change({ tabs: layout.record.tabs.filter(tab => tab !== source) })
      layout.changeTree(target, root)
      leases.forget(source.id)
    },

    async resizeSplit(body, { attachmentId }) {
      const { sessionTabId, splitNodeId, expectedLayoutVersion, ratio, leaseEpoch, paneSizes } = body
      layout.tab(sessionTabId)
      leases.require(sessionTabId, attachmentId, leaseEpoch)
      const tab = layout.tab(sessionTabId, expectedLayoutVersion)
      if (!findSplitNode(tab.root, splitNodeId)?.branch) throw entityNotFound()
      // Negated as a whole so that NaN is refused as well: `NaN >= 0.1` is false. The limits 0.1
      // and 0.9 themselves pass.
      if (!(ratio >= 0.1 && ratio <= 0.9)) throw invalidArgument('The ratio must lie between 0.1 and 0.9.')
      paneSizes.forEach(requireSize)
      await terminals.resize(layout.panesOf(tab), paneSizes)
      // Looked up again with the version, because the tab may have changed or gone while the
      // terminals were resized.
      const root = withSplitRatio(layout.tab(sessionTabId, expectedLayoutVersion).root, splitNodeId, ratio)
      return { sessionTab: shownTab(layout, layout.changeTree(tab, root)) }
    },
  } satisfies Partial<RequestHandlers>
}

function requireAxis(axis: SplitAxis): void {
  // The type binds no client at run time, so the value itself is compared.
  if (axis !== 'RIGHT' && axis !== 'DOWN') throw invalidArgument('The axis must be RIGHT or DOWN.')
}
