import { randomUUID } from 'node:crypto'
import { MOST_SIDE_BY_SIDE } from '../../domain/workbench/read-layout'
import { findSplitNode, workbenchLeafIds } from '../../domain/workbench/split-tree'
import { putBeside } from '../../domain/workspaces/move-pane'
import type { SplitAxis, SplitNode } from '../../domain/workspaces/snapshot'
import type { Announcements } from '../connections/announcements'
import { entityNotFound, invalidArgument, staleLayout } from '../requests/failure'
import { StateFile } from '../state/state-file'
import type { Pane } from '../terminals/pane'
import {
  EMPTY_LAYOUT,
  type LayoutRecord,
  readLayoutRecord,
  type TabLayout,
  type WorkspaceLayout,
} from './layout-record'
import { newLeaf } from './new-tab'

/** What all clients of this machine share. Look-ups throw what a client is told about ids that nobody has. */
export class Layout {
  private readonly file: StateFile<LayoutRecord>

  constructor(
    path: string,
    private readonly announcements: Announcements,
  ) {
    this.file = new StateFile(path, EMPTY_LAYOUT, readLayoutRecord)
  }

  get record(): Readonly<LayoutRecord> {
    return this.file.value
  }

  change(change: Partial<LayoutRecord>): void {
    this.remember(change)
    this.announcements.stateChanged()
  }

  /** Adds a tab at the end of its workspace, or of the temporary tabs, with the pane that it shows. */
  addTab(tab: TabLayout, pane: Pane): void {
    this.change({ tabs: [...this.record.tabs, tab], panes: [...this.record.panes, pane] })
  }

  /** Adds a pane at the right of another one or below it, in the same tab. */
  splitPane(paneId: string, axis: SplitAxis, pane: Pane, expectedVersion?: string): TabLayout {
    const tab = this.tabWith(paneId, expectedVersion)
    const place = { targetNodeId: paneId, axis, before: false, branchId: randomUUID() }
    const root = requireRoom(putBeside(tab.root, newLeaf(pane), place))
    this.change({ panes: [...this.record.panes, pane] })
    return this.changeTree(tab, root)
  }

  /** Gives a tab another tree, and with it its next version. */
  changeTree({ id }: TabLayout, root: SplitNode): TabLayout {
    const tab = this.tab(id)
    const changed = { ...tab, root, version: tab.version + 1 }
    this.change({ tabs: this.record.tabs.map(other => (other === tab ? changed : other)) })
    return changed
  }

  /** For what the next client should find, but no client needs to hear about. */
  remember(change: Partial<LayoutRecord>): void {
    this.file.set({ ...this.record, ...change })
  }

  /** Panes change in place, since their terminals never stand still. */
  paneChanged(): void {
    this.file.changed()
    this.announcements.stateChanged()
  }

  paneResized(): void {
    this.file.changed()
  }

  /** It is in another folder. */
  paneMoved(): void {
    this.file.changed()
    this.announcements.namesChanged()
  }

  workspace(id: string): WorkspaceLayout {
    return found(this.record.workspaces.find(workspace => workspace.id === id))
  }

  /** With a version, the tab must still be as the client saw it. */
  tab(id: string, expectedVersion?: string): TabLayout {
    return current(found(this.record.tabs.find(tab => tab.id === id)), expectedVersion)
  }

  /** The tab that shows a node, or a pane. */
  tabWith(nodeOrPaneId: string, expectedVersion?: string): TabLayout {
    const tab = this.record.tabs.find(({ root }) => findSplitNode(root, nodeOrPaneId))
    return current(found(tab), expectedVersion)
  }

  tabsOf(workspaceId: string): TabLayout[] {
    return this.record.tabs.filter(tab => tab.workspaceId === workspaceId)
  }

  pane(id: string): Pane {
    return found(this.record.panes.find(pane => pane.id === id))
  }

  panesOf(tab: TabLayout): Pane[] {
    const ids = new Set(workbenchLeafIds(tab.root))
    return this.record.panes.filter(pane => ids.has(pane.id))
  }

  finish(): Promise<void> {
    return this.file.finish()
  }
}

/** For a tree that has grown. Clients show no more terminals of one tab. */
export function requireRoom(root: SplitNode): SplitNode {
  if (workbenchLeafIds(root).length <= MOST_SIDE_BY_SIDE) return root
  throw invalidArgument(`A tab has room for ${MOST_SIDE_BY_SIDE} terminals. Open another tab.`)
}

function found<Thing>(thing: Thing | undefined): Thing {
  if (!thing) throw entityNotFound()
  return thing
}

function current(tab: TabLayout, expectedVersion: string | undefined): TabLayout {
  if (expectedVersion !== undefined && expectedVersion !== String(tab.version)) throw staleLayout()
  return tab
}
