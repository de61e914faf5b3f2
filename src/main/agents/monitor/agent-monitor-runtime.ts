/*
 * Watches the selected machines by reading a snapshot of each, publishing what it shows and
 * raising alarms for agents that changed. New preferences or names, reported changes and retry
 * timers all lead into connectAndRefresh, which runs one refresh at a time for a machine. A
 * failure or a disconnection publishes a state without agents and starts a timer that leads back
 * there. Nothing is selected before setPreferences has been called, and a machine can drop out
 * while its refresh waits, so the selection is tested again afterwards.
 */
import type { Agent } from '../../../domain/agents/agent'
import {
  type AgentMonitorConnection,
  type AgentMonitorItem,
  type AgentMonitorMachineState,
  projectAgentMonitorMachine,
} from '../../../domain/agents/agent-monitor-state'
import { type AgentNames, agentNameKey } from '../../../domain/agents/agent-names'
import { isAgentPresent } from '../../../domain/agents/agent-state'
import { agentSessionTitle } from '../../../domain/agents/conversation-titles'
import { AgentAlarmState } from '../../../domain/alarms/agent-alarm-state'
import type { AppPreferences } from '../../../domain/preferences/app-preferences'
import type { ServiceSnapshot } from '../../../domain/workspaces/snapshot'
import { agentsInSnapshot } from '../../../domain/workspaces/snapshot-lookups'
import { t } from '../../../locales/i18n'
import type { KnownMachine } from './agent-monitor-controller'
import { AgentSessionTitles, type HistorySource } from './agent-session-titles'

const RECONNECT_DELAY_MS = 1000
const RETRY_DELAY_MS = 15_000

export interface MonitoredMachine extends HistorySource {
  getSnapshot(): Promise<ServiceSnapshot>
}

interface AgentMonitorHooks {
  /** Connects the machine if need be, and installs nothing there. */
  ensureConnection(machineId: string): Promise<MonitoredMachine>
  /**
   * Gets the whole state of one machine each time, with no agents while it is connecting,
   * reconnecting or failed.
   */
  publish(machine: AgentMonitorMachineState): void
  /** An agent has finished or needs its user. */
  notify(machineName: string, item: AgentMonitorItem, agent: Agent): void
}

/** Watches the chosen machines, whether or not a window shows them. */
export class AgentMonitorRuntime {
  private preferences: AppPreferences | undefined
  private machineNames: ReadonlyMap<string, string> = new Map()
  private agentNames: AgentNames = {}
  /**
   * Kept through disconnections and failures, so a change that happened meanwhile still raises its
   * alarm. Only dropping the machine from the selection clears it.
   */
  private readonly previousStates = new Map<string, AgentAlarmState>()
  /**
   * Machines whose refresh loop is running.
   */
  private readonly refreshes = new Set<string>()
  /**
   * Machines that are owed a pass, whether or not a loop is running for them.
   */
  private readonly refreshAgain = new Set<string>()
  /**
   * Machines whose last refresh succeeded and that have not been lost since.
   */
  private readonly connectedMachines = new Set<string>()
  private readonly retryTimers = new Map<string, NodeJS.Timeout>()
  /**
   * A title that is due for another look comes back as an ordinary change, and so goes through the
   * same single loop.
   */
  private readonly sessionTitles = new AgentSessionTitles(id => this.handleStateChanged(id))

  constructor(private readonly hooks: AgentMonitorHooks) {}

  setPreferences(preferences: AppPreferences): void {
    this.preferences = preferences
    const selected = this.selectedMachineIds()
    this.sessionTitles.retainOnly(selected)
    // What a machine is like when it is watched again is no news.
    for (const known of [this.connectedMachines, this.previousStates]) {
      // Works for the set and the map alike, as both have keys and delete. Removing entries while
      // walking the keys is allowed.
      for (const id of known.keys()) if (!selected.includes(id)) known.delete(id)
    }
    this.refreshAll()
  }

  setKnownMachines(machines: readonly KnownMachine[]): void {
    this.machineNames = new Map(machines.map(({ id, name }) => [id, name]))
    this.refreshAll()
  }

  /** What the user calls the agents' conversations. */
  setAgentNames(names: AgentNames): void {
    this.agentNames = names
    this.refreshAll()
  }

  handleStateChanged(machineId: string): void {
    if (this.isSelected(machineId)) void this.connectAndRefresh(machineId)
  }

  handleDisconnected(machineId: string): void {
    if (!this.isSelected(machineId)) return
    this.connectedMachines.delete(machineId)
    this.publishWithoutAgents(machineId, 'reconnecting')
    this.scheduleReconnect(machineId, RECONNECT_DELAY_MS)
  }

  private selectedMachineIds(): readonly string[] {
    const { preferences } = this
    // An empty list while the monitor is off is what makes late events and retry timers do
    // nothing.
    return preferences?.liveAgentMonitorEnabled ? preferences.liveAgentMonitorMachineIds : []
  }

  private isSelected(machineId: string): boolean {
    return this.selectedMachineIds().includes(machineId)
  }

