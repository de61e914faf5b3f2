/*
 * Carries workflow operations over one channel, with `CallWorkflow` as its signature.
 */
import type { CallWorkflow } from '../workflows/workflow-operations'
import { request } from './channel'

export const workflowChannels = {
  workflow: request<CallWorkflow>('workflow:call'),
}
