import type { ToolHandlers } from '../tool/tool-verbs'
import type { WorkflowAccess } from './workflow-requests'

/** What agents do with workflows, with the replies that windows get. */
export function workflowVerbs(workflows: WorkflowAccess) {
  return {
    workflow({ action, arguments: given = {} }, caller) {
      caller.requirePane()
      return workflows.call(action, given, 'mcp')
    },
  } satisfies Partial<ToolHandlers>
}
