import type { AgentModelList, WorkflowAgentProvider } from '../../../../domain/workflows/workflow-records'

const requested = new Map<string, Promise<AgentModelList>>()

/** Asks each machine once for the models of an agent, until it is asked to look again. */
export function loadAgentModels(
  machine: string,
  provider: WorkflowAgentProvider,
  refresh: boolean,
): Promise<AgentModelList> {
  const key = `${machine}\0${provider}`
  const known = requested.get(key)
  if (known && !refresh) return known
  const request = quilfen.workflow('context_agent_models', { provider })
  requested.set(key, request)
  request.catch(() => {
    if (requested.get(key) === request) requested.delete(key)
  })
  return request
}
