/*
 * Validates what a window sends to raise an alarm, with the shared validators and one message for
 * most of its own fields. alarmRequests calls it before anything else, so a bad request throws
 * before it can be remembered under its key or shown.
 */
import {
  ALARM_CATEGORIES,
  type AlarmPane,
  type AlarmRequest,
  type AlarmTarget,
} from '../../domain/alarms/alarm'
import { LONGEST_ALARM_BODY, LONGEST_ALARM_LINE } from '../../domain/alarms/fit-alarm'
import {
  requireBoolean,
  requireId,
  requireObject,
  requireOneOf,
  requireString,
  requireText,
} from '../hub/validators'

const INVALID = 'Invalid notification payload.'

export function requireAlarmRequest(value: unknown): AlarmRequest {
  const { title, subtitle, body, category, sound, delivery, target, key } = requireObject(value)
  // Members are copied by name. An absent subtitle, target or key becomes undefined; without a
  // key, the request is not matched with earlier ones.
  return {
    title: requireText(title, 0, LONGEST_ALARM_LINE, INVALID),
    subtitle: subtitle === undefined ? undefined : requireText(subtitle, 0, LONGEST_ALARM_LINE, INVALID),
    body: requireText(body, 0, LONGEST_ALARM_BODY, INVALID),
    category: requireOneOf(category, ALARM_CATEGORIES, INVALID),
    sound: requireBoolean(sound, INVALID),
    delivery: requireOneOf(delivery, ['background-only', 'always'], INVALID),
    target: target === undefined ? undefined : requireAlarmTarget(target),
    key: key === undefined ? undefined : requireString(key, 'key'),
  }
}

/** The first known member says what kind of target it is. */
function requireAlarmTarget(value: unknown): AlarmTarget {
  const target = requireObject(value)
  const { notificationHistory, workflowRunId, settingsPage, codexNoDaemonPrompt } = target
  // Tests for undefined and not for truth, so a member that is present but empty or null still
  // picks its kind and has to pass that check.
  if (notificationHistory !== undefined) {
    return { notificationHistory: requireString(notificationHistory, 'notificationHistory') }
  }
  if (workflowRunId !== undefined) return { workflowRunId: requireId(workflowRunId, 'workflowRunId') }
  if (settingsPage !== undefined) return { settingsPage: requireString(settingsPage, 'settingsPage') }
  // Null is passed on as it is, while an object must describe a pane.
  if (codexNoDaemonPrompt === null) return { codexNoDaemonPrompt }
  if (codexNoDaemonPrompt !== undefined) {
    return { codexNoDaemonPrompt: requireAlarmPane(requireObject(codexNoDaemonPrompt)) }
  }
  // Reached if none of the four members is present; the target's own members must then form a
  // pane.
  return requireAlarmPane(target)
}

function requireAlarmPane({ workspaceId, sessionTabId, paneId }: Record<string, unknown>): AlarmPane {
  // An empty workspaceId or sessionTabId skips requireId, but an empty paneId does not.
  return {
    workspaceId: workspaceId === '' ? '' : requireId(workspaceId, 'workspaceId'),
    sessionTabId: sessionTabId === '' ? '' : requireId(sessionTabId, 'sessionTabId'),
    paneId: requireId(paneId, 'paneId'),
  }
}
