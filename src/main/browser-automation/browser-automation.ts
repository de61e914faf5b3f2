import { randomUUID } from 'node:crypto'
import { readBrowserSessions } from '../../domain/browser/browser-session'
import {
  type BrowserActionResult,
  type BrowserAutomationDispatch,
  TAKEN_BACK,
} from '../../domain/browser-automation/automation-relay'
import { errorMessage } from '../../domain/error-message'
import type { ServiceClient } from '../../infrastructure/service-client/service-client'
import { inTime } from '../../shell/in-time'
import type { Off } from '../../shell/subscription'
import type { BrowserView } from '../browser/browser-view'
import { clearBrowserAgentCursor } from './browser-agent-cursor'
import { observeBrowserHumanInput } from './browser-agent-interaction'
import { bindBrowserDownloads } from './browser-downloads'
import { holdBrowserDiagnostics } from './browser-page-diagnostics'
import type { BrowserUploadStaging, StagedUpload } from './browser-upload-staging'
import type { BrowserAutomationNavigation, HeardDocument } from './driven-page'
import { executeBrowserAction } from './execute-browser-action'
import { PageSights } from './page-sights'
import { NAVIGATION_WAIT_MS } from './settle-browser-page'

/** A page and the agent that may use it. */
interface BrowserAutomationLink {
  browserId: string
  /** The terminal pane of the agent. */
  paneId: string
  view: BrowserView
  client: ServiceClient
  /** The window's page that has connected the two. */
  windowId: number
}

/** What a window offers to an agent. */
interface BrowserAutomationOffer extends BrowserAutomationLink {
  navigation: BrowserAutomationNavigation
  files: BrowserUploadStaging
}

interface BrowserAutomationBinding extends BrowserAutomationOffer {
  /** Tells this binding from earlier ones of the same page. */
  id: string
  /** Raised by whatever ends the commands that run. */
  generation: number
  /** The user has the page. */
  paused: boolean
  downloads: ReturnType<typeof bindBrowserDownloads>
  diagnostics: ReturnType<typeof holdBrowserDiagnostics>
  /** What the page may still read. */
  uploads: Set<StagedUpload>
  offs: Off[]
  /** Settles when the agent's last command has been answered. */
  answered: Promise<void>
  /** Of the same tab in another window. It follows when this one ends. */
  other?: BrowserAutomationOffer
}

const bindings = new Map<string, BrowserAutomationBinding>()
const clients = new WeakSet<ServiceClient>()
/**
 * By tab, the pane of the agent that its user has taken the page over from; null since they have handed it back. A
 * connection that breaks, or a pane that is hidden, must not change that, and the machine may not have heard of it.
 */
const takenOver = new Map<string, string | null>()
/** By the panes of the agents. */
const heard = new Map<string, HeardDocument>()

export async function attachBrowserAutomation(
  link: BrowserAutomationLink,
  navigation: BrowserAutomationNavigation,
  files: BrowserUploadStaging,
): Promise<void> {
  const { browserId, paneId, view, client, windowId } = link
  const earlier = bindings.get(browserId)
  const isSame = earlier?.client === client && earlier.view === view && earlier.paneId === paneId
  if (isSame) return
  const offer = { ...link, navigation, files }
  if (earlier?.paneId === paneId && earlier.windowId !== windowId && !(await movesOn(earlier, offer))) return
  // The machine of the earlier one may not be there to hear of it.
  const released = earlier && release(earlier).catch(() => {})
  listen(client)
  const binding: BrowserAutomationBinding = {
    ...offer,
    id: randomUUID(),
    generation: 0,
    paused: takenOver.get(browserId) === paneId,
    downloads: bindBrowserDownloads(view.page),
    diagnostics: holdBrowserDiagnostics(view.page),
    uploads: new Set(),
    offs: [view.ended(() => detachBrowserAutomation(browserId).catch(() => {}))],
    answered: Promise.resolve(),
    other: earlier?.windowId === windowId ? earlier.other : earlier,
  }
  bindings.set(browserId, binding)
  try {
    const [isTakenOver] = await Promise.all([
      isRecordedAsTakenOver(link),
      released,
      inTime(view.led, NAVIGATION_WAIT_MS),
    ])
    if (bindings.get(browserId) !== binding) return
    if (!takenOver.has(browserId)) binding.paused = isTakenOver
    await announce(binding)
  } catch (error) {
    forget(binding)
    throw error
  }
  if (bindings.get(browserId) !== binding) {
    await client.browserAutomation({ operation: 'detach', browserId, controllerId: binding.id })
    return
  }
  watchUser(binding)
}

