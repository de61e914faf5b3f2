/*
 * Edits the launch command of one agent. Each keystroke goes into the management store as a draft,
 * and the button has that draft checked and saved, so it passes on only the agent and not the
 * text. Below the field stand the command as it would resume a session, a hint for Codex, and the
 * result of the last check.
 */
import {
  type LaunchAgent,
  launchAgentKind,
  launchAgentResumeArguments,
} from '../../../../../domain/agents/launch-agents'
import { AgentStatusIndicator } from '../../../../kit/agents/agent-status-indicator'
import { useTranslator } from '../../../../kit/localization/use-translator'
import { classNames } from '../../../../kit/look/class-names'
import { useShell } from '../../../../model/state/shell-store'
import { management } from '../operations'
import { CodexNoDaemonHint } from './codex-no-daemon-hint'
import { editCommand, validateAndSave } from './edited-commands'

export function LaunchCommandEditor({ agent }: { agent: LaunchAgent }) {
  const { t } = useTranslator()
  const saved = useShell(({ preferences }) => preferences.agentResumeCommands[agent])
  // An empty draft is still a draft. Only undefined falls back to the saved command, so the field
  // can be cleared.
  const text = management.use(({ drafts }) => drafts[agent]) ?? saved
  const checked = management.use(({ checked }) => checked[agent])
  // Shared by the whole dialog: a refresh or another agent's check also disables the button, but
  // the progress sign appears only for this agent's own check.
  const busy = management.use(({ busy }) => busy)
  const isValidating = busy === `validate-${agent}`
  // Blank text is previewed with the agent's kind, as in the placeholder. It is no more than a
  // preview, since blank text cannot be submitted.
  const resumes = `${text.trim() || launchAgentKind(agent)} ${launchAgentResumeArguments(agent)}`

  // The result appears only while the field holds the text that was checked. If "a" was checked
  // and "ab" typed meanwhile, the result for "a" stays hidden.
  return (
    <div className="launch-command">
      <div className="launch-command-line">
        <input
          type="text"
          lang="en"
          spellCheck={false}
          aria-label={t('agents.management.resume.command')}
          placeholder={launchAgentKind(agent)}
          value={text}
          onChange={({ target }) => editCommand(agent, target.value)}
        />
        <button
          type="button"
          className="button"
          disabled={busy !== null || text.trim() === ''}
          onClick={() => validateAndSave(agent)}
        >
          {isValidating && <AgentStatusIndicator state="WORKING" />}
          {isValidating
            ? t('agents.management.resume.validating')
            : t('agents.management.resume.validateAndSave')}
        </button>
      </div>
      <small>{t('agents.management.resume.resumesAs', { command: resumes })}</small>
      {agent === 'codex' && (
        <CodexNoDaemonHint
          command={text}
          isDisabled={busy !== null}
          onAdd={command => editCommand(agent, command)}
        />
      )}
      {checked?.command === text && (
        <p className={classNames('launch-command-result', { 'is-failure': !checked.ok })} role="status">
          {checked.message}
        </p>
      )}
    </div>
  )
}
