import type { RequestChannel } from '../../domain/channels/channel'
import { type Requests, requests } from '../../domain/channels/channels'
import { answer, type Caller } from '../../shell/channel'

/** The core's side of a table of channels. What a page sends is not to be trusted until it has been checked. */
export type RequestHandlers<Channels> = {
  [Member in keyof Channels]: Channels[Member] extends RequestChannel<infer Call>
    ? (from: Caller, ...words: unknown[]) => ReturnType<Call> | Promise<ReturnType<Call>>
    : never
}

/** Compiles only when every request that pages can make has its handler, and when none is left over. */
export function answerRequests<Handlers extends RequestHandlers<typeof requests>>(
  handlers: Handlers & Record<Exclude<keyof Handlers, keyof Requests>, never>,
): void {
  for (const [member, { name }] of Object.entries(requests)) {
    const handler: Handler = handlers[member as keyof Requests]
    answer(name, async (from, ...words) => {
      try {
        return await handler(from, ...words)
      } catch (error) {
        throw withServiceCode(error)
      }
    })
  }
}

type Handler = (from: Caller, ...words: unknown[]) => unknown

/** Pages get a failure as one text, and know expected ones by the service's code, which is the error's name here. */
function withServiceCode(error: unknown): unknown {
  const hasCode = error instanceof Error && /^[A-Z][A-Z0-9_]+$/.test(error.name)
  return hasCode ? new Error(`${error.name}: ${error.message}`) : error
}
