import {
  AGENT_INTEGRATION_PROVIDERS,
  type AgentIntegrationProvider,
  type AgentIntegrationSkill,
  type AgentIntegrationStatus,
} from '../../../../domain/agents/agent-integration'
import type { AgentServiceStatus } from '../../../../domain/agents/agent-service-status'
import type { LaunchAgent } from '../../../../domain/agents/launch-agents'
import { shownErrorMessage } from '../../../../domain/error-message'
import { refreshAgentSettings } from '../../../model/preferences/page-preferences'
import { featureStore } from '../../../model/state/feature-store'

export type ManagementOperation =
  | 'refresh'
  | 'install-all'
  | 'service'
  | 'client-update'
  | `${AgentIntegrationProvider}:${AgentIntegrationSkill}`
  | `validate-${LaunchAgent}`

/** What the dialog knows while it is open. */
interface ManagementState {
  /** Null while it is closed. */
  dialog: symbol | null
  service: AgentServiceStatus | null
  integrations: readonly AgentIntegrationStatus[]
  /** The one operation that runs. */
  busy: ManagementOperation | null
  /** Why the last one has failed. */
  error: string | null
  /** Launch commands that are being typed, until they are saved. */
  drafts: Partial<Record<LaunchAgent, string>>
  /** How the last check of each agent's command has ended. */
  checked: Partial<Record<LaunchAgent, CheckedCommand>>
}

export interface CheckedCommand {
  command: string
  ok: boolean
  message: string
}

export const management = featureStore<ManagementState>(() => ({
  dialog: null,
  service: null,
  integrations: [],
  busy: null,
  error: null,
  drafts: {},
  checked: {},
}))

/** To be called with the dialog's opening. Answers what ends with it. */
export function startManagement(): () => void {
  management.setState({ dialog: Symbol() })
  void refresh()
  return () => management.setState(management.getInitialState(), true)
}

/** Does nothing while another operation runs. What comes after the dialog has closed is dropped. */
export async function operate(
  busy: ManagementOperation,
  task: (show: (change: Partial<ManagementState>) => void) => Promise<void>,
): Promise<void> {
  const { dialog, busy: running } = management.getState()
  if (running !== null) return
  const show = (change: Partial<ManagementState>) => {
    if (management.getState().dialog === dialog) management.setState(change)
  }
  show({ busy, error: null })
  try {
    await task(show)
  } catch (failure) {
    show({ error: shownErrorMessage(failure) })
  }
  show({ busy: null })
}

export function refresh(): Promise<void> {
  return operate('refresh', async show => {
    const [{ state }] = await Promise.all([showServiceStatus(show), refreshAgentSettings()])
    show({ integrations: state === 'READY' ? await readIntegrations() : [] })
  })
}

/** Also while no machine is connected, which may be because its service needs another client. */
async function showServiceStatus(show: (change: Partial<ManagementState>) => void) {
  const service = await quilfen.getAgentServiceInstallationStatus()
  show({ service })
  return service
}

export async function installService(): Promise<void> {
  let isInstalled = false
  await operate('service', async show => {
    show({ service: await quilfen.installAgentService() })
    isInstalled = true
  })
  if (isInstalled) await refresh()
}

export function updateClient(): Promise<void> {
  return operate('client-update', () => quilfen.checkForApplicationUpdates())
}

export function installAllSkills(): Promise<void> {
  return operate('install-all', async show => {
    try {
      const installed = await quilfen.installAllAgentIntegrations()
      show({ integrations: installed })
    } catch (failure) {
      // Some may have been installed before.
      show({ integrations: await readIntegrations() })
      throw failure
    }
  })
}

export function installSkill(
  provider: AgentIntegrationProvider,
  skill: AgentIntegrationSkill,
): Promise<void> {
  return changeSkill(provider, skill, quilfen.installAgentIntegration)
}

export function removeSkill(provider: AgentIntegrationProvider, skill: AgentIntegrationSkill): Promise<void> {
  return changeSkill(provider, skill, quilfen.removeAgentIntegration)
}

function changeSkill(
  provider: AgentIntegrationProvider,
  skill: AgentIntegrationSkill,
  change: typeof quilfen.installAgentIntegration,
): Promise<void> {
  return operate(`${provider}:${skill}`, async show => {
    const changed = await change(provider, skill)
    const others = management.getState().integrations.filter(status => status.provider !== provider)
    show({ integrations: [...others, changed] })
  })
}

function readIntegrations(): Promise<AgentIntegrationStatus[]> {
  return Promise.all(AGENT_INTEGRATION_PROVIDERS.map(provider => quilfen.getAgentIntegrationStatus(provider)))
}