/**
 * Whether the agent moves on to the page of another window, once it has ended its step here. Where the user has taken
 * over, it stays and waits for them.
 */
async function movesOn(binding: BrowserAutomationBinding, offer: BrowserAutomationOffer): Promise<boolean> {
  binding.other = offer
  await inTime(offer.view.led, NAVIGATION_WAIT_MS)
  await binding.answered
  if (binding.other !== offer || bindings.get(binding.browserId) !== binding) return false
  if (binding.paused) tellPaused(binding)
  return !binding.paused
}

/** The user may have taken the page over before this application has started, or on another computer. */
async function isRecordedAsTakenOver({ client, browserId, paneId }: BrowserAutomationLink): Promise<boolean> {
  const { browserSessionsJson } = await client.getSnapshot()
  return readBrowserSessions(browserSessionsJson).some(
    ({ id, takenOverFrom }) => id === browserId && takenOverFrom === paneId,
  )
}

/** The service gives the agent's next command only to a page that has been announced since the agent asked for it. */
async function announce({ client, browserId, paneId, id }: BrowserAutomationBinding): Promise<void> {
  const payloadJson = JSON.stringify(Date.now())
  await client.browserAutomation({ operation: 'attach', browserId, paneId, controllerId: id, payloadJson })
}

/** The agent has led the tab to an address. */
async function announceAgain(binding: BrowserAutomationBinding): Promise<void> {
  const { client, view, browserId } = binding
  // The page hears of it by that, too.
  await client.getSnapshot()
  await inTime(view.led, NAVIGATION_WAIT_MS)
  if (bindings.get(browserId) === binding) await announce(binding)
}

function watchUser(binding: BrowserAutomationBinding): void {
  const { view } = binding
  const takeOver = () => {
    if (binding.paused) return
    binding.paused = true
    takenOver.set(binding.browserId, binding.paneId)
    binding.generation += 1
    void clearBrowserAgentCursor(view.page)
    tellPaused(binding)
  }
  const interrupt = () => {
    if (!binding.paused) binding.generation += 1
  }
  binding.offs.push(observeBrowserHumanInput(view.page, takeOver, interrupt))
  tellPaused(binding)
}

function tellPaused({ client, browserId, view, other, paused }: BrowserAutomationBinding): void {
  for (const shown of [view, other?.view]) shown?.tell({ type: 'agent-control', paused })
  if (!client.capabilities.has('browser-take-over-v1')) return
  // A machine that is away hears it when the page is connected again.
  client.browserAutomation({ operation: paused ? 'take-over' : 'hand-back', browserId }).catch(() => {})
}

/** With a client and an owner it ends only a binding of theirs. */
export async function detachBrowserAutomation(
  browserId: string,
  by?: Pick<BrowserAutomationLink, 'client' | 'windowId'>,
): Promise<void> {
  const binding = bindings.get(browserId)
  if (!binding) return
  const isTheirs = ({ client, windowId }: BrowserAutomationLink) =>
    !by || (client === by.client && windowId === by.windowId)
  const { other } = binding
  if (other && by && isTheirs(other)) binding.other = undefined
  if (!isTheirs(binding)) return
  const released = release(binding)
  if (other && !other.view.page.state.gone) {
    attachBrowserAutomation(other, other.navigation, other.files).catch(() => {})
  }
  await released
}

async function release(binding: BrowserAutomationBinding): Promise<void> {
  const { client, browserId, id } = binding
  end(binding)
  try {
    await client.browserAutomation({ operation: 'detach', browserId, controllerId: id })
  } finally {
    await releaseUploads(binding)
  }
}

