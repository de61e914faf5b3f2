import { findPaneInSnapshot } from '../../../../domain/workspaces/snapshot-lookups'
import { workspaceName } from '../../../../domain/workspaces/workspace-name'
import { t } from '../../../../locales/i18n'
import type { ShellState } from '../../../model/state/shell-state'

/** What a terminal calls itself, else where it belongs. */
export function paneName({ snapshot }: ShellState, paneId: string): string {
  const { pane, workspace } = findPaneInSnapshot(snapshot, paneId) ?? {}
  return pane?.title || (workspace ? workspaceName(workspace) : t('app.labels.temporary'))
}
