/*
 * Takes launch commands from typing to saving. Typed text waits as a draft in the management store
 * until the machine has checked it, and then goes into the machine's preferences. The outcome is
 * stored together with the command it is about, so that the editor can tell whether it still
 * applies.
 */
import { type LaunchAgent, launchAgentKind } from '../../../../../domain/agents/launch-agents'
import { shownErrorMessage } from '../../../../../domain/error-message'
import { t } from '../../../../../locales/i18n'
import { changeMachinePreferences } from '../../../../model/preferences/page-preferences'
import { shell } from '../../../../model/state/shell-store'
import { refusalWhenLeft } from '../../../../model/state/still-shown'
import { noteInstalledAgent } from '../../launch/installed-agents'
import { type CheckedCommand, management, operate } from '../operations'

export function editCommand(agent: LaunchAgent, draft: string): void {
  management.setState(({ drafts, checked }) => ({
    drafts: { ...drafts, [agent]: draft },
    checked: { ...checked, [agent]: undefined },
  }))
}

/** The machine starts the agent with this command from now on, if it accepts it. */
export function validateAndSave(agent: LaunchAgent): Promise<void> {
  const { preferences, agentSettings } = shell.getState()
  if (!agentSettings) return Promise.resolve()
  // Fixed before the first await, so what is saved is what was checked, even if typing goes on.
  const command = management.getState().drafts[agent] ?? preferences.agentResumeCommands[agent]
  const refuseWhenLeft = refusalWhenLeft()
  return operate(`validate-${agent}`, async show => {
    // Reads the results afresh each time, so that changes to other agents' entries during the
    // check are kept.
    const conclude = (result?: CheckedCommand) =>
      show({ checked: { ...management.getState().checked, [agent]: result } })
    conclude()
    try {
      await quilfen.validateAgentCommand(launchAgentKind(agent), command)
      refuseWhenLeft()
      noteInstalledAgent(agent, command)
      await changeMachinePreferences(({ agentResumeCommands }) => ({
        agentResumeCommands: { ...agentResumeCommands, [agent]: command },
      }))
      const { drafts } = management.getState()
      // If "a" was checked and the field now holds "ab", "a" is saved and "ab" stays a draft.
      if (drafts[agent] === command) show({ drafts: { ...drafts, [agent]: undefined } })
      conclude({ command, ok: true, message: t('agents.management.resume.validated') })
    } catch (failure) {
      // Caught here, so operate sees no failure and the message appears at this agent's command
      // instead of as the dialog's error.
      conclude({ command, ok: false, message: shownErrorMessage(failure) })
    }
  })
}
