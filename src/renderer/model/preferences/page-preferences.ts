import { applyAgentSettings } from '../../../domain/agents/agent-settings-projection'
import type { AppPreferences } from '../../../domain/preferences/app-preferences'
import { t } from '../../../locales/i18n'
import { shell } from '../state/shell-store'
import { stillShown } from '../state/still-shown'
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
  shell.setState({ preferences: agentSettings ? applyAgentSettings(record, agentSettings) : record })
}

/** Lays the shown machine's agent settings over the preferences. A failure is shown, and leaves them as they are. */
export async function reloadAgentSettings(): Promise<void> {
  const isStillShown = stillShown('machine')
  try {
    const agentSettings = await quilfen.getAgentSettings()
    if (!isStillShown()) return
    const preferences = applyAgentSettings(shell.getState().preferences, agentSettings)
    shell.setState({ agentSettings, preferences })
  } catch (failure) {
    if (isStillShown()) showErrorToast(t('app.errors.loadAgentSettings'), failure)
  }
}
