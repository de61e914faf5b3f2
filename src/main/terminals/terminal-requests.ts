/*
 * Answers the pages' requests about terminals: control of a tab, input, pasting, prompts, sizes,
 * subscriptions and scrolling. Arguments arrive unchecked, so a handler validates them and finds
 * the connection of the asking window before it calls that machine's client. Windows on one
 * connection share its uses, which record who holds a lease or shows a pane, so that one window's
 * leaving does not take it from the others. Typed input and pasted images wait while a prompt is
 * being typed into the same pane.
 */
import type { terminalChannels } from '../../domain/channels/terminal-channels'
import { errorMessage } from '../../domain/error-message'
import { validateReviewImage } from '../../domain/prompts/review-image'
import { isControlLeaseError, isEntityNotFoundError } from '../../domain/service/service-failures'
import { HeldTyping } from '../../domain/terminals/held-typing'
import type { InputMarker, PromptInput } from '../../domain/terminals/terminal-requests'
import { clipboard } from '../../shell/desktop'
import type { Asker, RequestHandlers } from '../hub/answer-requests'
import {
  requireAbsolutePath,
  requireId,
  requireIds,
  requireIntegerString,
  requireIntegerStrings,
  requireObject,
  requireString,
} from '../hub/validators'
import { machineIdOf, type SharedConnection, type SharedConnections } from '../machines/shared-connections'
import { findSymbolFont } from './find-symbol-font'
import { requirePaneSizes } from './pane-sizes'
import { tellOfNewView } from './scrolled-view'
import { requireTerminalAppearance } from './terminal-appearance'
import { typePrompt } from './type-prompt'

/**
 * Bounds a single request, 262144 bytes; longer input has to come in several.
 */
const LARGEST_WRITE_BYTES = 256 * 1024
const LARGEST_IMAGE_BYTES = 3 * 1024 * 1024
const MOST_PATH_CANDIDATES = 8

