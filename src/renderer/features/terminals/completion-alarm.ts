/*
 * Turns the end of a terminal, or of a task in one, into an alarm. The event names just the pane,
 * so the pane is looked up in the current snapshot, which gives the workspace and tab for the
 * alarm's origin and the title for its text. With the preference off, or for a pane without a
 * workspace, nothing is raised.
 */
import type { ServiceEvent } from '../../../domain/service/service-event'
import type { Pane } from '../../../domain/workspaces/snapshot'
import { findPaneInSnapshot } from '../../../domain/workspaces/snapshot-lookups'
import { t } from '../../../locales/i18n'
import { shell } from '../../model/state/shell-store'
import { paneOrigin } from '../alarms/pane-origin'
import { raiseAlarm } from '../alarms/raise-alarm'
import { tabName } from '../workspaces/tab-name'
import { formatDuration } from './format-duration'

type CompletionEvent = Extract<ServiceEvent, { kind: 'terminalExited' | 'terminalTaskCompleted' }>

/** Tells the user that something has ended in a workspace. Temporary terminals stay quiet. */
export function raiseCompletionAlarm(event: CompletionEvent): void {
  const { snapshot, preferences } = shell.getState()
  const location = findPaneInSnapshot(snapshot, event.paneId)
  if (!preferences.terminalCompletionAlarms || !location?.workspace) return

  const { workspace, tab, pane } = location
  // Not awaited, so callers do not learn when or whether the alarm was raised.
  void raiseAlarm({
    title: t('app.alarms.taskDone'),
    body: completionText(event, pane),
    category: 'completion',
    event:
      event.kind === 'terminalExited'
        ? [pane.id, event.exitCode]
        : [pane.id, event.command, event.durationMs],
    ...paneOrigin(workspace, tab, pane, tabName(tab)),
  })
}

function completionText(event: CompletionEvent, pane: Pane): string {
  if (event.kind === 'terminalExited') {
    return t('app.alarms.exited', { name: pane.title || t('app.labels.shell'), code: event.exitCode })
  }
  // A command of blanks alone counts as none: the pane's title takes its place, and the general
  // label if that is empty too.
  const task = event.command.trim() || pane.title || t('app.alarms.terminalTask')
  return `${task} · ${formatDuration(Number(event.durationMs))}`
}
