import { setTimeout as sleep } from 'node:timers/promises'
import { isDeepStrictEqual } from 'node:util'
import {
  AGENT_MONITOR_MINIMUM_HEIGHT,
  AGENT_MONITOR_MINIMUM_WIDTH,
  agentMonitorSummaryHeight,
  resolveAgentMonitorBounds,
} from '../../../domain/agents/agent-monitor-bounds'
import {
  type AgentMonitorMachineState,
  type AgentMonitorState,
  type AgentMonitorTarget,
  combineAgentMonitorState,
} from '../../../domain/agents/agent-monitor-state'
import { shouldShowAgentMonitor } from '../../../domain/agents/agent-monitor-visibility'
import { agentMonitorFeedPushes, agentMonitorPushes } from '../../../domain/channels/agent-monitor-channels'
import { errorMessage } from '../../../domain/error-message'
import type { AppPreferences } from '../../../domain/preferences/app-preferences'
import type { AppWindow } from '../../../shell/app-window'
import { push, pushNewest } from '../../../shell/channel'
import { displays } from '../../../shell/desktop'
import { pauseInTyping } from '../../../shell/keys'
import { openWindow, PANEL_FRAME_HEIGHT, panelDismissed, windows } from '../../../shell/windows'
import { saveBounds } from '../../windows/save-bounds'
import { WindowStateStore } from '../../windows/window-state-store'

export interface KnownMachine {
  id: string
  name: string
}

type MonitorPreferences = Pick<
  AppPreferences,
  'liveAgentMonitorEnabled' | 'liveAgentMonitorMachineIds' | 'liveAgentMonitorDisplayMode'
>

const LEAST_EXPANDED_HEIGHT = 240
const TYPING_PAUSE_MS = 1500

/** Owns the panel that floats above all programs, and puts together what it shows. */
export class AgentMonitorController {
  private readonly bounds: WindowStateStore
  private panel: AppWindow | undefined
  private isOpening = false
  private sentState: AgentMonitorState | undefined
  private activeMainWindow: AppWindow | undefined
  /** What each main window tells of the machine that it shows, by page. */
  private readonly shownMachines = new Map<number, AgentMonitorMachineState>()
  private readonly watchedMachines = new Map<string, AgentMonitorMachineState>()
  private machineNames: ReadonlyMap<string, string> = new Map()
  private enabled = false
  private selectedMachineIds: readonly string[] = []
  private displayMode: AgentMonitorState['displayMode'] = 'activity'
  /** What the panel goes back to after a summary. */
  private expandedHeight = 360

  constructor(boundsPath: string, onDisableRequested: () => void) {
    this.bounds = new WindowStateStore(boundsPath, {
      width: AGENT_MONITOR_MINIMUM_WIDTH,
      height: AGENT_MONITOR_MINIMUM_HEIGHT,
    })
    panelDismissed(onDisableRequested)
  }

  registerMainWindow(window: AppWindow): void {
    this.activeMainWindow = window
    let wasFocused = false
    window.changed(() => {
      const { focused } = window.state
      if (focused && !wasFocused) {
        this.activeMainWindow = window
        this.updateVisibility()
        this.sendState()
      }
      wasFocused = focused
    })
    const forget = () => {
      this.shownMachines.delete(window.windowId)
      this.sendState()
    }
    window.loaded(forget)
    window.closed(() => {
      if (this.activeMainWindow === window) this.activeMainWindow = windows('main')[0]
      forget()
    })
  }

  setPreferences(preferences: MonitorPreferences): void {
    const formerMode = this.displayMode
    this.selectedMachineIds = preferences.liveAgentMonitorMachineIds
    this.displayMode = preferences.liveAgentMonitorDisplayMode
    this.setEnabled(preferences.liveAgentMonitorEnabled)
    void this.resizeForDisplayMode(formerMode)
    this.sendState()
  }

  setKnownMachines(machines: readonly KnownMachine[]): void {
    this.machineNames = new Map(machines.map(({ id, name }) => [id, name]))
    this.sendState()
  }

  /** Takes what a main window's page tells of its machine. */
  publish(windowId: number, machine: AgentMonitorMachineState): void {
    this.shownMachines.set(windowId, machine)
    this.updateVisibility()
    this.sendState()
  }

  /** Takes what has been found out about a machine without any window. */
  publishMachine(machine: AgentMonitorMachineState): void {
    this.watchedMachines.set(machine.machineId, machine)
    this.sendState()
  }

