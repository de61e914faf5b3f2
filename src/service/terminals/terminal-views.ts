import { randomUUID } from 'node:crypto'
import type { TerminalGrid, TerminalSnapshot } from '../../domain/terminals/grid'
import {
  decodeWirePayload,
  loadWireType,
  resolveProtocolSchemaPath,
} from '../../infrastructure/wire/wire-message'
import type { Announcements } from '../connections/announcements'
import type { Connection } from '../connections/connection'
import type { KeeperLink } from '../keeper-link'
import { entityNotFound } from '../requests/failure'
import type { Encoded } from '../requests/requests'
import type { Pane } from './pane'
import type { Terminals } from './terminals'

/**
 * What each connection sees of the terminals that it shows: a picture when it asks, then the changes. Pictures and
 * changes come encoded from the keeper and go out as they are.
 */
export class TerminalViews {
  /** Without a link while their terminal is still being found. */
  private readonly open = new Map<string, { connection: Connection; link?: KeeperLink }>()

  constructor(
    private readonly terminals: Terminals,
    private readonly announcements: Announcements,
  ) {
    terminals.onFrame((link, viewId, frame) => this.passOn(link, viewId, frame))
  }

  /** An open view stays where it was scrolled to. */
  async show(connection: Connection, pane: Pane): Promise<Encoded> {
    // Nobody would close the view any more, neither now nor once its terminal is found.
    if (connection.isClosed) throw entityNotFound()
    const viewId = viewIdOf(connection, pane.id)
    if (!this.open.has(viewId)) this.open.set(viewId, { connection })
    const terminalId = await this.terminals.terminalOf(pane)
    if (!this.open.has(viewId)) throw entityNotFound()
    return this.terminals.ask(link => {
      this.open.set(viewId, { connection, link })
      return link.openView(viewId, terminalId)
    })
  }

  async scroll(connection: Connection, pane: Pane, deltaRows: string): Promise<Encoded> {
    const viewId = viewIdOf(connection, pane.id)
    return this.terminals.ask(async link => {
      // Another keeper does not know the views of the former one.
      if (this.open.get(viewId)?.link !== link) await this.show(connection, pane)
      return link.scrollView(viewId, deltaRows)
    })
  }

  close(connection: Connection, paneId: string): void {
    const viewId = viewIdOf(connection, paneId)
    this.open.get(viewId)?.link?.closeView(viewId)
    this.open.delete(viewId)
  }

  closeAll(connection: Connection): void {
    for (const [viewId, view] of this.open) {
      if (view.connection !== connection) continue
      view.link?.closeView(viewId)
      this.open.delete(viewId)
    }
  }

  /** What the pane shows now, apart from any client. */
  async picture(pane: Pane): Promise<TerminalGrid> {
    const terminalId = await this.terminals.terminalOf(pane)
    const viewId = randomUUID()
    const snapshot = await this.terminals.ask(async link => {
      const picture = await link.openView(viewId, terminalId)
      link.closeView(viewId)
      return picture
    })
    const type = loadWireType(resolveProtocolSchemaPath(), 'TerminalSnapshot')
    return (decodeWirePayload(type, snapshot) as unknown as TerminalSnapshot).grid
  }

  /** The next frame waits until the client has enough of the former ones, so on a slow line it gets few and recent ones. */
  private passOn(link: KeeperLink, viewId: string, frame: Encoded): void {
    const connection = this.open.get(viewId)?.connection
    if (!connection) return
    const sequence = this.announcements.tell({ terminalFrame: frame }, [connection])
    connection.noteSent(viewId, sequence, frame.length)
    connection.whenFree(viewId, () => link.ready(viewId))
  }
}

function viewIdOf(connection: Connection, paneId: string): string {
  return `${connection.id} ${paneId}`
}
