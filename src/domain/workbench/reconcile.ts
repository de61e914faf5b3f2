import type { Pane, SessionTab, SplitNode } from '../workspaces/snapshot'
import { GroupDraft } from './group-draft'
import { type WorkbenchItem, type WorkbenchLayout, workbenchLeaf } from './layout'
import { readSplitTree } from './read-layout'
import { followServiceTree } from './service-trees'
import { workbenchLeafIds } from './split-tree'

export type TabWithPanes = Pick<SessionTab, 'id' | 'root'> & { panes: readonly Pick<Pane, 'id'>[] }

/**
 * Brings a layout in step with the session tabs that the service has now and with the open browser pages and
 * documents. The layout decides where things stand; the service decides which panes exist, where a new one
 * goes, and which ones belong together: a group holds the panes of one session tab, and all of them.
 */
export function reconcileWorkbench(
  previous: WorkbenchLayout | null,
  tabs: readonly TabWithPanes[],
  auxiliaryItems: readonly WorkbenchItem[],
): WorkbenchLayout {
  const previousTrees = previous?.serviceTrees ?? {}
  const panes = tabs.flatMap(tab =>
    tab.panes.map((pane): WorkbenchItem => ({ kind: 'terminal', id: pane.id })),
  )
  const auxiliary = inStoredOrder(auxiliaryItems, previous?.items ?? [])
  const items = [...panes, ...auxiliary]
  const groups = new GroupDraft(
    previous?.groups ?? [],
    items.map(item => item.id),
  )

  separateSessionTabs(groups, tabs, previousTrees)
  const serviceTrees: Record<string, SplitNode> = {}
  for (const tab of tabs) {
    const tree = readSplitTree(tab.root)
    if (!tree) continue
    serviceTrees[tab.id] = tree
    placeSessionTab(groups, tab, tree, previousTrees[tab.id])
  }
  for (const item of auxiliary) {
    if (!groups.holding(item.id)) groups.add(ownGroupId(item), workbenchLeaf(item.id))
  }
  return { groups: groups.groups(), items, serviceTrees }
}

/**
 * Every client lists its pages and documents in the order in which it opened them. Layouts are compared as
 * text, so clients would otherwise replace each other's for ever.
 */
function inStoredOrder(items: readonly WorkbenchItem[], stored: readonly WorkbenchItem[]): WorkbenchItem[] {
  const places = new Map(stored.map((item, place) => [item.id, place]))
  const placeOf = (item: WorkbenchItem) => places.get(item.id) ?? stored.length
  return items.toSorted((a, b) => placeOf(a) - placeOf(b))
}

function ownGroupId(item: WorkbenchItem): string {
  return `${item.kind}:${item.kind === 'document' ? item.path : item.id}`
}

/** Another client may have given a pane a session tab of its own; such a pane leaves the group. */
function separateSessionTabs(
  groups: GroupDraft,
  tabs: readonly TabWithPanes[],
  previousTrees: WorkbenchLayout['serviceTrees'],
): void {
  const tabOf = new Map(tabs.flatMap(tab => tab.panes.map(pane => [pane.id, tab.id])))
  for (const group of groups.groups()) {
    const paneIds = workbenchLeafIds(group.root).filter(id => tabOf.has(id))
    const owners = [...new Set(paneIds.map(id => tabOf.get(id)!))]
    if (owners.length < 2) continue
    const retained = owners.find(id => previousTrees[id]) ?? owners[0]
    const leaving = owners
      .filter(owner => owner !== retained)
      .flatMap(owner => paneIds.filter(id => tabOf.get(id) === owner))
    groups.remove(leaving)
    for (const id of leaving) groups.add(`detached:${id}`, workbenchLeaf(id))
  }
}

/** Gathers the tab's panes in one group, which then follows what the service changed in the tab's tree. */
function placeSessionTab(
  groups: GroupDraft,
  tab: TabWithPanes,
  tree: SplitNode,
  previousTree: SplitNode | undefined,
): void {
  const paneIds = new Set(tab.panes.map(pane => pane.id))
  const holders = groups.holdingAny(paneIds)
  if (holders.length === 0) {
    groups.add(`session:${tab.id}`, tree)
    return
  }
  const anchor = previousTree && workbenchLeafIds(previousTree).find(id => paneIds.has(id))
  const home = (anchor && groups.holding(anchor)) || holders[0]!
  if (holders.length > 1) groups.remove([...paneIds].filter(id => groups.holding(id) !== home))
  groups.replaceTree(home, followServiceTree(home.root, tree, previousTree))
}
