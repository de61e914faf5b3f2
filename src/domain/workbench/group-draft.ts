import type { SplitNode } from '../workspaces/snapshot'
import type { WorkbenchGroup } from './layout'
import { keepWorkbenchLeaves, mapWorkbenchTree, workbenchLeafIds } from './split-tree'

export interface DraftedGroup {
  readonly id: string
  readonly root: SplitNode
  readonly place: number
}

/** A layout's groups while they are changed, with every leaf's group at hand. None of them is ever empty. */
export class GroupDraft {
  readonly #groups = new Map<string, DraftedGroup>()
  readonly #groupIds = new Map<string, string>()
  #nextPlace = 0

  /** Takes over the leaves with these ids, each one where it stands first. */
  constructor(groups: readonly WorkbenchGroup[], leafIds: Iterable<string>) {
    const unplaced = new Set(leafIds)
    for (const group of groups) {
      const root = keepWorkbenchLeaves(group.root, id => unplaced.delete(id))
      if (root) this.add(group.id, root)
    }
  }

  /** In the order of the tab strip. */
  groups(): WorkbenchGroup[] {
    const nodeIds = new Set<string>()
    // The service can split again with a branch that this layout still has elsewhere.
    const withOwnId = (node: SplitNode): SplitNode => {
      const id = freeId(node.id, nodeIds)
      nodeIds.add(id)
      return id === node.id ? node : { ...node, id }
    }
    return Array.from(this.#groups.values(), ({ id, root }) => ({
      id,
      root: mapWorkbenchTree(root, withOwnId),
    }))
  }

  holding(leafId: string): DraftedGroup | undefined {
    return this.#groups.get(this.#groupIds.get(leafId) ?? '')
  }

  /** The groups that hold any of these leaves, in order. */
  holdingAny(leafIds: Iterable<string>): DraftedGroup[] {
    const found = new Set(Array.from(leafIds, id => this.holding(id)))
    return [...found].filter(group => group !== undefined).sort((a, b) => a.place - b.place)
  }

  add(id: string, root: SplitNode): void {
    // A group keeps its id when the page or pane that it was made for moves away, and that one may come back.
    this.#set({ id: freeId(id, this.#groups), root, place: this.#nextPlace++ })
  }

  replaceTree(group: DraftedGroup, root: SplitNode): void {
    this.#set({ ...group, root })
  }

  remove(leafIds: Iterable<string>): void {
    const leaving = new Set(leafIds)
    for (const group of this.holdingAny(leaving)) {
      const root = keepWorkbenchLeaves(group.root, id => !leaving.has(id))
      if (root) this.replaceTree(group, root)
      else this.#groups.delete(group.id)
    }
    for (const id of leaving) this.#groupIds.delete(id)
  }

  #set(group: DraftedGroup): void {
    this.#groups.set(group.id, group)
    for (const leafId of workbenchLeafIds(group.root)) this.#groupIds.set(leafId, group.id)
  }
}

function freeId(id: string, taken: Pick<ReadonlySet<string>, 'has'>): string {
  let free = id
  for (let count = 2; taken.has(free); count++) free = `${id}#${count}`
  return free
}
