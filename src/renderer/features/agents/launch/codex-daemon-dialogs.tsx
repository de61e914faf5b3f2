/*
 * Renders two dialogs about the "--no-daemon" option of Codex, each driven by a slot of the launch
 * command module. One is a question put before a start: its answer goes back to the waiting
 * launch, which does the saving. The other is an offer that saves the option itself and follows
 * that save through its phases, with one primary button whose label and action change with the
 * state. Both show the current command beside the suggested one while the option is missing.
 */
import { Check, TriangleAlert } from 'lucide-react'
import { useState } from 'react'
import { codexNoDaemonStatus, withCodexNoDaemon } from '../../../../domain/agents/codex-daemon'
import type { AlarmPane } from '../../../../domain/alarms/alarm'
import { shownErrorMessage } from '../../../../domain/error-message'
import { AgentKindIcon } from '../../../kit/agents/agent-kind-icon'
import { Dialog } from '../../../kit/dialogs/dialog'
import { ModalError } from '../../../kit/dialogs/modal-error'
import { useInitialFocus } from '../../../kit/dialogs/use-initial-focus'
import { TranslatedText } from '../../../kit/localization/translated-text'
import { useTranslator } from '../../../kit/localization/use-translator'
import { useShell } from '../../../model/state/shell-store'
import { openTarget } from '../../../model/targets/open-target'
import { agentManagement } from '../management/agent-management'
import { addCodexNoDaemon, codexDaemonFix, codexDaemonQuestion } from './codex-launch-command'
import './codex-daemon-dialogs.css'

export function CodexDaemonDialogs() {
  // An empty string is a valid command to ask about, which is why this is compared with null below
  // and not tested for truth.
  const askedCommand = codexDaemonQuestion.use()
  const fix = codexDaemonFix.use()

  return (
    <>
      {fix && <CodexDaemonFixDialog {...fix} onClose={codexDaemonFix.close} />}
      {askedCommand !== null && <CodexDaemonPrompt command={askedCommand} />}
    </>
  )
}

/** Before Codex starts without "--no-daemon". */
function CodexDaemonPrompt({ command }: { command: string }) {
  const { t } = useTranslator()
  // Goes along with both "add" and "keep". Closing the dialog refuses the question and loses the
  // tick, so the user will be asked again.
  const [dismiss, setDismiss] = useState(false)
  const addButton = useInitialFocus<HTMLButtonElement>()

  return (
    <Dialog
      role="alertdialog"
      icon={<Eyebrow />}
      title={t('agents.codexDaemon.title')}
      explanation={
        <>
          {`${t('agents.codexDaemon.detail')}\n\n`}
          <TranslatedText i18nKey="agents.codexDaemon.withFlag" components={{ code: <code /> }} />
        </>
      }
      closesOnOutsidePress
      onClose={codexDaemonQuestion.refuse}
      onSubmit={() => codexDaemonQuestion.answer({ action: 'add', dismiss })}
      footer={
        <>
          <button
            type="button"
            className="button"
            onClick={() => codexDaemonQuestion.answer({ action: 'keep', dismiss })}
          >
            {t('agents.codexDaemon.startWithout')}
          </button>
          <button ref={addButton} type="submit" className="primary-button">
            {t('agents.codexDaemon.addAndStart')}
          </button>
        </>
      }
    >
      <Commands command={command} />
      <label className="codex-daemon-dismiss">
        <input type="checkbox" checked={dismiss} onChange={({ target }) => setDismiss(target.checked)} />
        {t('agents.codexDaemon.dontAskAgain')}
      </label>
    </Dialog>
  )
}

/**
 * Only a failed save carries a reason. From there the user can try again, which leads back to
 * 'running'.
 */
type Save = { phase: 'untried' | 'running' | 'saved' } | { phase: 'failed'; reason: string }

