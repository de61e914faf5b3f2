import { notAvailable } from './failure'
import type { RequestHandlers } from './requests'

/**
 * What windows ask for as soon as they open, while agents, notifications and workflows are still to be built: there
 * are none, which is true. Whatever would need them is not available.
 */
export function nothingYet(workflowFolder: string) {
  const notifications: Record<string, object> = { list: { notifications: [] }, mark_seen: {} }
  const workflows: Record<string, object> = {
    list: { workflows: [], attention: 0, definitionsDirectory: workflowFolder },
    run_list: { runs: [] },
    once_list: { scheduled: [], history: [] },
  }

  return {
    notification: ({ action }) => ({ notificationJson: answer('notification', action, notifications) }),
    workflow: ({ action }) => ({ workflowJson: answer('workflow', action, workflows) }),
    getUsageSnapshot: () => ({
      usageSnapshot: {
        historyAvailable: false,
        scanError: '',
        updatedAtUnixMs: String(Date.now()),
        summary: null,
        daily: [],
        providers: [],
      },
    }),
  } satisfies Partial<RequestHandlers>
}

function answer(operation: string, action: string, answers: Record<string, object>): string {
  const known = Object.hasOwn(answers, action) && answers[action]
  if (!known) throw notAvailable(`${operation} ${action}`)
  return JSON.stringify(known)
}
