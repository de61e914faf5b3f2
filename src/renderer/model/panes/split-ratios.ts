import { shallow } from 'zustand/vanilla/shallow'
import { isControlLeaseError, isStaleLayoutError } from '../../../domain/service/service-failures'
import { setSplitRatio } from '../../../domain/workbench/layout'
import { splitTreeContains } from '../../../domain/workspaces/snapshot-lookups'
import { t } from '../../../locales/i18n'
import { controlledTab, takeControl } from '../leases/tab-control'
import { currentTab } from '../state/selectors'
import { shell } from '../state/shell-store'
import { refreshInBackground, refreshSnapshot } from '../state/snapshot'
import { showErrorToast } from '../toasts/show-toast'
import { explainHold, updateWorkbench } from '../workbench/page-workbench'
import { measuredSizes } from './terminal-sizes'

/** Drops what a dragged divider shows as soon as the tab has another layout. */
export function keepSplitRatioPreviews(): () => void {
  return shell.subscribe(
    state => [currentTab(state)?.id, currentTab(state)?.layoutVersion],
    () => shell.setState({ splitRatioPreviews: new Map() }),
    { equalityFn: shallow },
  )
}

/** Shows a split as its divider is dragged. */
export function previewSplitRatio(splitId: string, ratio: number): void {
  shell.setState(({ splitRatioPreviews }) => ({
    splitRatioPreviews: new Map(splitRatioPreviews).set(splitId, ratio),
  }))
}

/** Stores a split as its divider was let go: in the workspace's layout, and in the service's tab if it is there. */
export async function commitSplitRatio(splitId: string, ratio: number): Promise<void> {
  const isStored = updateWorkbench(layout => setSplitRatio(layout, splitId, ratio))
  shell.setState({ splitRatioPreviews: new Map() })
  if (!isStored && !controlledSplit(splitId)) return explainHold()
  try {
    await resizeSplit(splitId, ratio).catch(async failure => {
      if (!isStaleLayoutError(failure)) throw failure
      await refreshSnapshot()
      await resizeSplit(splitId, ratio)
    })
  } catch (failure) {
    if (isControlLeaseError(failure)) await takeControl()
    else showErrorToast(t('app.errors.resizeSplit'), failure)
  }
}

async function resizeSplit(splitId: string, ratio: number): Promise<void> {
  const controlled = controlledSplit(splitId)
  if (!controlled) return
  const { tab, epoch } = controlled
  await quilfen.resizeSplit({
    sessionTabId: tab.id,
    splitNodeId: splitId,
    expectedLayoutVersion: tab.layoutVersion,
    ratio,
    leaseEpoch: epoch,
    paneSizes: measuredSizes(controlled),
  })
  refreshInBackground()
}

/** The shown tab of the service, if the split is one of its own. */
function controlledSplit(splitId: string) {
  const controlled = controlledTab(shell.getState())
  return controlled && splitTreeContains(controlled.tab.root, splitId) ? controlled : undefined
}