/** After a Codex was found to run in its background server. */
function CodexDaemonFixDialog({ pane, onClose }: { pane: AlarmPane | null; onClose: () => void }) {
  const { t } = useTranslator()
  // Follows the preferences live, so it may change under the open dialog, also through the save
  // started here.
  const command = useShell(({ preferences }) => preferences.agentResumeCommands.codex)
  const [save, setSave] = useState<Save>({ phase: 'untried' })
  const isSaving = save.phase === 'running'
  // While saving, the state is pinned to 'missing', and afterwards to 'saved', so that a change of
  // `command` in the middle does not switch texts and buttons. Before a save and after a failed
  // one the command itself decides: if it still lacks the option, the state is 'missing' and the
  // button offers to add it again.
  const state = save.phase === 'saved' ? 'saved' : isSaving ? 'missing' : codexNoDaemonStatus(command)
  const hasFlag = state === 'saved' || state === 'added'

  const add = () => {
    setSave({ phase: 'running' })
    // Both outcomes are handled in one `then`, so the dialog leaves 'running' either way. It must,
    // because it cannot be closed or submitted during that phase.
    addCodexNoDaemon().then(
      () => setSave({ phase: 'saved' }),
      failure => setSave({ phase: 'failed', reason: shownErrorMessage(failure) }),
    )
  }
  // Closes before it opens the settings, so that the two do not stand over each other.
  const openSettings = () => {
    onClose()
    agentManagement.open('resume')
  }
  const openPane = (target: AlarmPane) => {
    onClose()
    openTarget(target)
  }
  // Four cases in order: add the option while it is missing, go to the pane if the option is there
  // and the pane known, finish if no pane is known, and otherwise open the settings for a command
  // that cannot simply be extended. In the third case `run` is `onClose` itself, and the footer
  // compares the two to leave out a second button that would do the same.
  const primary =
    state === 'missing'
      ? { label: t(isSaving ? 'agents.codexDaemon.adding' : 'agents.codexDaemon.add'), run: add }
      : hasFlag && pane
        ? { label: t('agents.codexDaemon.openPane'), run: () => openPane(pane) }
        : hasFlag
          ? { label: t('common.actions.done'), run: onClose }
          : { label: t('agents.codexDaemon.openSettings'), run: openSettings }

  return (
    <Dialog
      role="alertdialog"
      icon={hasFlag ? <Check /> : <TriangleAlert />}
      title={t(`agents.codexDaemon.fix.${state}.title`)}
      explanation={t(`agents.codexDaemon.fix.${state}.detail`)}
      closesOnOutsidePress
      onClose={isSaving ? undefined : onClose}
      onSubmit={isSaving ? undefined : primary.run}
      footer={
        <>
          {primary.run !== onClose && (
            <button type="button" className="button" disabled={isSaving} onClick={onClose}>
              {t(hasFlag ? 'common.actions.done' : 'common.actions.cancel')}
            </button>
          )}
          <PrimaryButton key={save.phase} label={primary.label} isDisabled={isSaving} />
        </>
      }
    >
      {!hasFlag && <Commands command={command} />}
      {save.phase === 'failed' && <ModalError text={save.reason} />}
    </Dialog>
  )
}

/** Takes the keyboard whenever it is made anew: a button that was disabled has lost it. */
function PrimaryButton({ label, isDisabled }: { label: string; isDisabled: boolean }) {
  // The caller keys this component by the save phase. Going from 'running' to 'saved' or 'failed'
  // therefore mounts a new button, and the focus hook runs again.
  return (
    <button ref={useInitialFocus()} type="submit" className="primary-button" disabled={isDisabled}>
      {label}
    </button>
  )
}

function Eyebrow() {
  const { t } = useTranslator()
  return (
    <div className="dialog-eyebrow">
      <AgentKindIcon kind="codex" />
      {t('agents.codexDaemon.eyebrow')}
    </div>
  )
}

/**
 * The suggestion appears only for the status 'missing'; an empty command is shown as a translated
 * placeholder.
 */
function Commands({ command }: { command: string }) {
  const { t } = useTranslator()
  return (
    <dl className="codex-daemon-commands">
      <dt>{t('agents.codexDaemon.current')}</dt>
      <dd className="code-block">
        <code>{command || t('agents.codexDaemon.empty')}</code>
      </dd>
      {codexNoDaemonStatus(command) === 'missing' && (
        <>
          <dt>{t('agents.codexDaemon.suggested')}</dt>
          <dd className="code-block">
            <code>{withCodexNoDaemon(command)}</code>
          </dd>
        </>
      )}
    </dl>
  )
}
