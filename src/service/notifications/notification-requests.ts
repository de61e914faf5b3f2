/*
 * Answers the `notification` request by its `action`: `list` gives the entries as JSON,
 * `mark_seen` marks those whose ids stand in the JSON arguments, and anything else is refused as
 * an invalid argument.
 */
import { parseJson } from '../../domain/parse-json'
import { isPlainRecord } from '../../domain/plain-record'
import { invalidArgument } from '../requests/failure'
import type { RequestHandlers } from '../requests/requests'
import { stringArray } from '../state/value-readers'
import type { Notifications } from './notifications'

export function notificationRequests(notifications: Notifications) {
  return {
    notification({ action, argumentsJson }) {
      // Listing leaves `argumentsJson` unread, so nothing in there can make it fail.
      if (action === 'list')
        return { notificationJson: JSON.stringify({ notifications: notifications.list() }) }
      if (action !== 'mark_seen') throw invalidArgument(`Notifications have no such action: ${action}`)
      const given = parseJson(argumentsJson)
      if (!isPlainRecord(given) || !Array.isArray(given.ids)) throw invalidArgument('The ids must be a list.')
      notifications.markSeen(stringArray(given.ids))
      return { notificationJson: '{}' }
    },
  } satisfies Partial<RequestHandlers>
}