/** Only a window that has connected the agent can give it the page back. */
export function resumeBrowserAgentControl(browserId: string, windowId: number): void {
  const binding = bindings.get(browserId)
  if (!binding?.paused || ![binding.windowId, binding.other?.windowId].includes(windowId)) return
  binding.paused = false
  takenOver.set(browserId, null)
  binding.generation += 1
  const document = heard.get(binding.paneId)
  if (document) document.isReturned = true
  tellPaused(binding)
}

function end(binding: BrowserAutomationBinding): void {
  binding.generation += 1
  forget(binding)
  binding.view.tell({ type: 'agent-control', paused: false })
  void clearBrowserAgentCursor(binding.view.page)
}

function forget(binding: BrowserAutomationBinding): void {
  if (bindings.get(binding.browserId) === binding) bindings.delete(binding.browserId)
  for (const off of binding.offs.splice(0)) off()
  binding.downloads.release()
  binding.diagnostics.release()
}

async function releaseUploads({ uploads }: BrowserAutomationBinding): Promise<void> {
  for (const result of await Promise.allSettled([...uploads].map(upload => upload.release()))) {
    if (result.status === 'rejected') console.error('Browser upload cleanup failed', result.reason)
  }
}

/** Each client is listened to once, for its whole life. */
function listen(client: ServiceClient): void {
  if (clients.has(client)) return
  clients.add(client)
  client.on('browser-automation', dispatch => {
    if (dispatch.deadlineUnixMs === TAKEN_BACK) takeBack(client, dispatch)
    else {
      const answered = answer(client, dispatch)
      const binding = bindings.get(dispatch.browserId)
      if (binding) binding.answered = answered
    }
  })
  client.on('event', event => {
    if (event.kind === 'browserReviewRequested') {
      const binding = bindings.get(event.browserId)
      if (binding?.client === client) announceAgain(binding).catch(() => {})
    }
    if (event.kind !== 'disconnected') return
    for (const binding of bindings.values()) {
      if (binding.client !== client) continue
      end(binding)
      void releaseUploads(binding)
    }
  })
}

/** The service gives a page one command at a time, so it is the one that runs. */
function takeBack(client: ServiceClient, { browserId, controllerId }: BrowserAutomationDispatch): void {
  const binding = bindings.get(browserId)
  if (binding?.client === client && binding.id === controllerId) binding.generation += 1
}

async function answer(client: ServiceClient, dispatch: BrowserAutomationDispatch): Promise<void> {
  const { browserId, commandId } = dispatch
  const complete = (result: BrowserActionResult) =>
    client.browserAutomation({
      operation: 'complete',
      browserId,
      commandId,
      payloadJson: JSON.stringify(result),
    })
  const result = await run(client, dispatch).catch(error => ({
    error: errorMessage(error) || 'Browser action failed.',
  }))
  try {
    await complete(result)
  } catch (error) {
    // What does not fit into one message would leave the agent waiting.
    const isTooLarge = /exceeds the .* limit/.test(errorMessage(error))
    const reason = isTooLarge
      ? 'The result is too large to send. Look at a region, or inspect less at once.'
      : errorMessage(error)
    await complete({ error: reason }).catch(() => {})
  }
}

async function run(client: ServiceClient, dispatch: BrowserAutomationDispatch): Promise<BrowserActionResult> {
  const { browserId, controllerId, deadlineUnixMs, payloadJson } = dispatch
  const binding = bindings.get(browserId)
  const isBound = binding?.client === client && binding.id === controllerId
  if (!isBound || Date.now() >= Number(deadlineUnixMs)) {
    throw new Error('Browser control is no longer connected.')
  }
  const { generation, view, navigation, files, uploads, paneId } = binding
  if (!heard.has(paneId)) heard.set(paneId, {})
  const driven = {
    page: view.page,
    browserId,
    heard: heard.get(paneId)!,
    active: () => !binding.paused && binding.generation === generation && bindings.get(browserId) === binding,
    navigation,
    sights: new PageSights(view.page),
    files,
    downloads: binding.downloads.untold,
    retain: (upload: StagedUpload) => void uploads.add(upload),
    tellUploaded: (uploaded: readonly { name: string; size: number }[]) =>
      view.tell({ type: 'agent-upload', files: uploaded.map(({ name, size }) => ({ name, size })) }),
  }
  return executeBrowserAction(driven, JSON.parse(payloadJson))
}
