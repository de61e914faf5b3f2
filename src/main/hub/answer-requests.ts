import type { RequestChannel, Signature } from '../../domain/channels/channel'
import { windowsUsing } from '../../domain/channels/channels'
import { answer, type Caller } from '../../shell/channel'

/** Who has asked, and the machine that the page showed then: all that it asks of a machine is meant for that one. */
export interface Asker extends Caller {
  /** Empty before it has shown any. */
  readonly machineId: string
}

/** The core's side of a table of channels. What a page sends is not to be trusted until it has been checked. */
export type RequestHandlers<Channels> = {
  [Member in keyof Channels]: Channels[Member] extends RequestChannel<infer Call>
    ? (from: Asker, ...words: unknown[]) => ReturnType<Call> | Promise<ReturnType<Call>>
    : never
}

type Channels = Record<string, RequestChannel<Signature>>

/** Compiles only when every request of the table has its handler, and when none is left over. */
export function answerRequests<Table extends Channels, Handlers extends RequestHandlers<Table>>(
  table: Table,
  handlers: Handlers & Record<Exclude<keyof Handlers, keyof Table>, never>,
): void {
  for (const [member, { name, refusal }] of Object.entries(table)) {
    const handler = handlers[member as keyof Table] as Handler
    const answerSafely = async (caller: Caller, machineId: unknown, ...words: unknown[]) => {
      try {
        return await handler({ ...caller, machineId: String(machineId) }, ...words)
      } catch (error) {
        throw withServiceCode(error)
      }
    }
    answer(name, answerSafely, { roles: windowsUsing(name), refusal })
  }
}

type Handler = (from: Asker, ...words: unknown[]) => unknown

/** Pages get a failure as one text, and know expected ones by the service's code, which is the error's name here. */
function withServiceCode(error: unknown): unknown {
  const hasCode = error instanceof Error && /^[A-Z][A-Z0-9_]+$/.test(error.name)
  return hasCode ? new Error(`${error.name}: ${error.message}`) : error
}
