import { shallow } from 'zustand/vanilla/shallow'
import { isControlLeaseError, isEntityNotFoundError } from '../../../domain/service/service-failures'
import type { PaneSize } from '../../../domain/terminals/terminal-requests'
import { t } from '../../../locales/i18n'
import { askForControl, type ControlledTab, controlledTab } from '../leases/tab-control'
import { currentTab } from '../state/selectors'
import { shell } from '../state/shell-store'
import { refreshInBackground } from '../state/snapshot'
import { showErrorToast } from '../toasts/show-toast'

/** A resized window or a dragged divider makes every pane report many sizes. Only the last ones are sent. */
const QUIET_MS = 90

let timer: ReturnType<typeof setTimeout> | undefined
const waiting: (() => void)[] = []

/** Forgets the measured sizes whenever another tab or connection counts. */
export function keepTerminalSizes(): () => void {
  return shell.subscribe(
    state => [state.connectionState, state.serviceIdentity, currentTab(state)?.id],
    () => {
      clearTimeout(timer)
      release(waiting.splice(0))
      shell.setState({ paneSizes: new Map() })
    },
    { equalityFn: shallow },
  )
}

/** Reports the size that a pane has on screen. Settles when it was sent, or when it need not be. */
export function resizeTerminalBatched(size: PaneSize): Promise<void> {
  const controlled = controlledTab(shell.getState())
  if (!controlled) return Promise.resolve()
  remember(size)
  clearTimeout(timer)
  timer = setTimeout(() => sendSizes(controlled), QUIET_MS)
  return new Promise(resolve => waiting.push(resolve))
}

/** Sets a pane's size at once under a new epoch, so that what is typed next meets it. */
export async function resizeTerminalUnder(epoch: string, size: PaneSize): Promise<void> {
  const tab = currentTab(shell.getState())
  if (!tab) throw new Error('Terminal is disconnected.')
  remember(size)
  await quilfen.resizeTerminals({ sessionTabId: tab.id, leaseEpoch: epoch, paneSizes: [size] })
}

/** The sizes of all panes of the tab, as measured, or else as the service has them. */
export function measuredSizes({ tab }: ControlledTab): PaneSize[] {
  const { paneSizes } = shell.getState()
  return tab.panes.map(({ id, rows, columns }) => paneSizes.get(id) ?? { paneId: id, rows, columns })
}

async function sendSizes({ tab, epoch }: ControlledTab): Promise<void> {
  const ended = waiting.splice(0)
  const controlled = controlledTab(shell.getState())
  if (controlled?.tab.id === tab.id && controlled.epoch === epoch) {
    const paneSizes = measuredSizes(controlled)
    await quilfen
      .resizeTerminals({ sessionTabId: tab.id, leaseEpoch: epoch, paneSizes })
      .catch(failure => recover(failure, epoch))
  }
  release(ended)
}

function recover(failure: unknown, epoch: string): void {
  if (controlledTab(shell.getState())?.epoch !== epoch) return
  if (isControlLeaseError(failure)) void askForControl()
  else if (isEntityNotFoundError(failure)) {
    shell.setState({ paneSizes: new Map() })
    refreshInBackground()
  } else showErrorToast(t('app.errors.resizeTerminal'), failure)
}

function remember(size: PaneSize): void {
  shell.setState(({ paneSizes }) => ({ paneSizes: new Map(paneSizes).set(size.paneId, size) }))
}

function release(waiters: readonly (() => void)[]): void {
  for (const end of waiters) end()
}
