import type { PromptDelivery } from '../prompts/prompt-queue'
import type { ControlLease } from '../terminals/control-lease'
import type { TerminalSnapshot } from '../terminals/grid'
import type {
  InputMarker,
  PaneSize,
  PromptInput,
  TerminalAppearance,
  TerminalInputResult,
  TerminalPathResolution,
} from '../terminals/terminal-requests'
import type { SessionTab } from '../workspaces/snapshot'
import { request } from './channel'

export interface ResizeTerminalsInput {
  sessionTabId: string
  leaseEpoch: string
  paneSizes: PaneSize[]
}

export const terminalChannels = {
  /** Null when the tab is gone. */
  acquireControl:
    request<(sessionTabId: string, takeOver: boolean) => ControlLease | null>('control:acquire'),
  releaseControl: request<(sessionTabId: string, leaseEpoch: string) => void>('control:release'),
  sendInput:
    request<
      (paneId: string, leaseEpoch: string, data: Uint8Array, inputMarker?: InputMarker) => TerminalInputResult
    >('terminal:input'),
  /** False when the clipboard holds no image. */
  pasteClipboardImage: request<(paneId: string, leaseEpoch: string) => boolean>(
    'terminal:paste-clipboard-image',
  ),
  /** What else is typed into the pane meanwhile comes behind it. */
  typePrompt:
    request<(paneId: string, leaseEpoch: string, prompt: PromptInput) => PromptDelivery>(
      'terminal:type-prompt',
    ),
  resizeTerminals: request<(input: ResizeTerminalsInput) => SessionTab>('terminal:resize'),
  /** Null when the pane is gone. */
  subscribeTerminal: request<(paneId: string) => TerminalSnapshot | null>('terminal:subscribe'),
  unsubscribeTerminal: request<(paneId: string) => void>('terminal:unsubscribe'),
  configureTerminalAppearance: request<(paneId: string, appearance: TerminalAppearance) => void>(
    'terminal:configure-appearance',
  ),
  scrollTerminal: request<(paneId: string, deltaRows: number) => TerminalSnapshot>('terminal:scroll'),
  resolveTerminalPath:
    request<
      (candidates: string[], workingDirectory: string, preferredIndex: number) => TerminalPathResolution
    >('terminal:resolve-path'),
  /** An installed font for the symbols of prompts, as CSS names it. Null when none is known. */
  findSymbolFont: request<() => string | null>('terminal:find-symbol-font'),
}
