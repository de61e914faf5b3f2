/*
 * Listens to the console and network events of a page, and turns errors, warnings and failed
 * requests into lines of a log. All holders of one page share a single log, which begins with the
 * first lease and stops with the last release. Console messages pass through a listener for each
 * process, while network events keep a map of requests up to date. The leases answer from that
 * same map whether the page still waits for its server.
 */
import { randomUUID } from 'node:crypto'
import type { Protocol } from 'devtools-protocol'
import { redactDiagnostic, shortenDiagnosticURL } from '../../domain/browser-automation/browser-diagnostics'
import { parseJson } from '../../domain/parse-json'
import { fieldsOf } from '../../domain/plain-record'
import { plainWord, quoted } from '../../domain/prompts/quoted'
import type { BrowserPage } from '../../shell/browser-page'
import { pageTools } from '../../shell/browser-pages'
import type { Off } from '../../shell/subscription'
import { EventLog, type EventLogLease } from './event-log'

const MAX_REQUESTS = 500
const REPORTED_TYPES = ['Document', 'XHR', 'Fetch', 'Script', 'EventSource', 'WebSocket']
const READING_METHODS = ['GET', 'HEAD']

interface Problem {
  /** Milliseconds since 1970. */
  time: number
  line: string
}

interface KnownRequest {
  method: string
  url: string
  type?: string
  /** Milliseconds since 1970. */
  time: number
  isAnswered: boolean
}

export interface RequestsOfPage {
  /** Whether a script of the page waits for what it has asked its server between these times. */
  isAsking(since: number, until?: number): boolean
  /** The same only for what may change something there, such as an order. */
  isSending(since: number): boolean
}

type DiagnosticsLease = EventLogLease<Problem> & RequestsOfPage

/**
 * What the leases of one page share. `holders` counts the leases not yet released, and `stop` runs
 * when it falls to 0.
 */
interface HeldLog {
  log: EventLog<Problem>
  requests: ReadonlyMap<string, KnownRequest>
  holders: number
  stop: Off
}

const held = new WeakMap<BrowserPage, HeldLog>()

/** Keeps the errors and failed requests of a page while anybody holds the log. */
export function holdBrowserDiagnostics(page: BrowserPage): DiagnosticsLease {
  const shared = held.get(page) ?? beginLog(page)
  held.set(page, shared)
  shared.holders += 1
  // Each lease counts once, so releasing it twice cannot take away the hold of another.
  let isHeld = true
  // Both ends of the span count, and it is open when `until` is left out. With since 1000 and
  // until 2000, an unanswered Fetch begun at 2000 is found and one begun at 2001 is not. A request
  // without a known type is left out.
  const asked = (since: number, until = Number.POSITIVE_INFINITY) =>
    [...shared.requests.values()].filter(
      ({ type = '', time, isAnswered }) =>
        !isAnswered && ['XHR', 'Fetch', 'WebSocket'].includes(type) && time >= since && time <= until,
    )
  return {
    state: shared.log,
    isAsking: (since, until) => asked(since, until).length > 0,
    // Sent WebSocket frames are kept under GET, so they count as asking but not as sending.
    isSending: since => asked(since).some(({ method }) => !READING_METHODS.includes(method)),
    release() {
      if (!isHeld) return
      isHeld = false
      shared.holders -= 1
      if (shared.holders > 0) return
      // Forgotten before it is stopped, so the next holder begins a new log with no lines from
      // this one.
      held.delete(page)
      shared.stop()
    },
  }
}

function beginLog(page: BrowserPage): HeldLog {
  const log = new EventLog<Problem>()
  const add = (line: string) => log.add({ time: Date.now(), line })
  const requests = new Map<string, KnownRequest>()
  const tools = pageTools(page)
  // Random for each log, so that lines told by its own error script can be recognised among the
  // page's console messages.
  const errorMark = randomUUID()
  /** Ends the listening to each process. Chromium first tells everything that has been logged there before. */
  const heard = new Map<string | undefined, { isCurrent: boolean; stop: Off }>()
  const hearConsole = (frame?: string) => {
    // A frame can finish loading many times, but is listened to once. If enabling its console
    // fails, its entry is removed and the next load tries again.
    if (heard.has(frame)) return
    const script = tools.send(
      'Page.addScriptToEvaluateOnNewDocument',
      { source: errorWatch(errorMark), runImmediately: true },
      frame,
    ) as Promise<Protocol.Page.AddScriptToEvaluateOnNewDocumentResponse>
    const process = {
      isCurrent: false,
      stop() {
        tools.send('Console.disable', {}, frame).catch(() => {})
        // Removal waits for the identifier of the added script, so it also works when the log
        // stops before that answer has come.
        script
          .then(added => tools.send('Page.removeScriptToEvaluateOnNewDocument', added, frame))
          .catch(() => {})
      },
    }
    // Registered before the console is enabled: the older messages that come first then find
    // `isCurrent` false and are dropped.
    heard.set(frame, process)
    tools.send('Console.enable', {}, frame).then(
      () => {
        process.isCurrent = true
      },
      () => heard.delete(frame),
    )
  }
  const hearMessage = (message: Protocol.Console.ConsoleMessage, frame: string | undefined) => {
    if (!heard.get(frame)?.isCurrent) return
    const isError = message.text.startsWith(errorMark)
    // After the mark comes JSON, whose text, address and line replace those of the message. Its
    // level becomes error, without which the next check would drop it as a debug message.
    const told = isError ? { ...message, ...readError(message.text.slice(errorMark.length)) } : message
    // Failed requests are reported from the network events, so the console's own lines about them
    // would tell the same thing twice.
    if (!['error', 'warning'].includes(told.level) || told.source === 'network') return
    add(consoleLine(told, frame === undefined ? undefined : told.url))
  }

  const stopProtocol = tools.protocol(({ method, params, frame }) => {
    // Until then it may still belong to the process of the page around it.
    if (method === 'Page.frameStoppedLoading') hearConsole(frame)
    if (method === 'Console.messageAdded') {
      hearMessage((params as Protocol.Console.MessageAddedEvent).message, frame)
    } else {
      const line = hearNetwork(requests, method, params)
      // Requests of a frame in another process still enter the map and count as asking, but their
      // failures are not logged.
      if (line && frame === undefined) add(line)
    }
  })
  hearConsole()
  return {
    log,
    requests,
    holders: 0,
    stop() {
      stopProtocol()
      for (const { stop } of heard.values()) stop()
    },
  }
}

