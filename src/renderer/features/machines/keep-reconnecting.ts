/*
 * Keeps a lost connection to the shown machine on a schedule of retries. A store subscription
 * drops the pending attempt and plans another whenever a watched value changes, so at most one is
 * pending. Each plan reads the store afresh, and an attempt that runs raises the counter that sets
 * the next delay.
 */
import { shallow } from 'zustand/vanilla/shallow'
import { isRetryableConnectionError } from '../../../domain/machines/reconnecting'
import type { ShellState } from '../../model/state/shell-state'
import { shell } from '../../model/state/shell-store'
import { connectToServer, connectToThisMac } from './connect-machine'
import { scheduleReconnect } from './schedule-reconnect'

/** Connects the shown machine again by itself after whatever time may mend. */
export function keepReconnecting(): () => void {
  let cancelAttempt = scheduleNextAttempt()
  const unsubscribe = shell.subscribe(
    state => [reconnectsByItself(state), state.activeConnectionId, state.connectionProfiles],
    () => {
      cancelAttempt()
      cancelAttempt = scheduleNextAttempt()
    },
    { equalityFn: shallow },
  )
  return () => {
    unsubscribe()
    cancelAttempt()
  }
}

export function reconnectsByItself(state: ShellState): boolean {
  const isLost = state.connectionState === 'disconnected' || state.connectionState === 'failed'
  // A null id stands for this computer, which needs no profile. An id that matches no profile is
  // forgotten and gets no retry.
  const isForgotten = state.activeConnectionId !== null && !shownProfile(state)
  const mayMend = !isForgotten && isRetryableConnectionError(state.connectionFailureReason)
  return isLost && !state.userIsConnecting && mayMend
}

function shownProfile({ connectionProfiles, activeConnectionId }: ShellState) {
  return connectionProfiles.find(({ connectionId }) => connectionId === activeConnectionId)
}

function scheduleNextAttempt(): () => void {
  const state = shell.getState()
  if (!reconnectsByItself(state)) return () => {}

  const { reconnectAttempt } = state
  const profile = shownProfile(state)
  const connectAgain = () => {
    // The counter is not a watched value, so raising it does not by itself plan another attempt.
    shell.setState({ reconnectAttempt: reconnectAttempt + 1 })
    void (profile ? connectToServer(profile, false) : connectToThisMac(false))
  }
  return scheduleReconnect(reconnectAttempt, connectAgain)
}
