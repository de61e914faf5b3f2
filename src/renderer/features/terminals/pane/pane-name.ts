/*
 * Picks the name shown for a pane from a snapshot of the shell state, trying one source after
 * another.
 */
import { baseName } from '../../../../domain/files/paths'
import { findPaneInSnapshot } from '../../../../domain/workspaces/snapshot-lookups'
import { workspaceName } from '../../../../domain/workspaces/workspace-name'
import { t } from '../../../../locales/i18n'
import type { ShellState } from '../../../model/state/shell-state'

/** A terminal's title, else its folder, else where it belongs. */
export function paneName({ snapshot }: ShellState, paneId: string): string {
  // For an unknown pane both are undefined, so the name ends up as the label for temporary ones.
  // Below, an empty title is passed over just like a missing one.
  const { pane, workspace } = findPaneInSnapshot(snapshot, paneId) ?? {}
  return (
    pane?.title ||
    baseName(pane?.cwd ?? '') ||
    (workspace ? workspaceName(workspace) : t('app.labels.temporary'))
  )
}
