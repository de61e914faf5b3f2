/*
 * Turns the connection state into the texts that cover the workbench: nothing once connected, a
 * progress notice during an attempt, otherwise a failure whose title and detail follow from the
 * cause found in the message.
 */
import { connectionFailureCause } from '../../../domain/machines/connection-failure'
import { t } from '../../../locales/i18n'
import type { ConnectionState } from '../../model/state/shell-state'

/** What covers the workbench while its machine cannot be used. */
export type ConnectionBlockContent =
  | { kind: 'progress'; title: string; detail: string }
  | { kind: 'failure'; title: string; detail: string; message: string | null; automaticRetry: boolean }

/** Null while the machine is connected. */
export function connectionBlock(
  state: ConnectionState,
  machine: string,
  message: string | null,
  automaticRetry: boolean,
): ConnectionBlockContent | null {
  if (state === 'connected') return null
  if (state === 'connecting' || state === 'reconnecting') {
    const detail = t('shell.connection.detachedSessions')
    return { kind: 'progress', title: t(`shell.connection.${state}`, { machine }), detail }
  }
  // Reached for 'disconnected' as well as 'failed', so the message may be null, as after an update
  // the user refused.
  const cause = connectionFailureCause(message)
  return {
    kind: 'failure',
    title: t(`shell.connection.${cause}.title`, { machine }),
    detail: t(`shell.connection.${cause}.detail`),
    message,
    automaticRetry,
  }
}
