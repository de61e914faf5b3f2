import type { ComponentType } from 'react'
import { asOne } from '../../../domain/as-one'
import type { WorkbenchItem } from '../../../domain/workbench/layout'
import type { Selection } from '../../../domain/workspaces/initial-selection'
import type { ShellState } from '../state/shell-state'
import { shell } from '../state/shell-store'

/**
 * All that the workbench can show. The functions that take the state work as selectors for `useShell`, also when they
 * read the store that their kind names.
 */
export interface ViewKinds {
  /** In the order in which a group closes them. */
  leaves: readonly LeafKind[]
  coverings: readonly CoveringKind[]
}

/** Views that stand in the layout, side by side with others. */
export interface LeafKind {
  kind: WorkbenchItem['kind']
  store?: Changing
  /** The views of this kind that are open in the shown workspace. Terminals need none: the session tabs bring them. */
  items?(state: ShellState): readonly WorkbenchItem[]
  /** False while some that the stored layout names are still to be opened. It is not replaced meanwhile. */
  isRestored?(state: ShellState): boolean
  /** Tells what the user has to do before the layout can be replaced, if anything. */
  explainHold?(): void
  Surface: ComponentType<SurfaceProps>
  Icon: ComponentType<{ leafId: string }>
  title(state: ShellState, leafId: string): string
  /** A preview gives way to the next one until it is pinned, which pressing in it and dragging it do. */
  isPreview?(state: ShellState, leafId: string): boolean
  pin?(leafId: string): void
  /** Its title is a host. */
  isNamedByHost?: true
  /** The user has turned to it by its tab or its neighbour, or it has followed a closed one. */
  visit?(leafId: string): void
  /** Which program the user has seen in it last. */
  seenProgram?(state: ShellState, leafId: string): string | undefined
  /** For a leaf with a part that stands elsewhere in the page. */
  hasKeyboardOutside?(leafId: string): boolean
  /** Asks about what would be lost, before anything closes. */
  mayClose?(leafIds: readonly string[]): Promise<boolean>
  close(leafId: string): unknown
  /** For leaves that do not close one by one with their group. False ends the closing there. */
  closeWithGroup?(leafIds: readonly string[]): Promise<boolean>
}

export interface SurfaceProps {
  leafId: string
  /** Once seen, every surface but a terminal's stays mounted for as long as its leaf is in the shown layout. */
  isVisible: boolean
  /** Nothing else is on the canvas. */
  isAlone: boolean
}

/** Views that take the whole canvas, each with a tab of its own. */
export interface CoveringKind {
  /** The key of each view is this, alone or followed by a colon and a name. */
  kind: string
  store?: Changing
  /** The keys of those that have a tab now. */
  tabs(state: ShellState): readonly string[]
  /** What is selected with a view that has a tab in every workspace, though it belongs to one. */
  selection?(key: string): Selection | undefined
  /** Whether one without a tab can come in front all the same. */
  canShow?(state: ShellState, key: string): boolean
  View: ComponentType<{ viewKey: string }>
  Icon: ComponentType
  title(state: ShellState, key: string): string
  /** The name of the tab's button, where "Close" with the title is not it. */
  closeLabel?(): string
  close(key: string): unknown
}

interface Changing {
  subscribe(listener: () => void): () => void
}

let kinds: ViewKinds = { leaves: [], coverings: [] }

export function keepViewKinds(handed: ViewKinds): () => void {
  kinds = handed
  // An empty change has every selector read again.
  return asOne(
    ...[...kinds.leaves, ...kinds.coverings].map(({ store }) => store?.subscribe(() => shell.setState({}))),
  )
}

export function viewKinds(): ViewKinds {
  return kinds
}

/** Nothing for a leaf that is not in the shown layout. */
export function leafKindOf(state: ShellState, leafId: string): LeafKind | undefined {
  const item = leafItem(state, leafId)
  return item && kinds.leaves.find(({ kind }) => kind === item.kind)
}

export function leafItem({ workbenchLayout }: ShellState, leafId: string): WorkbenchItem | undefined {
  return workbenchLayout.items.find(({ id }) => id === leafId)
}

export function leafTitle(state: ShellState, leafId: string): string {
  return leafKindOf(state, leafId)?.title(state, leafId) ?? ''
}

export function coveringKindOf(key: string): CoveringKind | undefined {
  return kinds.coverings.find(({ kind }) => key === kind || key.startsWith(`${kind}:`))
}
