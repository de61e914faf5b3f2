/*
 * Shows a workflow's name, state and description beside the controls to schedule, run and delete
 * it. The controls only call back: what they show comes from the detail, so a press changes
 * nothing on screen until the page passes newer props. A busy page turns all of them off at once.
 */
import { CalendarClock, Play, Trash2 } from 'lucide-react'
import type { WorkflowDetail } from '../../../../domain/workflows/workflow-records'
import { useTranslator } from '../../../kit/localization/use-translator'
import { IconButton } from '../../../kit/look/icon-button'
import { isAwaitingApproval } from '../words/status-words'
import './workflow-header.css'

interface WorkflowHeaderProps {
  detail: WorkflowDetail
  /**
   * Changes only the hint of the run button. Unsaved edits do not bar a run, which takes the saved
   * definition.
   */
  isDirty: boolean
  busy: boolean
  onEnable: (enabled: boolean) => void
  onRun: () => void
  onDelete: () => void
}

export function WorkflowHeader({ detail, isDirty, busy, onEnable, onRun, onDelete }: WorkflowHeaderProps) {
  const { t } = useTranslator()

  // Running also needs a valid definition and no run under way. Deleting needs neither, so a
  // broken workflow can still be removed.
  return (
    <header className="workflows-heading">
      <div>
        <h2>
          {detail.name}
          {!detail.valid && <span className="is-error">{t('workflows.pane.invalid')}</span>}
          {isAwaitingApproval(detail) && (
            <span className="is-warning">{t('workflows.pane.needsApproval')}</span>
          )}
        </h2>
        <p>{detail.description || t('workflows.pane.noDescription')}</p>
      </div>
      <ScheduleSwitch detail={detail} busy={busy} onChange={onEnable} />
      <button
        type="button"
        className="primary-button"
        title={t(runHint(detail, isDirty))}
        disabled={busy || !detail.valid || detail.running !== null}
        onClick={onRun}
      >
        <Play />
        {t(detail.running === null ? 'workflows.pane.runNow' : 'workflows.pane.running')}
      </button>
      <IconButton label={t('workflows.pane.delete')} disabled={busy} onClick={onDelete}>
        <Trash2 />
      </IconButton>
    </header>
  )
}

interface ScheduleSwitchProps {
  detail: WorkflowDetail
  busy: boolean
  /**
   * Gets the state asked for. The checkbox itself stays at the enabled of the detail until a newer
   * one arrives, so a failed request needs no undoing.
   */
  onChange: (enabled: boolean) => void
}

/** Only a schedule that the user has approved can be switched on. */
function ScheduleSwitch({ detail: { enabled, approvedSchedule }, busy, onChange }: ScheduleSwitchProps) {
  const { t } = useTranslator()
  const hint = approvedSchedule ? 'workflows.pane.scheduleApprovedHint' : 'workflows.pane.scheduleChooseHint'

  // Without an approved schedule, the switch is barred only while it is off: one that is still on
  // can be turned off.
  return (
    <label className="workflow-schedule-switch" title={t(hint)}>
      <CalendarClock />
      {approvedSchedule
        ? t(enabled ? 'workflows.pane.scheduled' : 'workflows.pane.scheduleOff')
        : t('workflows.schedule.manualOnly')}
      <input
        type="checkbox"
        role="switch"
        aria-label={t('workflows.pane.runOnSchedule')}
        aria-checked={enabled}
        checked={enabled}
        disabled={busy || (!approvedSchedule && !enabled)}
        onChange={({ target }) => onChange(target.checked)}
      />
    </label>
  )
}

function runHint({ running }: WorkflowDetail, isDirty: boolean) {
  // Comes first, as a run under way bars the button whether there are edits or not.
  if (running !== null) return 'workflows.pane.alreadyRunning'
  return isDirty ? 'workflows.pane.runSavedHint' : 'workflows.pane.runNowHint'
}
