import { machinePushes } from '../../domain/channels/machine-channels'
import type { ServiceIdentity } from '../../domain/machines/connecting'
import type { ServiceEvent } from '../../domain/service/service-event'
import { WAKE_HEALTH_CHECK_TIMEOUT_MS } from '../../infrastructure/service-client/health-check'
import type { ServiceClient } from '../../infrastructure/service-client/service-client'
import type { AppWindow } from '../../shell/app-window'
import { push, pushNewest } from '../../shell/channel'
import { createEvent } from '../../shell/subscription'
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

interface OpenConnection extends SharedConnection {
  uses: SharedUses
}

/**
 * At most one connection to each machine, and the machine that each window shows. A connection stays when the last
 * window has left it.
 */
export class SharedConnections {
  private readonly connections = new Map<string, OpenConnection>()
  private readonly activeKeys = new Map<number, string>()
  /** The windows that have shown a machine, the one used last at the end. */
  private readonly followed = new Set<AppWindow>()
  private readonly heard = createEvent<{ machineId: string; event: ServiceEvent }>()

  /** Every event of an open connection but frames. A lost connection is closed by then. */
  readonly onEvent = this.heard.on

  get(key: string): SharedConnection | undefined {
    return this.connections.get(key)
  }

  /** Replaces an earlier connection to the same machine. Windows that show the machine go on with the new one. */
  set(connection: SharedConnection): void {
    const earlier = this.connections.get(connection.key)
    if (earlier) end(earlier)
    this.connections.set(connection.key, { ...connection, uses: new SharedUses() })
    connection.client.on('event', event => this.forward(connection, event))
  }

  activate(window: AppWindow, key: string): void {
    if (!this.connections.has(key)) throw new Error('Machine connection is unavailable.')
    this.follow(window)
    if (this.activeKeys.get(window.page) !== key) this.releaseWindow(window.page)
    this.activeKeys.set(window.page, key)
  }

  isShown(key: string): boolean {
    return this.pagesShowing(key).length > 0
  }

  activeConnection(page: number): OpenConnection | undefined {
    return this.connections.get(this.activeKeys.get(page) ?? '')
  }

  forWindow(page: number): OpenConnection {
    const connection = this.activeConnection(page)
    if (!connection) throw new Error('No Machine is connected for this window.')
    return connection
  }

  /** On this computer a transfer shares the window's connection. */
  async openFileTransferForWindow(page: number): Promise<FileTransferHandle> {
    const { client, openFileTransfer } = this.forWindow(page)
    return openFileTransfer ? openFileTransfer() : { client, close() {} }
  }

  disconnect(key: string): void {
    const connection = this.connections.get(key)
    if (!connection) return
    this.connections.delete(key)
    end(connection)
    for (const page of this.pagesShowing(key)) this.activeKeys.delete(page)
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

  private pagesShowing(key: string): number[] {
    return [...this.activeKeys].filter(([, active]) => active === key).map(([page]) => page)
  }

  private forward(connection: SharedConnection, event: ServiceEvent): void {
    const open = this.connections.get(connection.key)
    if (open?.client !== connection.client) return
    const channel = machinePushes.onServiceEvent.name
    if (event.kind === 'terminalFrame') {
      // A pane that has missed a frame fetches the whole picture.
      for (const page of open.uses.pagesOf(event.paneId)) pushNewest(page, channel, event.paneId, event)
      return
    }
    const pages = this.pagesShowing(connection.key)
    if (event.kind === 'disconnected') this.disconnect(connection.key)
    this.heard.emit({ machineId: machineIdOf(connection.key), event })
    const receivers = SHOWN_ONCE.includes(event.kind) ? this.usedLast(pages) : pages
    for (const page of receivers) push(page, channel, event)
  }

  private usedLast(pages: readonly number[]): number[] {
    return [...this.followed]
      .map(({ page }) => page)
      .filter(page => pages.includes(page))
      .slice(-1)
  }

  private follow(window: AppWindow): void {
    if (this.followed.has(window)) return
    this.followed.add(window)
    window.loaded(() => this.releaseWindow(window.page))
    window.closed(() => {
      this.releaseWindow(window.page)
      this.followed.delete(window)
    })
    let wasFocused = window.state.focused
    window.changed(() => {
      const { focused } = window.state
      if (focused && !wasFocused) {
        void this.activeConnection(window.page)?.client.checkHealth()
        this.followed.delete(window)
        this.followed.add(window)
      }
      wasFocused = focused
    })
  }

  /** What the page's document has asked for is void, too. */
  private releaseWindow(page: number): void {
    this.activeConnection(page)?.uses.endAll(page)
    this.activeKeys.delete(page)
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
