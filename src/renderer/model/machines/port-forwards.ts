import type { PortForwardRoute } from '../../../domain/machines/port-forward'
import { poll } from '../../kit/timing/poll'
import { featureStore } from '../state/feature-store'
import type { ShellState } from '../state/shell-state'
import { shell, useShell } from '../state/shell-store'

const PAUSE_MS = 5000

/** The routes to all machines, as they were read last. This computer needs none, and then there are none here. */
export const portForwards = featureStore<{ routes: readonly PortForwardRoute[] }>(() => ({ routes: [] }))

/** The routes to the shown machine. */
export function useRoutes(): PortForwardRoute[] {
  const profileId = useShell(state => state.activeConnectionId)
  const routes = portForwards.use(state => state.routes)
  return routes.filter(route => route.profileId === profileId)
}

/** Routes also end by themselves, and other windows open and close them. */
export function keepPortForwards(): () => void {
  let stopReading = startReading(shell.getState())
  const stop = shell.subscribe(activeConnectionId, () => {
    stopReading()
    portForwards.setState({ routes: [] })
    stopReading = startReading(shell.getState())
  })
  return () => {
    stop()
    stopReading()
  }
}

export async function readPortForwards(): Promise<void> {
  const machine = activeConnectionId(shell.getState())
  const routes = await quilfen.listPortForwards()
  if (machine && machine === activeConnectionId(shell.getState())) portForwards.setState({ routes })
}

function startReading(state: ShellState): () => void {
  const ignore = () => {}
  return activeConnectionId(state) ? poll(PAUSE_MS, readPortForwards, ignore, ignore) : ignore
}

function activeConnectionId(state: ShellState): string | null {
  return state.activeConnectionId
}
