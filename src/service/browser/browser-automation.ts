import { randomUUID } from 'node:crypto'
import { EventEmitter, once } from 'node:events'
import {
  type BrowserActionResult,
  COMMAND_START_MS,
  longestCommandMs,
  TAKEN_BACK,
} from '../../domain/browser-automation/automation-relay'
import { STOPPED_HALFWAY } from '../../domain/browser-automation/browser-command'
import { parseJson } from '../../domain/parse-json'
import { isPlainRecord } from '../../domain/plain-record'
import { isWholeNumber } from '../../domain/whole-number'
import type { Connection } from '../connections/connection'
import type { MessageCodec } from '../connections/message-codec'
import { invalidArgument } from '../requests/failure'
import type { RequestHandlers } from '../requests/requests'
import type { BrowserSessions } from './browser-sessions'

const NO_PAGE =
  'No browser page is connected to this terminal. One opens as soon as the user rests from typing, with: quilfen review browser <address>'
/** The way to it and its first document take their time. */
const PAGE_OPENS_WITHIN_MS = 15_000
const DISCONNECTED = 'Browser control is no longer connected.'

/** A browser page that a client lets the agent in a pane use. */
interface ConnectedPage {
  browserId: string
  paneId: string
  controllerId: string
  connection: Connection
  /** How far the client's clock is ahead of this machine's. */
  clientAheadMs: number
  /** Ends when the last command that was given to the page has ended. */
  turn: Promise<unknown>
  /** The command that the page works on. */
  running?: { id: string; settle(result: BrowserActionResult): void }
}

/** Takes the commands of agents to their browser pages, which live in the windows of clients. */
export class BrowserAutomation {
  private readonly pages = new Map<string, ConnectedPage>()
  /** By page, the pane of its agent. The page that was connected or asked for last stands last. */
  private readonly order = new Map<string, string>()
  /** Tells of each page that shows what it was opened for, by its id. */
  private readonly arrivals = new EventEmitter()
  /** By pane, the page that its agent has asked for. */
  private readonly expected = new Map<string, Promise<unknown>>()

  constructor(private readonly codec: MessageCodec) {}

  /**
   * The window that opens the page needs a moment, and the agent's next command must not find nothing, or what the page
   * showed before.
   */
  expectPage(browserId: string, paneId: string): void {
    this.makeNewest(browserId, paneId)
    const arrival = once(this.arrivals, browserId, { signal: AbortSignal.timeout(PAGE_OPENS_WITHIN_MS) })
    const giveUp = () => {}
    this.expected.set(paneId, arrival.catch(giveUp))
  }

  /** Runs the command, as JSON, on the pane's newest page, for as long as its caller is there. */
  async run(paneId: string, payloadJson: string, callerGone: AbortSignal): Promise<BrowserActionResult> {
    await this.expected.get(paneId)
    const page = [...this.order.keys()]
      .map(browserId => this.pages.get(browserId))
      .findLast(page => page?.paneId === paneId)
    if (!page) throw invalidArgument(NO_PAGE)
    const result = page.turn.then(() => this.give(page, payloadJson, callerGone))
    page.turn = result
    return result
  }

  private give(
    page: ConnectedPage,
    payloadJson: string,
    callerGone: AbortSignal,
  ): Promise<BrowserActionResult> {
    const { browserId, controllerId, connection, clientAheadMs } = page
    if (this.pages.get(browserId) !== page || callerGone.aborted)
      return Promise.resolve({ error: DISCONNECTED })
    const command = parseJson(payloadJson)
    const limitMs = longestCommandMs(isPlainRecord(command) && command.action)
    const commandId = randomUUID()
    const send = (deadlineUnixMs: string) => {
      const command = { browserId, controllerId, commandId, deadlineUnixMs, payloadJson }
      connection.send(this.codec.encodeBrowserCommand(command))
    }
    return new Promise(resolve => {
      const settle = (result: BrowserActionResult) => {
        clearTimeout(tooLate)
        callerGone.removeEventListener('abort', giveUp)
        page.running = undefined
        resolve(result)
      }
      const giveUp = () => {
        send(TAKEN_BACK)
        settle({ error: 'The browser did not answer in time.' })
      }
      const tooLate = setTimeout(giveUp, limitMs)
      callerGone.addEventListener('abort', giveUp)
      page.running = { id: commandId, settle }
      send(String(Date.now() + clientAheadMs + COMMAND_START_MS))
    })
  }

  /** Clients of former versions do not tell what time it is there. */
  attach(
    browserId: string,
    paneId: string,
    controllerId: string,
    connection: Connection,
    clientTime: unknown,
  ): void {
    if (this.pages.get(browserId)?.controllerId === controllerId) {
      this.arrivals.emit(browserId)
      return
    }
    this.remove(browserId)
    // A page that comes back to its agent, as after a break of the connection, keeps its place.
    if (this.order.get(browserId) !== paneId) this.makeNewest(browserId, paneId)
    this.pages.set(browserId, {
      browserId,
      paneId,
      controllerId,
      connection,
      clientAheadMs: isWholeNumber(clientTime, 0, Number.MAX_SAFE_INTEGER) ? clientTime - Date.now() : 0,
      turn: Promise.resolve(),
    })
    this.arrivals.emit(browserId)
  }

  detach(browserId: string, controllerId: string): void {
    if (this.pages.get(browserId)?.controllerId === controllerId) this.remove(browserId)
  }

  /** What comes late, or from another client, is dropped. */
  complete(browserId: string, commandId: string, payloadJson: string, connection: Connection): void {
    const page = this.pages.get(browserId)
    if (page?.connection !== connection || page.running?.id !== commandId) return
    const result = parseJson(payloadJson)
    page.running.settle(
      isPlainRecord(result)
        ? (result as unknown as BrowserActionResult)
        : { error: 'The browser gave no readable answer.' },
    )
  }

  endAll(connection: Connection): void {
    for (const page of this.pages.values()) if (page.connection === connection) this.remove(page.browserId)
  }

  private makeNewest(browserId: string, paneId: string): void {
    this.order.delete(browserId)
    this.order.set(browserId, paneId)
  }

  private remove(browserId: string): void {
    const page = this.pages.get(browserId)
    this.pages.delete(browserId)
    page?.running?.settle({ error: STOPPED_HALFWAY })
  }
}

export function browserAutomationRequests(automation: BrowserAutomation, sessions: BrowserSessions) {
  return {
    browserAutomation(
      { operation, browserId, paneId, controllerId, commandId, payloadJson },
      { connection },
    ) {
      if (browserId === '') throw invalidArgument('The browser page has no id.')
      if (operation === 'attach') {
        automation.attach(browserId, paneId, controllerId, connection, parseJson(payloadJson))
      } else if (operation === 'detach') automation.detach(browserId, controllerId)
      else if (operation === 'take-over') sessions.takeOver(browserId)
      else if (operation === 'hand-back') sessions.handBack(browserId)
      else if (operation === 'complete') automation.complete(browserId, commandId, payloadJson, connection)
      else throw invalidArgument(`A browser page cannot be told to ${operation}.`)
      return { browserAutomationJson: '{}' }
    },
  } satisfies Partial<RequestHandlers>
}
