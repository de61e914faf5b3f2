/*
 * Turns a notification's actions and target into buttons, and picks where a click on its alarm
 * leads. Each action passes through buttonFor, which drops unknown kinds; the target supplies a
 * button only when none is left. The click is resolved from those same buttons, so the two cannot
 * disagree.
 */
import type { AlarmPane, AlarmTarget } from '../alarms/alarm'
import type { NotificationAction, ServiceNotification } from './service-notification'

export interface NotificationButton {
  /** The last word of its text's key. */
  name: 'openPane' | 'openRun' | 'openSettings' | 'addNoDaemon'
  primary: boolean
  target: AlarmTarget
}

/** The buttons of an entry. Without any that this client knows, one leads to its target. */
export function notificationActions({ actions, target }: ServiceNotification): NotificationButton[] {
  const pane = target?.kind === 'pane' ? paneOf(target) : null
  const buttons = (actions ?? []).flatMap(action => {
    const button = buttonFor(action, pane)
    // Only an explicit true counts, since the flag may be null or absent.
    return button ? [{ ...button, primary: action.primary === true }] : []
  })
  // This tests the buttons, not the actions: a list of nothing but unknown kinds still falls back
  // to the target.
  if (buttons.length > 0) return buttons
  if (pane) return [{ name: 'openPane', primary: true, target: pane }]
  if (target?.kind !== 'workflowRun') return []
  return [{ name: 'openRun', primary: true, target: { workflowRunId: target.runId } }]
}

/** Where a click on its alarm leads. */
export function notificationTarget(notification: ServiceNotification): AlarmTarget | undefined {
  const buttons = notificationActions(notification)
  // Without a primary button the first one decides, and without buttons the result is undefined.
  return (buttons.find(({ primary }) => primary) ?? buttons[0])?.target
}

function buttonFor(
  action: NotificationAction,
  pane: AlarmPane | null,
): Omit<NotificationButton, 'primary'> | null {
  switch (action.kind) {
    case 'openPane':
      return { name: 'openPane', target: paneOf(action) }
    case 'openWorkflowRun':
      return { name: 'openRun', target: { workflowRunId: action.runId } }
    case 'openSettings':
      return { name: 'openSettings', target: { settingsPage: action.page } }
    case 'promptCodexNoDaemon':
      // The pane comes from the notification's target, as this action carries none; it is null
      // when the target is no pane.
      return { name: 'addNoDaemon', target: { codexNoDaemonPrompt: pane } }
    default:
      // A newer service knows more.
      return null
  }
}

/**
 * Copies just the three ids, so that kind and primary don't leak into the alarm target.
 */
function paneOf({ workspaceId, sessionTabId, paneId }: AlarmPane): AlarmPane {
  return { workspaceId, sessionTabId, paneId }
}
