/*
 * Builds the handlers by which clients type into, resize, show and dress the terminals. A request
 * goes from its ids through the layout to a pane or tab; what types or resizes must then hold the
 * tab's lease under the current epoch, while viewing, scrolling and appearance need none. Typed
 * keys and pasted images end in the same path to the terminal, and pictures come from the views of
 * the asking connection.
 */
import type { HeldTyping } from '../../domain/terminals/held-typing'
import { pastedText } from '../../domain/terminals/pasted-text'
import { shellQuotePath } from '../../domain/terminals/shell-quote-path'
import type { InputMarker, TerminalAppearance } from '../../domain/terminals/terminal-requests'
import type { Agents } from '../agents/agents'
import type { ReceivedFiles } from '../files/received-files'
import type { RequestHandlers } from '../requests/requests'
import type { TypedCommands } from '../tool/typed-commands'
import type { Layout } from '../workspaces/layout'
import { shownTab } from '../workspaces/shown-records'
import type { ControlLeases } from './control-leases'
import type { Pane } from './pane'
import { ReceivedInput } from './received-input'
import { requireSize } from './require-size'
import { resolveTerminalPath } from './resolve-terminal-path'
import type { TerminalViews } from './terminal-views'
import type { Terminals } from './terminals'

export function terminalRequests(
  layout: Layout,
  terminals: Terminals,
  agents: Agents,
  views: TerminalViews,
  leases: ControlLeases,
  receivedFiles: ReceivedFiles,
  heldTyping: HeldTyping,
  commands: TypedCommands,
  home: string,
) {
  // One for all connections, so input repeated over a new connection is recognised.
  const receivedInput = new ReceivedInput()

  const typeForUser = (pane: Pane, data: Uint8Array, marker?: InputMarker) =>
    terminals.input(pane, agents.typed(pane, data, 'user'), marker, () => commands.typedByUser(pane, data))

  return {
    acquireControl({ sessionTabId, takeOver }, { attachmentId }) {
      return { controlLease: leases.acquire(layout.tab(sessionTabId).id, attachmentId, takeOver) }
    },

    releaseControl({ sessionTabId, leaseEpoch }, { attachmentId }) {
      leases.release(sessionTabId, attachmentId, leaseEpoch)
    },

    async terminalInput({ paneId, leaseEpoch, data, inputMarker }, { attachmentId, connection }) {
      const pane = layout.pane(paneId)
      leases.require(layout.tabWith(paneId).id, attachmentId, leaseEpoch)
      connection.usedAt = performance.now()
      // Only after this wait is the marker taken: if the wait fails, nothing is recorded and the
      // client can send the same keys again.
      await heldTyping.released(paneId)
      // A repeat is answered as a success, since its keys have been taken already.
      if (inputMarker && !receivedInput.take(inputMarker)) return
      return typeForUser(pane, data, inputMarker ?? undefined)
    },

    async resizeTerminals({ sessionTabId, leaseEpoch, paneSizes }, { attachmentId }) {
      const tab = layout.tab(sessionTabId)
      leases.require(sessionTabId, attachmentId, leaseEpoch)
      // All sizes are checked before the first terminal is resized, so one bad size changes
      // nothing.
      paneSizes.forEach(requireSize)
      await terminals.resize(layout.panesOf(tab), paneSizes)
      // Fetched anew, as the tab may have changed during the resize.
      return { sessionTab: shownTab(layout, layout.tab(sessionTabId)) }
    },

    async subscribeTerminal({ paneId }, { connection }) {
      return { terminalSnapshot: await views.show(connection, layout.pane(paneId)) }
    },

    // Needs no lookup in the layout, so a view can be closed after its pane is gone.
    unsubscribeTerminal({ paneId }, { connection }) {
      views.close(connection, paneId)
    },

    async scrollTerminal({ paneId, deltaRows }, { connection }) {
      return { terminalSnapshot: await views.scroll(connection, layout.pane(paneId), deltaRows) }
    },

    configureTerminalAppearance({ paneId, foreground, background, cursor, dark, defaultCursorStyle }) {
      return terminals.configureAppearance(layout.pane(paneId), {
        foreground,
        background,
        cursor,
        colorScheme: dark ? 'dark' : 'light',
        defaultCursorStyle: CURSOR_STYLES[defaultCursorStyle] ?? 'block',
      })
    },

    async pasteClipboardImage({ paneId, leaseEpoch, extension, data }, { attachmentId }) {
      const pane = layout.pane(paneId)
      // Asked twice: first so that nobody without control leaves a file behind, then again because
      // control may have changed hands while the image was stored and the screen was read. The tab
      // is looked up each time, in case the pane has moved.
      const requireLease = () => leases.require(layout.tabWith(paneId).id, attachmentId, leaseEpoch)
      requireLease()
      const path = shellQuotePath(await receivedFiles.storePastedImage(extension, data))
      const { input } = await views.picture(pane)
      requireLease()
      await typeForUser(pane, Buffer.from(pastedText(path, input.bracketedPaste)))
    },

    async createDroppedFileFolder() {
      return { droppedFileFolder: { path: await receivedFiles.createDroppedFolder() } }
    },

    async resolveTerminalPath({ candidates, workingDirectory, preferredIndex }) {
      const resolution = await resolveTerminalPath(candidates, workingDirectory, preferredIndex, home)
      return { terminalPathResolution: resolution }
    },
  } satisfies Partial<RequestHandlers>
}

/**
 * A name that is not listed here falls back to 'block' in configureTerminalAppearance.
 */
const CURSOR_STYLES: Record<string, TerminalAppearance['defaultCursorStyle']> = {
  TERMINAL_CURSOR_STYLE_BLOCK: 'block',
  TERMINAL_CURSOR_STYLE_BAR: 'bar',
  TERMINAL_CURSOR_STYLE_UNDERLINE: 'underline',
}