  getState(): AgentMonitorState {
    const shown = [this.activeMainWindow, ...windows('main')].flatMap(window => {
      const machine = window && this.shownMachines.get(window.windowId)
      return machine ? [machine] : []
    })
    // A connected window knows more: its theme, and which pane is the selected one.
    const known = [
      ...shown.filter(({ connectionState }) => connectionState === 'connected'),
      ...this.watchedMachines.values(),
    ]
    return combineAgentMonitorState(this.selectedMachineIds, known, this.machineNames, {
      displayMode: this.displayMode,
      theme: (shown[0] ?? known[0])?.theme ?? 'dark',
    })
  }

  activateAgent(machineId: unknown, agentId: unknown): void {
    if (typeof machineId !== 'string' || typeof agentId !== 'string')
      throw new Error('Agent target is invalid.')
    const machine = this.getState().machines.find(machine => machine.machineId === machineId)
    if (!machine) throw new Error('The selected machine is not monitored.')
    const agent = machine.agents.find(({ id }) => id === agentId)
    if (!agent) throw new Error('The selected agent is no longer available.')
    this.activateTarget(agent.target)
  }

  /** Brings a main window to the front, which then opens the pane. */
  activateTarget(target: AgentMonitorTarget): void {
    const window = this.activeMainWindow
    if (!window) return
    window.raise()
    push(window.windowId, agentMonitorFeedPushes.onAgentMonitorActivated, target)
  }

  private setEnabled(enabled: boolean): void {
    const isNew = enabled && !this.enabled
    this.enabled = enabled
    if (enabled) this.updateVisibility(isNew ? 0 : TYPING_PAUSE_MS)
    else this.panel?.close()
  }

  /** A new panel takes the keyboard for a moment, so one that opens by itself waits until nobody types. */
  private updateVisibility(pauseMs = TYPING_PAUSE_MS): void {
    if (this.panel || this.isOpening || !this.mayOpen()) return
    this.isOpening = true
    // Whoever has just come to another window may begin to type there.
    sleep(pauseMs)
      .then(() => pauseInTyping(pauseMs))
      .then(() => (this.mayOpen() ? this.open() : undefined))
      .catch(error => console.error('The Live Agent Monitor could not be opened:', errorMessage(error)))
      .finally(() => {
        this.isOpening = false
      })
  }

  private mayOpen(): boolean {
    // Before its page has told anything, a window is still starting.
    const mainWindowFocused = windows('main').some(
      ({ windowId, state }) => state.focused && this.shownMachines.has(windowId),
    )
    return shouldShowAgentMonitor({ enabled: this.enabled, isOpen: false, mainWindowFocused })
  }

  private async open(): Promise<void> {
    const saved = this.bounds.read()
    const { displayMode } = this
    const height = displayMode === 'summary' ? this.summaryHeight() : saved.height
    const box = resolveAgentMonitorBounds({ ...saved, height }, await displays())
    const panel = await openWindow({ role: 'panel', file: 'monitor/index.html', box })
    this.panel = panel
    saveBounds(panel, this.bounds)
    panel.loaded(() => {
      this.sentState = undefined
      this.sendState()
    })
    panel.closed(() => {
      this.panel = undefined
      // The window that took the panel along may be one of several that close.
      setTimeout(() => this.updateVisibility())
    })
    // The preferences may have changed meanwhile.
    if (this.enabled) await this.resizeForDisplayMode(displayMode)
    else panel.close()
  }

  private async resizeForDisplayMode(formerMode: AgentMonitorState['displayMode']): Promise<void> {
    const { panel, displayMode } = this
    if (!panel) return
    if (displayMode === 'summary' && formerMode !== 'summary')
      this.expandedHeight = Math.max(LEAST_EXPANDED_HEIGHT, panel.state.box.height)
    if (displayMode !== 'summary' && formerMode !== 'summary') return
    const height = displayMode === 'summary' ? this.summaryHeight() : this.expandedHeight
    panel.place(resolveAgentMonitorBounds({ ...panel.state.box, height }, await displays()))
  }

  private summaryHeight(): number {
    return agentMonitorSummaryHeight(this.selectedMachineIds.length) + PANEL_FRAME_HEIGHT
  }

  /** Machines tell also of what the panel does not show, such as each step of an animated title. */
  private sendState(): void {
    const state = this.getState()
    if (!this.panel || isDeepStrictEqual(state, this.sentState)) return
    this.sentState = state
    pushNewest(this.panel.windowId, agentMonitorPushes.onStateChanged, 'state', state)
  }
}
