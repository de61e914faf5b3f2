import { fitAlarm } from '../../../domain/alarms/fit-alarm'
import type { ServiceEvent } from '../../../domain/service/service-event'
import type { Pane } from '../../../domain/workspaces/snapshot'
import { findPaneInSnapshot } from '../../../domain/workspaces/snapshot-lookups'
import { workspaceName } from '../../../domain/workspaces/workspace-name'
import { t } from '../../../locales/i18n'
import { shell } from '../../model/state/shell-store'
import { tabName } from '../workspaces/tab-name'
import { formatDuration } from './format-duration'

type CompletionEvent = Extract<ServiceEvent, { kind: 'terminalExited' | 'terminalTaskCompleted' }>

/** Tells the user that something has ended in a workspace. Temporary terminals stay quiet. */
export function raiseCompletionAlarm(event: CompletionEvent): void {
  const { snapshot, preferences } = shell.getState()
  const location = findPaneInSnapshot(snapshot, event.paneId)
  if (!preferences.terminalCompletionAlarms || !location?.workspace) return

  const { workspace, tab, pane } = location
  const alarm = fitAlarm({
    title: t('app.alarms.taskDone'),
    subtitle: `${workspaceName(workspace)} · ${tabName(tab)}`,
    body: completionText(event, pane),
    category: 'completion',
    sound: preferences.alarmSound,
    delivery: preferences.alarmDelivery,
    target: { workspaceId: workspace.id, sessionTabId: tab.id, paneId: pane.id },
  })
  // Nobody waits for an alarm, and another message would only disturb more.
  quilfen.showAlarm(alarm).catch(() => {})
}

function completionText(event: CompletionEvent, pane: Pane): string {
  if (event.kind === 'terminalExited') {
    return t('app.alarms.exited', { name: pane.title || t('app.labels.shell'), code: event.exitCode })
  }
  const task = event.command.trim() || pane.title || t('app.alarms.terminalTask')
  return `${task} · ${formatDuration(Number(event.durationMs))}`
}
