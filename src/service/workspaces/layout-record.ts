/*
 * Declares the layout that is kept between runs and reads it back from stored data. The tabs are
 * read first, because the leaves of their trees decide which stored panes are kept. List entries
 * that are no records are skipped, but a layout that is no record, or a tab without a readable
 * tree, makes the whole reading throw.
 */
import { isPlainRecord } from '../../domain/plain-record'
import { readSplitTree } from '../../domain/workbench/read-layout'
import { workbenchLeafIds } from '../../domain/workbench/split-tree'
import type { ActiveView, SplitNode } from '../../domain/workspaces/snapshot'
import { readAgentRecord } from '../agents/agent-record'
import { arrayValue, numberValue, stringValue } from '../state/value-readers'
import type { Pane } from '../terminals/pane'

/** Workspaces and tabs stand in the order in which they are shown, panes in the order of their creation. */
export interface LayoutRecord {
  workspaces: WorkspaceLayout[]
  tabs: TabLayout[]
  /**
   * A pane does not name its tab. The link is the paneId in a leaf of the tab's tree, so a change
   * to one list often needs a change to the other.
   */
  panes: Pane[]
  activeView: ActiveView | null
  activeBrowserId: string
}

export interface WorkspaceLayout {
  id: string
  label: string
  rootPath: string
}

export interface TabLayout {
  id: string
  /** Empty for the temporary tabs. */
  workspaceId: string
  /**
   * Empty as long as the tab is called after its terminal.
   */
  customName: string
  folder: string
  /** Rises with every change of the tree. Clients name the version that they saw. */
  version: number
  root: SplitNode
}

/**
 * A shared starting value, so its lists must be replaced and not changed in place.
 */
export const EMPTY_LAYOUT: LayoutRecord = {
  workspaces: [],
  tabs: [],
  panes: [],
  activeView: null,
  activeBrowserId: '',
}

/** Reads what an earlier run of the service has written. The panes' terminals are still to be found again. */
export function readLayoutRecord(stored: unknown): LayoutRecord {
  if (!isPlainRecord(stored)) throw new Error('The layout is no record.')
  const tabs = records(stored.tabs).map(readTab)
  // A pane that no tree shows could not be reached through a tab, so it is dropped below.
  const shown = new Set(tabs.flatMap(tab => workbenchLeafIds(tab.root)))
  return {
    workspaces: records(stored.workspaces).map(readWorkspace),
    tabs,
    panes: records(stored.panes)
      .map(readPane)
      .filter(pane => shown.has(pane.id)),
    activeView: isPlainRecord(stored.activeView) ? readActiveView(stored.activeView) : null,
    activeBrowserId: stringValue(stored.activeBrowserId),
  }
}

function records(list: unknown): Record<string, unknown>[] {
  return arrayValue(list).filter(isPlainRecord)
}

function readWorkspace({ id, label, rootPath }: Record<string, unknown>): WorkspaceLayout {
  return { id: stringValue(id), label: stringValue(label), rootPath: stringValue(rootPath) }
}

function readTab(tab: Record<string, unknown>): TabLayout {
  const root = readSplitTree(tab.root)
  if (!root) throw new Error(`The session tab ${stringValue(tab.id)} shows nothing.`)
  return {
    id: stringValue(tab.id),
    workspaceId: stringValue(tab.workspaceId),
    customName: stringValue(tab.customName),
    folder: stringValue(tab.folder),
    version: numberValue(tab.version),
    root,
  }
}

/**
 * What was stored about the terminal is not read: a pane starts as awaited, whatever its phase was
 * when it was written. An empty openedBy becomes undefined.
 */
function readPane(pane: Record<string, unknown>): Pane {
  return {
    id: stringValue(pane.id),
    title: stringValue(pane.title),
    folder: stringValue(pane.folder),
    rows: numberValue(pane.rows),
    columns: numberValue(pane.columns),
    appKind: 'shell',
    terminal: { phase: 'awaited' },
    openedBy: stringValue(pane.openedBy) || undefined,
    agent: readAgentRecord(pane.agent),
  }
}

/**
 * The ids are not checked against the tabs here. shownActiveView copes with ids that are gone.
 */
function readActiveView({ workspaceId, sessionTabId, paneId }: Record<string, unknown>): ActiveView {
  return {
    workspaceId: stringValue(workspaceId),
    sessionTabId: stringValue(sessionTabId),
    paneId: stringValue(paneId),
  }
}
