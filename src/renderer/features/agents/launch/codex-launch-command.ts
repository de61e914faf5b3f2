import { codexNoDaemonStatus, withCodexNoDaemon } from '../../../../domain/agents/codex-daemon'
import type { AlarmPane } from '../../../../domain/alarms/alarm'
import { popupSlot } from '../../../model/dialogs/popup-slot'
import { questionSlot } from '../../../model/dialogs/question-slot'
import { changePreferences } from '../../../model/preferences/change-preferences'
import { changeAgentSettings } from '../../../model/preferences/page-preferences'
import { shell } from '../../../model/state/shell-store'
import { stillShown } from '../../../model/state/still-shown'

interface CodexDaemonChoice {
  action: 'keep' | 'add'
  dismiss: boolean
}

/** Asks about a command. Null when the user wants no Codex after all. */
export const codexDaemonQuestion = questionSlot<string, CodexDaemonChoice | null>(null)

/** Offers the option for a Codex that runs without it already, in this pane if that is known. */
export const codexDaemonFix = popupSlot<{ pane: AlarmPane | null }>()

/** The command that starts Codex, after the user was offered "--no-daemon". Null when the start is called off. */
export async function resolveCodexLaunchCommand(): Promise<string | null> {
  const { agentResumeCommands, codexDaemonPromptDismissed } = shell.getState().preferences
  const command = agentResumeCommands.codex
  if (codexDaemonPromptDismissed || codexNoDaemonStatus(command) !== 'missing') return command
  const isStillShown = stillShown('machine')
  const isSupported = await quilfen.codexSupportsNoDaemon(command).catch(() => false)
  if (!isStillShown()) return null
  if (!isSupported) return command

  const choice = await codexDaemonQuestion.ask(command)
  if (!choice || !isStillShown()) return null
  if (choice.dismiss) changePreferences({ codexDaemonPromptDismissed: true })
  return choice.action === 'keep' ? command : addCodexNoDaemon()
}

/** Answers the command as the machine has saved it. */
export async function addCodexNoDaemon(): Promise<string> {
  const saved = await changeAgentSettings(({ codexResumeCommand }) => ({
    codexResumeCommand: withCodexNoDaemon(codexResumeCommand),
  }))
  return saved.codexResumeCommand
}
