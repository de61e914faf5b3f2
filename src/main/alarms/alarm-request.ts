/*
 * Turns an unknown value into an alarm request or throws. Text is measured against the longest
 * lengths that an alarm may have, choices against fixed lists, and the target goes through its own
 * check, which may end in that of a pane. The result is a new object, so unknown members do not
 * get through.
 */
import {
  ALARM_CATEGORIES,
  type AlarmPane,
  type AlarmRequest,
  type AlarmTarget,
} from '../../domain/alarms/alarm'
import { LONGEST_ALARM_BODY, LONGEST_ALARM_LINE } from '../../domain/alarms/fit-alarm'
import { requireId, requireObject, requireOneOf, requireString } from '../hub/validators'

const INVALID = 'Invalid notification payload.'

export function requireAlarmRequest(value: unknown): AlarmRequest {
  const { title, subtitle, body, category, sound, delivery, target } = requireObject(value)
  // Subtitle and target may be missing, but null is no substitute: it goes to the check and is
  // refused.
  return {
    title: requireText(title, LONGEST_ALARM_LINE),
    subtitle: subtitle === undefined ? undefined : requireText(subtitle, LONGEST_ALARM_LINE),
    body: requireText(body, LONGEST_ALARM_BODY),
    category: requireOneOf(category, ALARM_CATEGORIES, INVALID),
    sound: requireOneOf(sound, [true, false], INVALID),
    delivery: requireOneOf(delivery, ['background-only', 'always'], INVALID),
    target: target === undefined ? undefined : requireAlarmTarget(target),
  }
}

/** The first known member says what kind of target it is. */
function requireAlarmTarget(value: unknown): AlarmTarget {
  const target = requireObject(value)
  const { notificationHistory, workflowRunId, settingsPage, codexNoDaemonPrompt } = target
  // The order decides: a target with both notificationHistory and workflowRunId keeps the first,
  // and the second is dropped unchecked.
  if (notificationHistory !== undefined) {
    return { notificationHistory: requireString(notificationHistory, 'notificationHistory') }
  }
  if (workflowRunId !== undefined) return { workflowRunId: requireId(workflowRunId, 'workflowRunId') }
  if (settingsPage !== undefined) return { settingsPage: requireString(settingsPage, 'settingsPage') }
  // Null is a value of its own here, unlike undefined, and must be caught before requireObject
  // gets it.
  if (codexNoDaemonPrompt === null) return { codexNoDaemonPrompt }
  if (codexNoDaemonPrompt !== undefined) {
    return { codexNoDaemonPrompt: requireAlarmPane(requireObject(codexNoDaemonPrompt)) }
  }
  return requireAlarmPane(target)
}

function requireAlarmPane({ workspaceId, sessionTabId, paneId }: Record<string, unknown>): AlarmPane {
  // Workspace and tab may be empty strings, while the pane always needs a valid id.
  return {
    workspaceId: workspaceId === '' ? '' : requireId(workspaceId, 'workspaceId'),
    sessionTabId: sessionTabId === '' ? '' : requireId(sessionTabId, 'sessionTabId'),
    paneId: requireId(paneId, 'paneId'),
  }
}

function requireText(value: unknown, longest: number): string {
  // Length counts UTF-16 units, so many an emoji counts as two. An empty text passes.
  if (typeof value !== 'string' || value.length > longest) throw new Error(INVALID)
  return value
}
