/*
 * Shows the agent management dialog while its slot holds a tab, and loads the dialog's code when
 * it is first rendered.
 */
import { lazy, Suspense } from 'react'
import { agentManagement } from '../../features/agents/management/agent-management'

/**
 * `lazy` wants a default export, and the module has a named one.
 */
const AgentManagementWithPanels = lazy(async () => ({
  default: (await import('./agent-management-panels')).AgentManagementWithPanels,
}))

export function OpenAgentManagement() {
  const initialTab = agentManagement.use()
  if (!initialTab) return null

  return (
    <Suspense>
      <AgentManagementWithPanels initialTab={initialTab} />
    </Suspense>
  )
}