export function terminalRequests(connections: SharedConnections): RequestHandlers<typeof terminalChannels> {
  const clientOf = (from: Asker) => connections.require(from).client
  // One for all windows, keyed by connection and pane, so a prompt from one window also holds back
  // typing from another.
  const heldTyping = new HeldTyping()

  /** Names the failure when the connection has ended meanwhile: pages then send again what was typed. */
  const unlessLost = async <Answer>({ key, client }: SharedConnection, answer: Promise<Answer>) => {
    try {
      return await answer
    } catch (error) {
      // The same client under this key means that the request itself failed. A missing connection,
      // or a new client after reconnecting, means the old one was lost.
      if (connections.get(key)?.client === client) throw error
      throw new Error(`CONNECTION_LOST: ${errorMessage(error)}`, { cause: error })
    }
  }

  return {
    acquireControl: async (from, sessionTabId, takeOver) => {
      const { windowId } = from
      const connection = connections.require(from)
      const { client, uses } = connection
      const tab = requireId(sessionTabId, 'sessionTabId')
      // Anything but a literal true asks for control without taking it from its holder.
      const acquired = client.acquireControl(tab, takeOver === true)
      // A closed tab becomes null first, so it is not mistaken for a lost connection.
      const lease = await unlessLost(connection, nullWhenGone(acquired))
      // Only a controller holds a lease to give back; other roles are returned without being
      // counted.
      if (lease?.role === 'CONTROLLER') {
        const use = control(tab, lease.epoch)
        uses.begin(use, windowId, () => client.releaseControl(tab, lease.epoch))
        // The window may have closed meanwhile, or shown another machine.
        if (connections.activeConnection(windowId)?.uses !== uses) await uses.end(use, windowId)
      }
      return lease
    },
    releaseControl: (from, sessionTabId, leaseEpoch) => {
      const { client, uses } = connections.require(from)
      const tab = requireId(sessionTabId, 'sessionTabId')
      const epoch = requireIntegerString(leaseEpoch, 'leaseEpoch')
      // The epoch is part of the name, so a late release of an old lease does not touch a newer
      // one.
      const use = control(tab, epoch)
      // A lease outlives the connection on which it was counted.
      return uses.windowsOf(use).size > 0 ? uses.end(use, from.windowId) : client.releaseControl(tab, epoch)
    },

    sendInput: async (from, paneId, leaseEpoch, data, inputMarker) => {
      if (!(data instanceof Uint8Array) || data.length > LARGEST_WRITE_BYTES) {
        throw new Error('Invalid terminal input payload.')
      }
      const pane = requireId(paneId, 'paneId')
      const epoch = requireIntegerString(leaseEpoch, 'leaseEpoch')
      const marker = inputMarker === undefined ? undefined : requireInputMarker(inputMarker)
      // Taken before the wait below. If the machine is lost while typing is held, the old client
      // fails and the page is told CONNECTION_LOST.
      const connection = connections.require(from)
      await heldTyping.released(`${connection.key} ${pane}`)
      try {
        await unlessLost(connection, connection.client.sendInput(pane, epoch, data, marker))
        return { accepted: true }
      } catch (error) {
        // A closed pane and a missing lease are expected, and come back as answers that the page
        // can act on. Other failures reject the request.
        if (isEntityNotFoundError(error)) return { accepted: false, error: 'ENTITY_NOT_FOUND' }
        if (isControlLeaseError(error)) return { accepted: false, error: 'CONTROL_LEASE_REQUIRED' }
        throw error
      }
    },
    pasteClipboardImage: async (from, paneId, leaseEpoch) => {
      const pane = requireId(paneId, 'paneId')
      const epoch = requireIntegerString(leaseEpoch, 'leaseEpoch')
      const { key, client } = connections.require(from)
      const image = await clipboard.readImage()
      // False tells the page that the clipboard held no image; nothing was sent.
      if (!image) return false
      await heldTyping.released(`${key} ${pane}`)
      await client.pasteClipboardImage(pane, epoch, 'png', requireSmallImage(image))
      return true
    },
    typePrompt: (from, paneId, leaseEpoch, input) => {
      const pane = requireId(paneId, 'paneId')
      const epoch = requireIntegerString(leaseEpoch, 'leaseEpoch')
      const prompt = requirePrompt(input)
      const { key, client, uses } = connections.require(from)
      // Subscribing is how the current grid is obtained, even for a pane that no window shows.
      const readScreen = async () => {
        const { grid } = await client.subscribeTerminal(pane)
        // Windows that show the pane have the same view.
        if (uses.windowsOf(pane).size === 0) await client.unsubscribeTerminal(pane)
        return grid
      }
      // Compares clients rather than keys, so a reconnected machine counts as lost. The prompt
      // then goes back to its queue instead of being marked as failed, unless the paste was under
      // way.
      const isMachineShown = () => connections.find(from)?.client === client
      // Holds typing for this pane until the prompt is done, so that the user's keys do not land
      // in the middle of it.
      return heldTyping.during(`${key} ${pane}`, () =>
        typePrompt(client, pane, epoch, prompt, readScreen, isMachineShown),
      )
    },
    resizeTerminals: (from, input) => {
      const resize = requireObject(input)
      const paneSizes = requirePaneSizes(resize.paneSizes)
      const { sessionTabId } = requireIds(resize, 'sessionTabId')
      const { leaseEpoch } = requireIntegerStrings(resize, 'leaseEpoch')
      const connection = connections.require(from)
      return unlessLost(connection, connection.client.resizeTerminals(sessionTabId, leaseEpoch, paneSizes))
    },

    subscribeTerminal: (from, paneId) => {
      const { client, uses } = connections.require(from)
      const pane = requireId(paneId, 'paneId')
      // Registered before subscribing, so that a prompt reading the screen meanwhile sees the pane
      // in use and does not unsubscribe it.
      uses.begin(pane, from.windowId, () => client.unsubscribeTerminal(pane))
      return nullWhenGone(client.subscribeTerminal(pane))
    },
    unsubscribeTerminal: async (from, paneId) => {
      // A pane may be left after its machine has gone.
      await connections.find(from)?.uses.end(requireId(paneId, 'paneId'), from.windowId)
    },
    configureTerminalAppearance: (from, paneId, appearance) =>
      clientOf(from).configureTerminalAppearance(
        requireId(paneId, 'paneId'),
        requireTerminalAppearance(appearance),
      ),
    scrollTerminal: async (from, paneId, deltaRows) => {
      // Negative and zero distances pass; 1.5 or a text does not.
      if (!Number.isSafeInteger(deltaRows)) throw new Error('Invalid terminal scroll request.')
      const pane = requireId(paneId, 'paneId')
      const { key, client, uses } = connections.require(from)
      const view = await client.scrollTerminal(pane, deltaRows as number)
      // The asking window gets the view as its answer, so only the others need to be told.
      const others = [...uses.windowsOf(pane)].filter(windowId => windowId !== from.windowId)
      tellOfNewView(machineIdOf(key), view, others)
      return view
    },

    resolveTerminalPath: (from, candidates, workingDirectory, preferredIndex) => {
      // Both checks also narrow the types, which the call below relies on.
      if (!arePathCandidates(candidates) || !isIndexIn(candidates, preferredIndex)) {
        throw new Error('Invalid terminal path candidates.')
      }
      const folder = requireAbsolutePath(workingDirectory)
      return clientOf(from).resolveTerminalPath(candidates, folder, preferredIndex)
    },
    findSymbolFont,
  }
}

