import { asOne } from '../../../domain/as-one'
import { keepTabControl } from '../leases/tab-control'
import { keepSelectionValid } from '../selection/keep-selection-valid'
import { keepViewHistory } from '../selection/view-history'
import { keepGroupMemory } from '../selection/workbench-groups'
import { keepWorkbench } from '../workbench/page-workbench'
import { keepSplitRatioPreviews } from './split-ratios'
import { keepTerminalSizes } from './terminal-sizes'

/** Starts all that follows from what the window shows. Later ones see what earlier ones have changed. */
export function keepPanes(): () => void {
  return asOne(
    keepWorkbench(),
    keepSelectionValid(),
    keepGroupMemory(),
    keepViewHistory(),
    keepTerminalSizes(),
    keepSplitRatioPreviews(),
    keepTabControl(),
  )
}
