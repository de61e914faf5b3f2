import type { UnavailableTerminalsNotice } from '../../model/state/shell-state'
import { shell } from '../../model/state/shell-store'
import { refreshSnapshot } from '../../model/state/snapshot'
import { closeUnavailableTerminals } from './unavailable-terminals'

/** Closes what the notice lists. Panes that stay open for a running program are mentioned no more. */
export async function dismissUnavailableTerminals(paneIds: string[]): Promise<void> {
  if (shell.getState().unavailableTerminalsNotice.phase === 'closing') return
  updateNotice({ phase: 'closing' })
  try {
    await closeUnavailableTerminals(paneIds, quilfen, refreshSnapshot)
    await refreshSnapshot()
    const { keptPaneIds } = shell.getState().unavailableTerminalsNotice
    updateNotice({ phase: 'ready', keptPaneIds: [...keptPaneIds, ...paneIds] })
  } catch {
    updateNotice({ phase: 'failed' })
  }
}

function updateNotice(change: Partial<UnavailableTerminalsNotice>): void {
  shell.setState(({ unavailableTerminalsNotice }) => ({
    unavailableTerminalsNotice: { ...unavailableTerminalsNotice, ...change },
  }))
}
