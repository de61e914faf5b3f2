/*
 * Builds the terminal requests for one service connection. Each function wraps its arguments in a
 * record whose single key names the operation, then hands it to the connection; read and change
 * also name the reply field that is wanted, while perform names none. Snapshots from subscribing
 * and scrolling go through mapTerminalSnapshot, so callers get a checked grid or a rejected
 * promise.
 */
import type { InputMarker, PaneSize, TerminalAppearance } from '../../domain/terminals/terminal-requests'
import type { ServiceConnection } from './service-connection'
import { mapTerminalSnapshot } from './terminal-grid'

export function terminalOperations(service: ServiceConnection) {
  return {
    // Control is asked for by tab, not by pane. Input, pasted images, resizing and release then
    // carry a leaseEpoch.
    acquireControl: (sessionTabId: string, takeOver: boolean) =>
      service.change({ acquireControl: { sessionTabId, takeOver } }, 'controlLease'),
    releaseControl: (sessionTabId: string, leaseEpoch: string) =>
      service.perform({ releaseControl: { sessionTabId, leaseEpoch } }),

    sendInput: (paneId: string, leaseEpoch: string, data: Uint8Array, inputMarker?: InputMarker) =>
      service.perform({ terminalInput: { paneId, leaseEpoch, data, inputMarker } }),
    pasteClipboardImage: (paneId: string, leaseEpoch: string, extension: string, data: Uint8Array) =>
      service.perform({ pasteClipboardImage: { paneId, leaseEpoch, extension, data } }),
    /** A fresh private folder on the service's machine for files that were dropped onto a terminal. */
    async createDroppedFileFolder(): Promise<string> {
      // Checked before the request, so a service without this capability is never asked and the
      // caller gets a message that says what to do instead.
      if (!service.capabilities.has('dropped-file-folder-v1')) {
        throw new Error(
          "The service on this server cannot receive dropped files in a temporary folder. Update the server's Quillfen service, or upload to the pane folder instead.",
        )
      }
      const { path } = await service.change({ createDroppedFileFolder: {} }, 'droppedFileFolder')
      // Only an absolute path gets through: '/tmp/a' is returned, 'tmp/a' throws.
      if (!path.startsWith('/')) throw new Error('Service returned an invalid dropped file folder.')
      return path
    },

    subscribeTerminal: async (paneId: string) =>
      mapTerminalSnapshot(await service.read({ subscribeTerminal: { paneId } }, 'terminalSnapshot')),
    unsubscribeTerminal: (paneId: string) => service.perform({ unsubscribeTerminal: { paneId } }),
    /** Positive rows lead towards the newest output. */
    scrollTerminal: async (paneId: string, deltaRows: number) =>
      mapTerminalSnapshot(
        await service.change({ scrollTerminal: { paneId, deltaRows } }, 'terminalSnapshot'),
      ),
    // Takes the sizes of several panes of one tab in a single request and gives back the tab.
    resizeTerminals: (sessionTabId: string, leaseEpoch: string, paneSizes: PaneSize[]) =>
      service.change({ resizeTerminals: { sessionTabId, leaseEpoch, paneSizes } }, 'sessionTab'),
    configureTerminalAppearance: (paneId: string, appearance: TerminalAppearance) => {
      const { foreground, background, cursor, colorScheme } = appearance
      // The request carries a flag instead of the scheme's name, so whatever is not exactly 'dark'
      // is sent as false.
      const dark = colorScheme === 'dark'
      // Builds the enumeration name that the request uses: 'bar' becomes
      // 'TERMINAL_CURSOR_STYLE_BAR'. A new style must therefore be spelled like the end of its
      // enumeration name.
      const defaultCursorStyle = `TERMINAL_CURSOR_STYLE_${appearance.defaultCursorStyle.toUpperCase()}`
      return service.perform({
        configureTerminalAppearance: { paneId, foreground, background, cursor, dark, defaultCursorStyle },
      })
    },

    resolveTerminalPath: (candidates: string[], workingDirectory: string, preferredIndex: number) =>
      service.read(
        { resolveTerminalPath: { candidates, workingDirectory, preferredIndex } },
        'terminalPathResolution',
      ),
  }
}
