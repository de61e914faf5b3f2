import { giveKeyboardToFront } from '../../model/selection/leaf-keyboard'
import { featureStore } from '../../model/state/feature-store'
import { refreshSnapshot } from '../../model/state/snapshot'
import { closeUnavailableTerminals } from './unavailable-terminals'

/** How far the user has got with the terminals that the service could not restore. */
interface Notice {
  phase: 'ready' | 'closing' | 'failed'
  /** A program runs in these panes after all, so they stay open and are mentioned no more. */
  keptPaneIds: readonly string[]
}

export const unavailableTerminalsNotice = featureStore<Notice>(() => ({ phase: 'ready', keptPaneIds: [] }))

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