/**
 * Chromium tells of uncaught errors only in the site's own world. They leave it by the console, on a level that
 * developer tools hide.
 */
function errorWatch(mark: string): string {
  // `console.debug` is taken when the script runs, so replacing it later does not affect `tell`.
  // Failed loads of images and the like carry no message and do not pass the `text` check.
  return `{
    const tell = console.debug.bind(console)
    addEventListener('error', ({ message: text, filename: url, lineno: line }) => {
      if (text) tell('${mark}' + JSON.stringify({ text, url, line }))
    })
  }`
}

/** A site that has replaced its console learns the mark, and can say anything under it. */
function readError(json: string) {
  const { text, url, line } = fieldsOf(parseJson(json))
  return { level: 'error' as const, text: String(text), url: String(url ?? ''), line: Number(line) }
}

function consoleLine(
  { level, text, url, line }: Pick<Protocol.Console.ConsoleMessage, 'level' | 'text' | 'url' | 'line'>,
  frame: string | undefined,
): string {
  const source = url ? ` (${quoted(`${shortenDiagnosticURL(url)}:${line ?? 0}`)})` : ''
  const place = frame ? ` [frame ${quoted(shortenDiagnosticURL(frame))}]` : ''
  return `console ${level}: ${quoted(redactDiagnostic(text))}${source}${place}`
}

/** Answers the line for a request that has failed. */
function hearNetwork(
  requests: Map<string, KnownRequest>,
  method: string,
  params: unknown,
): string | undefined {
  switch (method) {
    case 'Network.requestWillBeSent': {
      const { requestId, request, type } = params as Protocol.Network.RequestWillBeSentEvent
      // A redirect comes again under the same id. Setting an existing key would keep its old place
      // in the map, so it is deleted first and counts as the newest.
      requests.delete(requestId)
      requests.set(requestId, {
        method: request.method || 'GET',
        url: request.url,
        type,
        time: Date.now(),
        isAnswered: false,
      })
      // A Map gives its keys in order of insertion, so the first is the oldest: the 501st request
      // pushes out the first.
      if (requests.size > MAX_REQUESTS) requests.delete(requests.keys().next().value!)
      return undefined
    }
    case 'Network.responseReceived': {
      const { requestId, response, type } = params as Protocol.Network.ResponseReceivedEvent
      const request = requests.get(requestId)
      if (request) request.isAnswered = true
      const hasFailed = response.status >= 400 && REPORTED_TYPES.includes(type)
      // The request stays in the map, marked as answered, until its loading ends. A 404 for a
      // script gives a line, one for an image none.
      return request && hasFailed ? failureLine(request, String(response.status)) : undefined
    }
    case 'Network.loadingFailed': {
      const { requestId, canceled, errorText, blockedReason, type } =
        params as Protocol.Network.LoadingFailedEvent
      const request = requests.get(requestId)
      requests.delete(requestId)
      const isReported = REPORTED_TYPES.includes(type ?? request?.type)
      // Requests that were cancelled or aborted, often because the page moved on, are no failures
      // to report. Nor is one whose beginning was not seen, since its address is unknown.
      if (!request || canceled || errorText === 'net::ERR_ABORTED' || !isReported) return undefined
      return failureLine(request, blockedReason ? `blocked (${blockedReason})` : errorText)
    }
    case 'Network.loadingFinished':
    case 'Network.webSocketClosed':
      requests.delete((params as Protocol.Network.LoadingFinishedEvent).requestId)
      return undefined
    // What a page is pressed for often goes this way, and the answer, too.
    case 'Network.webSocketFrameSent':
    case 'Network.webSocketFrameReceived': {
      const { requestId } = params as Protocol.Network.WebSocketFrameSentEvent
      const isAnswered = method === 'Network.webSocketFrameReceived'
      // The last frame decides for the whole socket: one sent at 1000 leaves it unanswered since
      // 1000, and the next one received marks it answered.
      requests.set(requestId, { method: 'GET', url: '', type: 'WebSocket', time: Date.now(), isAnswered })
      return undefined
    }
    default:
      return undefined
  }
}

function failureLine({ method, url }: KnownRequest, reason: string): string {
  return `request failed: ${plainWord(method) ?? quoted(method)} ${quoted(shortenDiagnosticURL(url))} → ${reason}`
}
