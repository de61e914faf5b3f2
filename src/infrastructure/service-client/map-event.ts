import { readServiceNotification } from '../../domain/notifications/service-notification'
import { parseJson } from '../../domain/parse-json'
import type { ServiceEvent } from '../../domain/service/service-event'
import { type DecodedTerminalFrame, mapTerminalFrame } from './terminal-grid'

/** An event as the schema decodes it: the one member beside the sequence names its kind. */
export type DecodedEvent = {
  sequence: string
  terminalFrame?: DecodedTerminalFrame
  notification?: { notificationJson: string }
} & { [Kind in PlainKind]?: Omit<Extract<ServiceEvent, { kind: Kind }>, 'kind' | 'sequence'> }

type PlainKind = Exclude<ServiceEvent['kind'], 'terminalFrame' | 'notification' | 'disconnected'>

/** Undefined for what this client does not know or cannot read. Throws on a malformed terminal frame. */
export function mapEvent(event: DecodedEvent): ServiceEvent | undefined {
  const { sequence, terminalFrame, notification, ...others } = event
  if (terminalFrame) return { kind: 'terminalFrame', sequence, ...mapTerminalFrame(terminalFrame) }
  if (notification) return notificationEvent(sequence, notification.notificationJson)
  const [kind, body] = Object.entries(others)[0] ?? []
  return kind === undefined ? undefined : ({ kind, sequence, ...body } as ServiceEvent)
}

function notificationEvent(sequence: string, notificationJson: string): ServiceEvent | undefined {
  const notification = readServiceNotification(parseJson(notificationJson))
  return notification && { kind: 'notification', sequence, notification }
}
