/*
 * Builds the objects that workflows consist of, connects them and hands back the calls for clients
 * and a way to close. Definitions and runs get folders under the workflows path, while requests
 * and workflow states are files under the state path. Requests and workflows share one set of
 * records and one runner, and report changes through the same announcement.
 */
import { mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import type { AgentSettings } from '../../domain/agents/agent-settings'
import type { ServiceSettings } from '../../domain/machines/service-settings'
import type { AgentPrograms } from '../agent-commands/agent-programs'
import type { Conversations } from '../agent-history/conversations'
import type { Announcements } from '../connections/announcements'
import type { Saves } from '../files/documents/saves'
import type { Drafts } from '../files/drafts'
import type { Notifications } from '../notifications/notifications'
import type { ServicePaths } from '../service-paths'
import type { StateFile } from '../state/state-file'
import type { Layout } from '../workspaces/layout'
import { Definitions } from './definitions'
import { MachineContext } from './machine-context'
import { OnceRequests } from './once-requests'
import { RunRecords } from './run-records'
import { Runner } from './runner'
import type { StepKeys } from './steps/step-keys'
import { workflowCalls } from './workflow-calls'
import type { WorkflowConversations } from './workflow-conversations'
import { WorkflowStates } from './workflow-states'
import { Workflows } from './workflows'

/** What workflows use of the rest of the service. */
export interface WorkflowSurroundings {
  paths: ServicePaths
  announcements: Announcements
  notifications: Notifications
  /**
   * Passed as the file and not as its value, so that a shell path changed later counts from its
   * next use.
   */
  serviceSettings: StateFile<ServiceSettings>
  agentSettings: StateFile<AgentSettings>
  programs: AgentPrograms
  layout: Layout
  history: Conversations
  conversations: WorkflowConversations
  keys: StepKeys
  saves: Saves
  drafts: Drafts
}

export async function openWorkflows(surroundings: WorkflowSurroundings) {
  const { paths, announcements, notifications, serviceSettings, agentSettings, programs } = surroundings
  const folder = join(paths.workflows, 'definitions')
  // Must exist before definitions are used. With recursive, a folder that is there already is no
  // error; a new one is open to its owner alone.
  await mkdir(folder, { recursive: true, mode: 0o700 })
  const changed = () => announcements.workflowsChanged()
  const definitions = new Definitions(
    folder,
    () => serviceSettings.value.shellPath,
    surroundings.saves,
    surroundings.drafts,
  )
  // Begins to load in its constructor and is not awaited here; its loaded promise tells when
  // earlier runs are known.
  const records = new RunRecords(join(paths.workflows, 'runs'), changed)
  const context = new MachineContext(surroundings.layout, surroundings.history)
  const tools = { ...surroundings, home: paths.home, context }
  // workflows is declared further down and needs this runner itself. The arrow function looks it
  // up when a run succeeds; passing its method directly would throw here.
  const runner = new Runner(records, definitions, tools, notifications, run => workflows.succeeded(run))
  const oncePath = join(paths.state, 'once-requests.json')
  const onceRequests = new OnceRequests(oncePath, definitions, records, runner, notifications, changed)
  const states = new WorkflowStates(join(paths.state, 'workflows.json'))
  // The written type breaks a circle, as the type of runner would otherwise depend on workflows
  // through its callback.
  const workflows: Workflows = new Workflows(definitions, states, records, runner, onceRequests, changed)
  return {
    calls: workflowCalls(
      workflows,
      definitions,
      records,
      runner,
      onceRequests,
      context,
      programs,
      agentSettings,
    ),
    close: () => workflows.close(),
  }
}
