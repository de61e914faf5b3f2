import type { AgentSettings } from '../../../domain/agents/agent-settings'
import {
  agentSettingsFromPreferences,
  applyAgentSettings,
} from '../../../domain/agents/agent-settings-projection'
import type { AppPreferences } from '../../../domain/preferences/app-preferences'
import { t } from '../../../locales/i18n'
import { shell } from '../state/shell-store'
import { refusalWhenLeft, stillShown } from '../state/still-shown'
import { showErrorToast } from '../toasts/show-toast'

export async function loadPreferences(): Promise<void> {
  try {
    adoptPreferences(await quilfen.getAppPreferences())
  } catch (failure) {
    showErrorToast(t('app.errors.loadPreferences'), failure)
  }
  shell.setState({ preferencesLoaded: true })
}

/** Takes over a record of the core, as it holds on the shown machine. */
export function adoptPreferences(record: AppPreferences): void {
  const { agentSettings } = shell.getState()
  shell.setState({ preferences: applyAgentSettings(record, agentSettings) })
}

/** Lays the shown machine's agent settings over the preferences. A failure is shown, and leaves them as they are. */
export async function reloadAgentSettings(): Promise<void> {
  const isStillShown = stillShown('machine')
  try {
    await refreshAgentSettings()
  } catch (failure) {
    if (isStillShown()) showErrorToast(t('app.errors.loadAgentSettings'), failure)
  }
}

/** The agents' settings of the shown machine. One that has not told them yet is asked, and without an answer this rejects. */
export async function shownAgentSettings(): Promise<AgentSettings> {
  return shell.getState().agentSettings ?? refreshAgentSettings()
}

export async function refreshAgentSettings(): Promise<AgentSettings> {
  const refuseWhenLeft = refusalWhenLeft()
  const agentSettings = await quilfen.getAgentSettings()
  refuseWhenLeft()
  adoptAgentSettings(agentSettings)
  return agentSettings
}

/** Saves agent settings on the shown machine. It refuses when they have changed there, and those then hold here too. */
export async function changeAgentSettings(
  change: (settings: AgentSettings) => Partial<AgentSettings>,
): Promise<AgentSettings> {
  const isStillShown = stillShown('machine')
  const known = await shownAgentSettings()
  try {
    const saved = await quilfen.setAgentSettings({ ...known, ...change(known) })
    if (isStillShown()) adoptAgentSettings(saved)
    return saved
  } catch (failure) {
    await reloadAgentSettings()
    throw failure
  }
}

/** The same in terms of the preferences that the machine keeps: its agents' commands and skill folders. */
export function changeMachinePreferences(
  change: (preferences: AppPreferences) => Partial<MachinePreferences>,
): Promise<AgentSettings> {
  return changeAgentSettings(settings => {
    const known = applyAgentSettings(shell.getState().preferences, settings)
    return agentSettingsFromPreferences(settings.version, { ...known, ...change(known) })
  })
}

type MachinePreferences = Pick<AppPreferences, 'agentResumeCommands' | 'skillDiscoveryPaths'>

export function adoptAgentSettings(agentSettings: AgentSettings): void {
  shell.setState({
    agentSettings,
    preferences: applyAgentSettings(shell.getState().preferences, agentSettings),
  })
}
