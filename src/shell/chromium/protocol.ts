import type { ProtocolMapping } from 'devtools-protocol/types/protocol-mapping'
import { CallCutOff } from '../page-tools'
import { createEvent, type Event, type Off } from '../subscription'

type Commands = ProtocolMapping.Commands
type Events = ProtocolMapping.Events

/** Talks with one target of the browser, or with the browser itself. */
export interface Session {
  send<Method extends keyof Commands>(
    method: Method,
    ...params: Commands[Method]['paramsType']
  ): Promise<Commands[Method]['returnType']>
  on<Name extends keyof Events>(name: Name, listener: (params: Events[Name][0]) => void): Off
  /** Hears everything. */
  onAny(listener: (event: ProtocolEvent) => void): Off
  /** Hears the name of an event that is too long to be read. */
  onUnread(listener: (method: string) => void): Off
}

interface ProtocolEvent {
  method: string
  params: unknown
}

interface Message {
  id?: number
  sessionId?: string
  method?: string
  params?: unknown
  result?: unknown
  error?: { message: string }
}

interface OpenCall {
  method: string
  sessionId: string | undefined
  resolve: (result: never) => void
  reject: (reason: Error) => void
}

/** Stands for the names of all events. */
const ANY = '*'
/** Stands for what nobody has read. */
const UNREAD = '?'

/** The DevTools protocol, whatever carries its texts. */
export class Protocol {
  readonly browser = this.session()
  readonly #send: (text: string) => void
  readonly #openCalls = new Map<number, OpenCall>()
  readonly #events = new Map<string, Event<never>>()
  /** What each session was reached through: that of a frame through its page, for example. */
  readonly #parents = new Map<string, string>()
  #lastId = 0
  #hasEnded = false

  constructor(send: (text: string) => void) {
    this.#send = send
  }

  session(sessionId?: string): Session {
    const listen = (name: string, listener: (value: never) => void) => {
      const key = `${sessionId ?? ''}:${name}`
      const event = this.#events.get(key) ?? createEvent<never>()
      this.#events.set(key, event)
      return event.on(listener)
    }
    return {
      send: (method, ...[params]) => {
        const id = ++this.#lastId
        const answer = new Promise<never>((resolve, reject) => {
          this.#openCalls.set(id, { method, sessionId, resolve, reject })
          if (this.#hasEnded) this.end()
          else this.#send(JSON.stringify({ id, sessionId, method, params }))
        })
        // Many settings are sent to targets that may be gone a moment later, and nobody waits for the answers.
        answer.catch(() => {})
        return answer
      },
      on: (name, listener) => listen(name, listener),
      onAny: listener => listen(ANY, listener),
      onUnread: listener => listen(UNREAD, listener),
    }
  }

  receive(text: string): void {
    const message = JSON.parse(text) as Message
    if (message.id === undefined) {
      this.#tell(message)
      return
    }
    const call = this.#openCalls.get(message.id)
    this.#openCalls.delete(message.id)
    if (message.error) call?.reject(new Error(`${call.method}: ${message.error.message}`))
    else call?.resolve(message.result as never)
  }

  /** Only names an event. */
  pass(sessionId: string, method: string): void {
    this.#events.get(`${sessionId}:${UNREAD}`)?.emit(method as never)
  }

  /** Rejects what the browser can no longer answer. */
  end(): void {
    this.#hasEnded = true
    this.#rejectCalls('the browser has ended', () => true)
  }

  #tell({ sessionId = '', method, params }: Message): void {
    this.#events.get(`${sessionId}:${method}`)?.emit(params as never)
    this.#events.get(`${sessionId}:${ANY}`)?.emit({ method, params } as never)
    if (method === 'Target.attachedToTarget') {
      this.#parents.set((params as { sessionId: string }).sessionId, sessionId)
    } else if (method === 'Target.detachedFromTarget')
      this.#forget((params as { sessionId: string }).sessionId)
  }

  #forget(sessionId: string): void {
    // Chromium says nothing of what goes with it.
    for (const [child, parent] of this.#parents)
      if (parent === sessionId)
        this.#tell({ sessionId, method: 'Target.detachedFromTarget', params: { sessionId: child } })
    this.#parents.delete(sessionId)
    this.#rejectCalls('the page has ended', call => call.sessionId === sessionId)
    for (const key of this.#events.keys()) if (key.startsWith(`${sessionId}:`)) this.#events.delete(key)
  }

  #rejectCalls(reason: string, concerns: (call: OpenCall) => boolean): void {
    for (const [id, call] of this.#openCalls) {
      if (!concerns(call)) continue
      this.#openCalls.delete(id)
      call.reject(new CallCutOff(`${call.method}: ${reason}`))
    }
  }
}