  private refreshAll(): void {
    for (const machineId of this.selectedMachineIds()) void this.connectAndRefresh(machineId)
  }

  /** Whatever changes during a refresh is seen by one more. */
  private async connectAndRefresh(machineId: string): Promise<void> {
    // Marked before the test for a running loop, so a call that returns early still leaves its
    // mark for that loop.
    this.refreshAgain.add(machineId)
    if (this.refreshes.has(machineId)) return
    this.refreshes.add(machineId)
    // The mark is taken before the refresh starts, so one set during it means another pass. Ten
    // calls during one refresh leave one mark and cause one more read.
    while (this.refreshAgain.delete(machineId) && this.isSelected(machineId)) await this.refresh(machineId)
    // Nothing is awaited between the last look at the mark and this line, so no call can slip in
    // between and be lost.
    this.refreshes.delete(machineId)
  }

  private async refresh(machineId: string): Promise<void> {
    // Skipped for a connected machine, since publishing without agents would empty its list at
    // every refresh.
    if (!this.connectedMachines.has(machineId)) this.publishWithoutAgents(machineId, 'connecting')
    try {
      const machine = await this.hooks.ensureConnection(machineId)
      const snapshot = await machine.getSnapshot()
      await this.sessionTitles.update(machineId, machine, snapshot)
      // If the machine was dropped while this waited, going on would publish it and create anew
      // the alarm memory that setPreferences had cleared.
      if (!this.isSelected(machineId)) return
      const projection = this.project(machineId, snapshot)
      // Gets the projection with exited agents still in it, as an exit can raise an alarm. They
      // are filtered out only for publishing below.
      this.detectNotifications(projection, snapshot)
      this.connectedMachines.add(machineId)
      this.hooks.publish({
        ...projection,
        agents: projection.agents.filter(({ state }) => isAgentPresent(state)),
      })
    } catch {
      // Forgetting the connection first makes the next attempt show 'connecting' again.
      this.connectedMachines.delete(machineId)
      if (!this.isSelected(machineId)) return
      this.publishWithoutAgents(machineId, 'failed')
      this.scheduleReconnect(machineId, RETRY_DELAY_MS)
    }
  }

  private project(machineId: string, snapshot: ServiceSnapshot): AgentMonitorMachineState {
    return projectAgentMonitorMachine(
      { ...this.describe(machineId), snapshot, includeExited: true },
      (agent, workspaceId) => {
        const { kind, sessionId } = agent
        // An agent without a session id has no title to look up and depends on its given name, or
        // ends as untitled.
        const title = sessionId && this.sessionTitles.titleOf(machineId, workspaceId, kind, sessionId)
        return agentSessionTitle(this.agentNames[agentNameKey(agent)], title) ?? t('common.labels.untitled')
      },
    )
  }

  private publishWithoutAgents(machineId: string, connectionState: AgentMonitorConnection): void {
    this.hooks.publish({ ...this.describe(machineId), connectionState, agents: [] })
  }

  private describe(machineId: string) {
    const theme = this.preferences?.colorTheme === 'light' ? ('light' as const) : ('dark' as const)
    // Until setKnownMachines has named the machine, its id serves as the name.
    return { machineId, machineName: this.machineNames.get(machineId) ?? machineId, theme }
  }

  /** Observes also what the user wants no alarms for, so that turning them on brings up nothing old. */
  private detectNotifications(
    { machineId, machineName, agents }: AgentMonitorMachineState,
    snapshot: ServiceSnapshot,
  ): void {
    const observed = this.previousStates.get(machineId) ?? new AgentAlarmState()
    this.previousStates.set(machineId, observed)
    // Alarms need the full agent, which the projected items do not carry. The lookup by id relies
    // on both coming from the same snapshot.
    const known = new Map(agentsInSnapshot(snapshot).map(({ agent }) => [agent.id, agent]))
    for (const item of agents) {
      const agent = known.get(item.id)!
      const { completion, attention } = observed.observe(agent)
      const { agentCompletionAlarms, agentAttentionAlarms } = this.preferences!
      if ((completion && agentCompletionAlarms) || (attention && agentAttentionAlarms))
        this.hooks.notify(machineName, item, agent)
    }
    // Forgets agents that are gone from the snapshot, so the memory does not grow with each one
    // that ever ran.
    observed.retain(new Set(agents.map(({ id }) => id)))
  }

  /** A retry that is waiting keeps its time. */
  private scheduleReconnect(machineId: string, delayMs: number): void {
    // A disconnection 5 seconds into a wait of 15 is thus tried after the remaining 10, not after
    // 1.
    if (this.retryTimers.has(machineId)) return
    const timer = setTimeout(() => {
      // Must go before the new attempt, or a failure there would find the old entry and schedule
      // nothing.
      this.retryTimers.delete(machineId)
      this.handleStateChanged(machineId)
    }, delayMs)
    // unref returns the timer itself and keeps a waiting retry from holding the process open.
    this.retryTimers.set(machineId, timer.unref())
  }
}
