import { machinePushes } from '../../domain/channels/machine-channels'
import type { ServiceIdentity } from '../../domain/machines/connecting'
import type { MachineEvent, ServiceEvent } from '../../domain/service/service-event'
import type { ServiceSnapshot } from '../../domain/workspaces/snapshot'
import { WAKE_HEALTH_CHECK_TIMEOUT_MS } from '../../infrastructure/service-client/health-check'
import type { ServiceClient } from '../../infrastructure/service-client/service-client'
import { t } from '../../locales/i18n'
import type { AppWindow } from '../../shell/app-window'
import { pushNewest } from '../../shell/channel'
import { createEvent } from '../../shell/subscription'
import type { Asker } from '../hub/answer-requests'
import { SharedUses } from './shared-uses'

export const LOCAL_CONNECTION_KEY = 'local'

/** What is to be shown to the user, who would get it twice from two windows. */
const SHOWN_ONCE: readonly ServiceEvent['kind'][] = [
  'fileOpenRequested',
  'browserReviewRequested',
  'changeReviewRequested',
]

export interface SharedConnection {
  /** "local", or "remote:" and the id of the machine's profile. */
  key: string
  client: ServiceClient
  identity: ServiceIdentity
  /** Ends what carries a remote connection. */
  closeTransport?: () => void
  /** Opens a second way to a remote service, so that a large file never stands in front of a key. */
  openFileTransfer?: () => Promise<FileTransferHandle>
}

/** A client for one transfer of files. */
export interface FileTransferHandle {
  client: ServiceClient
  close(): void
}

/** What a machine has told of itself, to whichever window has asked. */
interface ReadSnapshot {
  client: ServiceClient
  snapshot: ServiceSnapshot
}

interface OpenConnection extends SharedConnection {
  uses: SharedUses
  /** The latest of each kind that is to be shown to the user, for the next page that shows the machine. */
  unshown: Map<ServiceEvent['kind'], MachineEvent>
}

/**
 * At most one connection to each machine, and the machine that each window shows. A connection stays when the last
 * window has left it.
 */
export class SharedConnections {
  private readonly connections = new Map<string, OpenConnection>()
  /** The machine that each page shows, by its own word. */
  private readonly activeKeys = new Map<number, string>()
  /** The one that each page is about to show, unless it has chosen another meanwhile. */
  private readonly offeredKeys = new Map<number, string>()
  /** The windows that have shown a machine, the one used last at the end. */
  private readonly followed = new Set<AppWindow>()
  private readonly heard = createEvent<MachineEvent>()
  private readonly snapshotRead = createEvent<ReadSnapshot>()

  /** Every event of an open connection but frames. A lost connection is closed by then. */
  readonly onEvent = this.heard.on
  readonly onSnapshot = this.snapshotRead.on

  get(key: string): SharedConnection | undefined {
    return this.connections.get(key)
  }

  /** Replaces an earlier connection to the same machine. Windows that show the machine go on with the new one. */
  set(connection: SharedConnection): void {
    const earlier = this.connections.get(connection.key)
    if (earlier) end(earlier)
    this.connections.set(connection.key, { ...connection, uses: new SharedUses(), unshown: new Map() })
    const { client } = connection
    client.on('event', event => this.forward(connection, event))
    client.on('snapshot', snapshot => this.snapshotRead.emit({ client, snapshot }))
  }

  /** The window hears of the machine from now on, so that its page misses nothing until it shows it. */
  offer(window: AppWindow, key: string): void {
    if (!this.connections.has(key)) throw new Error('Machine connection is unavailable.')
    this.follow(window)
    this.offeredKeys.set(window.windowId, key)
  }

  /** The page has asked for another machine, and will not show the one that it was offered. */
  withdrawOffer({ windowId }: AppWindow): void {
    this.offeredKeys.delete(windowId)
  }

  /** The page shows the machine from now on. One that is lost by then has been told to it as such. */
  activate(window: AppWindow, key: string): void {
    if (this.activeKeys.get(window.windowId) !== key) this.releaseWindow(window.windowId)
    this.offeredKeys.delete(window.windowId)
    const connection = this.connections.get(key)
    if (!connection) return
    this.follow(window)
    this.activeKeys.set(window.windowId, key)
    for (const told of connection.unshown.values()) this.push(window.windowId, told)
    connection.unshown.clear()
  }

  isShown(key: string): boolean {
    return [...this.activeKeys.values()].includes(key)
  }

  activeConnection(windowId: number): OpenConnection | undefined {
    return this.connections.get(this.activeKeys.get(windowId) ?? '')
  }

  /** The machine that a request is about. Nothing once its window shows another one, or none. */
  find({ windowId, machineId }: Asker): OpenConnection | undefined {
    const connection = this.activeConnection(windowId)
    return connection && machineIdOf(connection.key) === machineId ? connection : undefined
  }

