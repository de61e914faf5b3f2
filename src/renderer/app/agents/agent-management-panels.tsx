/*
 * Puts together the agent management dialog from panels that several features supply, and opens
 * resources from it in the editor. The skills and rules panels hand `openResource` to their
 * resource manager. That function opens the document and then closes the dialog through the
 * `agentManagement` slot, the same one that decides whether the dialog is rendered.
 */
import { Blocks, ChartColumn, Radar, ScrollText, Sparkles, SquareTerminal } from 'lucide-react'
import type { AgentManagementTab } from '../../../domain/settings/settings-pages'
import { LiveActivitySettings } from '../../features/agents/management/activity/live-activity-settings'
import { agentManagement } from '../../features/agents/management/agent-management'
import { AgentManagementDialog } from '../../features/agents/management/agent-management-dialog'
import { AgentLaunchSettings } from '../../features/agents/management/launch/agent-launch-settings'
import { QuillfenSkills } from '../../features/agents/management/skills/quillfen-skills'
import { AgentResourceManager } from '../../features/agents/resources/agent-resource-manager'
import { openDocument } from '../../features/documents/open-document'
import { UsageDashboard } from '../../features/usage/dashboard/usage-dashboard'

/** The dialog with its tabs, in the order shown. A feature with a tab of its own adds one line. */
export function AgentManagementWithPanels({ initialTab }: { initialTab: AgentManagementTab }) {
  // `skills` and `skill` are two different tabs. The first shares the `resources` view with
  // `rules`, and both show the same component with another `kind`.
  return (
    <AgentManagementDialog
      initialTab={initialTab}
      panels={[
        { tab: 'usage', icon: <ChartColumn />, content: <UsageDashboard /> },
        {
          tab: 'skills',
          view: 'resources',
          icon: <Sparkles />,
          content: <AgentResourceManager kind="skills" onOpenInEditor={openResource} />,
        },
        {
          tab: 'rules',
          view: 'resources',
          icon: <ScrollText />,
          content: <AgentResourceManager kind="rules" onOpenInEditor={openResource} />,
        },
        { tab: 'skill', icon: <Blocks />, content: <QuillfenSkills /> },
        { tab: 'resume', icon: <SquareTerminal />, content: <AgentLaunchSettings /> },
        { tab: 'activity', icon: <Radar />, content: <LiveActivitySettings /> },
      ]}
    />
  )
}

/**
 * Closes the dialog only when the document has opened. Otherwise the dialog stays, and the user
 * keeps their place in it.
 */
async function openResource(path: string, workspaceId: string | null): Promise<void> {
  // Without a workspace the key is left out altogether, so `openDocument` never gets a null for
  // it.
  const place = workspaceId === null ? {} : { workspaceId }
  if (await openDocument(path, { ...place, mode: 'source' })) agentManagement.close()
}
