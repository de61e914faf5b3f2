import { giveKeyboardToFront } from '../../model/selection/leaf-keyboard'
import { featureStore } from '../../model/state/feature-store'
import type { ShellState } from '../../model/state/shell-state'
import { shell } from '../../model/state/shell-store'
import { refreshSnapshot } from '../../model/state/snapshot'
import { closeUnavailableTerminals } from './unavailable-terminals'

/** How far the user has got with the terminals that the service could not restore. */
interface Notice {
  phase: 'ready' | 'closing' | 'failed'
  /** A program runs in these panes after all, so they stay open and are mentioned no more. */
  keptPaneIds: readonly string[]
  /** The connection on which the user wants to hear no more of them. */
  leftOn: ShellState['serviceIdentity']
}

export const unavailableTerminalsNotice = featureStore<Notice>(() => ({
  phase: 'ready',
  keptPaneIds: [],
  leftOn: null,
}))

/** Leaves them as they are. A machine can have new ones without end, and its user has to be able to turn to another. */
export function leaveUnavailableTerminals(): void {
  unavailableTerminalsNotice.setState({ leftOn: shell.getState().serviceIdentity })
}

/** Closes what the notice lists. Panes that stay open for a running program are mentioned no more. */
export async function dismissUnavailableTerminals(paneIds: string[]): Promise<void> {
  if (unavailableTerminalsNotice.getState().phase === 'closing') return
  unavailableTerminalsNotice.setState({ phase: 'closing' })
  try {
    await closeUnavailableTerminals(paneIds, quilfen, refreshSnapshot)
    await refreshSnapshot()
    giveKeyboardToFront()
    const { keptPaneIds } = unavailableTerminalsNotice.getState()
    unavailableTerminalsNotice.setState({ phase: 'ready', keptPaneIds: [...keptPaneIds, ...paneIds] })
  } catch {
    unavailableTerminalsNotice.setState({ phase: 'failed' })
  }
}