/** The name under which windows share a tab's lease. */
function control(sessionTabId: string, leaseEpoch: string): string {
  return `${sessionTabId} ${leaseEpoch}`
}

/** A page may ask for what has been closed a moment ago. */
async function nullWhenGone<Value>(answer: Promise<Value>): Promise<Value | null> {
  try {
    return await answer
  } catch (error) {
    if (isEntityNotFoundError(error)) return null
    throw error
  }
}

/** The clipboard's image, as PNG. */
function requireSmallImage(png: Uint8Array): Uint8Array {
  // Exactly 3145728 bytes still pass.
  if (png.length > LARGEST_IMAGE_BYTES) throw new Error('Clipboard image exceeds the 3 MiB limit.')
  return png
}

/**
 * An absent pastedAt means that the prompt has not been pasted yet; with one, typePrompt skips the
 * paste and goes on to Enter.
 */
function requirePrompt(value: unknown): PromptInput {
  const { text, images, agent, pastedAt } = requireObject(value)
  if (!Array.isArray(images)) throw new Error('Invalid prompt.')
  return {
    text: requireString(text, 'Prompt'),
    images: images.map(validateReviewImage),
    agent: requireObject(agent) as unknown as PromptInput['agent'],
    pastedAt: pastedAt === undefined ? undefined : requireIntegerString(pastedAt, 'pastedAt'),
  }
}

/**
 * Stream and sequence are required. The terminal's id is left out altogether when absent, rather
 * than set to undefined.
 */
function requireInputMarker(value: unknown): InputMarker {
  const marker = requireObject(value)
  const place = { ...requireIds(marker, 'streamId'), ...requireIntegerStrings(marker, 'sequence') }
  return marker.terminalId === undefined ? place : { ...place, ...requireIds(marker, 'terminalId') }
}

/**
 * Takes one to eight texts of 1 to 4096 characters each, without control characters such as line
 * breaks or NUL. An empty text fails the whole list.
 */
function arePathCandidates(value: unknown): value is string[] {
  return (
    Array.isArray(value) &&
    value.length > 0 &&
    value.length <= MOST_PATH_CANDIDATES &&
    value.every(text => typeof text === 'string' && /^[^\0-\x1f\x7f]{1,4096}$/.test(text))
  )
}

function isIndexIn(list: unknown[], index: unknown): index is number {
  // For an array, `in` looks for the index: with three candidates 0 to 2 pass, while -1 and 3 do
  // not.
  return Number.isInteger(index) && (index as number) in list
}
