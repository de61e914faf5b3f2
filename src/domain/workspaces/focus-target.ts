import type { ServiceSnapshot } from './snapshot'
import { scopeTabs } from './snapshot-lookups'
import { resolveTerminalSelection, type TerminalSelection } from './terminal-selection'
import type { ViewRef } from './view-history'

/** Where the user was before something else took the front. */
export interface FocusTarget {
  /** Null for the temporary tabs. */
  workspaceId: string | null
  terminal: TerminalSelection | null
  view: ViewRef
}

/** What is open in the target's workspace. */
export interface OpenViews {
  browserIds: ReadonlySet<string>
  documentPaths: ReadonlySet<string>
  diffPaths: ReadonlySet<string>
}

/** The remembered place as far as it still exists: its view, else its terminal, else nothing. */
export function resolveFocusTarget(
  snapshot: ServiceSnapshot,
  { workspaceId, terminal: remembered, view }: FocusTarget,
  openViews: OpenViews,
): FocusTarget | null {
  if (!scopeTabs(snapshot, workspaceId)) return null
  const terminal = resolveTerminalSelection(snapshot, remembered)
  if (isOpen(view, terminal, openViews)) return { workspaceId, terminal, view }
  return terminal && { workspaceId, terminal, view: { kind: 'session', id: terminal.sessionTabId } }
}

function isOpen(view: ViewRef, terminal: TerminalSelection | null, openViews: OpenViews): boolean {
  switch (view.kind) {
    case 'session':
      return terminal?.sessionTabId === view.id
    case 'browser':
      return openViews.browserIds.has(view.id)
    case 'document':
      return openViews.documentPaths.has(view.path)
    case 'diff':
      return openViews.diffPaths.has(view.path)
  }
}
