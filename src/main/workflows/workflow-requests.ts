/*
 * Passes workflow actions from a window on to the client of that window's connection, once the
 * action and its arguments have been checked.
 */
import type { workflowChannels } from '../../domain/channels/workflow-channels'
import { isPlainRecord } from '../../domain/plain-record'
import { isWorkflowAction } from '../../domain/workflows/workflow-operations'
import type { RequestHandlers } from '../hub/answer-requests'
import type { SharedConnections } from '../machines/shared-connections'

export function workflowRequests(connections: SharedConnections): RequestHandlers<typeof workflowChannels> {
  return {
    // Left out arguments become an empty record, but null goes on to the check. `origin` is spread
    // last, so one inside `given` is overwritten.
    workflow: async (from, action, given = {}) => {
      if (!isWorkflowAction(action)) throw new Error('Invalid workflow action.')
      if (!isPlainRecord(given)) throw new Error('Invalid workflow arguments.')
      const { client } = connections.require(from)
      // What comes from a window is the person's, whatever the page says.
      return client.workflow(action, { ...given, origin: 'ui' })
    },
  }
}