  /** The same for what cannot do without: the one place where a request is refused that is about another machine. */
  require(from: Asker): OpenConnection {
    const connection = this.find(from)
    if (connection) return connection
    throw new Error(
      this.activeConnection(from.windowId)
        ? t('main.machines.left')
        : 'No Machine is connected for this window.',
    )
  }

  /** On this computer a transfer shares the connection of the windows. */
  async openFileTransfer(key: string): Promise<FileTransferHandle> {
    const connection = this.connections.get(key)
    if (!connection) throw new Error('Machine connection is unavailable.')
    const { client, openFileTransfer } = connection
    return openFileTransfer ? openFileTransfer() : { client, close() {} }
  }

  disconnect(key: string): void {
    const connection = this.connections.get(key)
    if (!connection) return
    this.connections.delete(key)
    end(connection)
    for (const keys of [this.activeKeys, this.offeredKeys]) {
      for (const [windowId, active] of keys) if (active === key) keys.delete(windowId)
    }
  }

  /** Disconnects, and tells the windows that show the machine. */
  dismiss(key: string, reason: string): void {
    const connection = this.connections.get(key)
    if (connection) this.forward(connection, { kind: 'disconnected', reason })
  }

  /** Sleep and changes of the network break connections without a sign, above all those that lead through ssh. */
  checkHealth(): void {
    for (const { key, client } of this.connections.values()) {
      void client.checkHealth(true, isRemoteKey(key) ? WAKE_HEALTH_CHECK_TIMEOUT_MS : undefined)
    }
  }

  abandonRemote(): void {
    for (const { key, client } of [...this.connections.values()]) {
      if (isRemoteKey(key)) client.abandonOffline()
    }
  }

  /** Pages themselves drop what comes from a machine that they do not show. */
  private windowsHearing(key: string): number[] {
    const shownOrOffered = [...this.activeKeys, ...this.offeredKeys]
    return [...new Set(shownOrOffered.filter(([, heard]) => heard === key).map(([windowId]) => windowId))]
  }

  private forward(connection: SharedConnection, event: ServiceEvent): void {
    const open = this.connections.get(connection.key)
    if (open?.client !== connection.client) return
    const told: MachineEvent = { machineId: machineIdOf(connection.key), event }
    if (event.kind === 'terminalFrame') {
      // A pane that has missed a frame fetches the whole picture.
      for (const windowId of open.uses.windowsOf(event.paneId))
        pushNewest(windowId, machinePushes.onServiceEvent, event.paneId, told)
      return
    }
    const windowIds = this.windowsHearing(connection.key)
    if (event.kind === 'disconnected') this.disconnect(connection.key)
    this.heard.emit(told)
    if (SHOWN_ONCE.includes(event.kind)) {
      const windowId = this.usedLast(connection.key)
      if (windowId === undefined) open.unshown.set(event.kind, told)
      else this.push(windowId, told)
    } else for (const windowId of windowIds) this.push(windowId, told)
  }

  /** Events that tell the same are one: a page that has fallen behind hears it once. */
  private push(windowId: number, told: MachineEvent): void {
    const news = JSON.stringify([told.machineId, { ...told.event, sequence: '' }])
    pushNewest(windowId, machinePushes.onServiceEvent, news, told)
  }

  /** The window that shows the machine, of several the one that was used last. */
  private usedLast(key: string): number | undefined {
    return [...this.followed].findLast(({ windowId }) => this.activeKeys.get(windowId) === key)?.windowId
  }

  private follow(window: AppWindow): void {
    if (this.followed.has(window)) return
    this.followed.add(window)
    window.loaded(() => this.releaseWindow(window.windowId))
    window.closed(() => {
      this.releaseWindow(window.windowId)
      this.followed.delete(window)
    })
    let wasFocused = window.state.focused
    window.changed(() => {
      const { focused } = window.state
      if (focused && !wasFocused) {
        void this.activeConnection(window.windowId)?.client.checkHealth()
        this.followed.delete(window)
        this.followed.add(window)
      }
      wasFocused = focused
    })
  }

  /** What the page's document has asked for is void, too. */
  private releaseWindow(windowId: number): void {
    this.activeConnection(windowId)?.uses.endAll(windowId)
    this.activeKeys.delete(windowId)
    this.offeredKeys.delete(windowId)
  }
}

export function remoteConnectionKey(profileId: string): string {
  return `remote:${profileId}`
}

/** What pages call the machine: "local", or the id of its profile. */
export function machineIdOf(key: string): string {
  return key.replace(/^remote:/, '')
}

/** The other way round. */
export function connectionKeyOf(machineId: string): string {
  return machineId === LOCAL_CONNECTION_KEY ? machineId : remoteConnectionKey(machineId)
}

export function isRemoteKey(key: string): boolean {
  return key.startsWith('remote:')
}

function end({ client, closeTransport }: SharedConnection): void {
  client.close()
  closeTransport?.()
}
