import { notAvailable } from './failure'
import type { RequestHandlers } from './requests'

/**
 * What windows ask for as soon as they open, while workflows are still to be built: there are none, which is true.
 * Whatever would need them is not available.
 */
export function nothingYet(workflowFolder: string) {
  const workflows: Record<string, object> = {
    list: { workflows: [], attention: 0, definitionsDirectory: workflowFolder },
    run_list: { runs: [] },
    once_list: { scheduled: [], history: [] },
  }

  return {
    workflow: ({ action }) => {
      if (!Object.hasOwn(workflows, action)) throw notAvailable(`workflow ${action}`)
      return { workflowJson: JSON.stringify(workflows[action]) }
    },
  } satisfies Partial<RequestHandlers>
}
