import type { MachineConnectResult } from '../../domain/machines/connecting'
import type { AppWindow } from '../../shell/app-window'
import { isRemoteKey, type SharedConnection, type SharedConnections } from './shared-connections'
import type { UpdateNeeded } from './update-needed'

/** Opens a connection, unless the service or this client has to be updated first. */
type ReachMachine = () => Promise<SharedConnection | UpdateNeeded>

/**
 * Connects machines, one attempt at a time for each, so that a machine never sees two installations side by side.
 */
export class MachineConnector {
  private readonly running = new Map<string, Promise<MachineConnectResult>>()
  private readonly ended = new Set<string>()
  private readonly newest = new WeakMap<AppWindow, Promise<MachineConnectResult>>()

  constructor(private readonly connections: SharedConnections) {}

  /** A window is offered the machine that it asked for last, however long the others take. */
  async connectWindow(
    window: AppWindow,
    key: string,
    reach: ReachMachine,
    installAllowed = false,
  ): Promise<MachineConnectResult> {
    const attempt = this.connect(key, reach, installAllowed)
    this.newest.set(window, attempt)
    this.connections.withdrawOffer(window)
    const result = await attempt
    const isWanted = window.state.open && this.newest.get(window) === attempt
    if ('identity' in result && isWanted) this.connections.offer(window, key)
    return result
  }

  /**
   * Uses the open connection, or joins the attempt that runs. If that one was not allowed to install what this one is,
   * this one follows.
   */
  async connect(key: string, reach: ReachMachine, installAllowed = false): Promise<MachineConnectResult> {
    if (this.ended.has(key)) throw new Error('The service is being ended.')
    const connection = this.connections.get(key)
    if (connection) {
      try {
        return await connectedMachine(connection)
      } catch (error) {
        // While no window showed the machine, the connection may have broken without a sign. Then it has gone by now.
        if (this.connections.get(key) === connection) throw error
        return this.connect(key, reach, installAllowed)
      }
    }
    const running = this.running.get(key)
    if (running) {
      const result = await running
      return installAllowed && 'updateRequired' in result ? this.connect(key, reach, true) : result
    }
    const attempt = this.attempt(reach).finally(() => this.running.delete(key))
    this.running.set(key, attempt)
    return attempt
  }

  /** Nothing connects the machine any more, unless the ending fails: an attempt would start its service again. */
  async endService(key: string, end: () => Promise<void>): Promise<void> {
    this.ended.add(key)
    try {
      await Promise.allSettled([this.running.get(key)])
      await end()
    } catch (error) {
      this.ended.delete(key)
      throw error
    }
  }

  private async attempt(reach: ReachMachine): Promise<MachineConnectResult> {
    const reached = await reach()
    if (!('client' in reached)) return reached
    this.connections.set(reached)
    try {
      return await connectedMachine(reached)
    } catch (error) {
      // Nobody would end the ssh of a machine that was never shown.
      if (isRemoteKey(reached.key)) this.connections.disconnect(reached.key)
      throw error
    }
  }
}

async function connectedMachine({ identity, client }: SharedConnection): Promise<MachineConnectResult> {
  return { identity, snapshot: await client.getSnapshot() }
}
