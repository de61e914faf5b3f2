import { ChartColumn } from 'lucide-react'
import type { AgentManagementTab } from '../../../domain/settings/settings-pages'
import { AgentManagementDialog } from '../../features/agents/management/agent-management-dialog'
import { UsageDashboard } from '../../features/usage/dashboard/usage-dashboard'

/** The dialog with its tabs, in the order shown. A feature with a tab of its own adds one line. */
export function AgentManagementWithPanels({ initialTab }: { initialTab: AgentManagementTab }) {
  return (
    <AgentManagementDialog
      initialTab={initialTab}
      panels={[{ tab: 'usage', icon: <ChartColumn />, content: <UsageDashboard /> }]}
    />
  )
}
