import { keepTabControl } from '../leases/tab-control'
import { keepSplitRatioPreviews } from '../panes/split-ratios'
import { keepTerminalSizes } from '../panes/terminal-sizes'
import { keepSelectionValid } from '../state/keep-selection-valid'
import { keepWorkbench } from './page-workbench'
import { keepViewHistory } from './view-history'
import { keepGroupMemory } from './workbench-groups'

/** Starts all that follows from what the window shows. Later ones see what earlier ones have changed. */
export function keepPanes(): () => void {
  const stops = [
    keepSelectionValid(),
    keepWorkbench(),
    keepGroupMemory(),
    keepViewHistory(),
    keepTerminalSizes(),
    keepSplitRatioPreviews(),
    keepTabControl(),
  ]
  return () => {
    for (const stop of stops) stop()
  }
}
