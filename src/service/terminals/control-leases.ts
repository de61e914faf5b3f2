import type { ControlLease } from '../../domain/terminals/control-lease'
import type { Announcements } from '../connections/announcements'
import { leaseRequired, leaseStale } from '../requests/failure'

const KEPT_WITHOUT_CONNECTION_MS = 60_000

interface HeldLease {
  attachmentId: string
  epoch: number
}

/** Who may type into and resize the terminals of a session tab. A lease outlives a lost connection for a while. */
export class ControlLeases {
  private readonly held = new Map<string, HeldLease>()
  private readonly absent = new Map<string, NodeJS.Timeout>()
  /** Starts at the present time, so that a restarted service never repeats one. */
  private lastEpoch = Date.now()

  constructor(private readonly announcements: Announcements) {}

  acquire(sessionTabId: string, attachmentId: string, takeOver: boolean): ControlLease {
    const lease = this.held.get(sessionTabId)
    if (lease && lease.attachmentId === attachmentId)
      return { role: 'CONTROLLER', epoch: String(lease.epoch) }
    if (attachmentId === '' || (lease && !takeOver)) {
      return { role: 'OBSERVER', epoch: String(lease?.epoch ?? this.lastEpoch) }
    }
    this.lastEpoch += 1
    this.held.set(sessionTabId, { attachmentId, epoch: this.lastEpoch })
    if (lease) this.tellChanged(sessionTabId, id => id === lease.attachmentId)
    return { role: 'CONTROLLER', epoch: String(this.lastEpoch) }
  }

  require(sessionTabId: string, attachmentId: string, epoch: string): void {
    const lease = this.held.get(sessionTabId)
    if (!lease || lease.attachmentId !== attachmentId) throw leaseRequired()
    if (String(lease.epoch) !== epoch) throw leaseStale()
  }

  /** A release under an old epoch comes too late to mean anything. */
  release(sessionTabId: string, attachmentId: string, epoch: string): void {
    const lease = this.held.get(sessionTabId)
    if (lease?.attachmentId !== attachmentId || String(lease.epoch) !== epoch) return
    this.held.delete(sessionTabId)
    this.tellChanged(sessionTabId, id => id !== attachmentId)
  }

  /** The tab is gone, and nobody needs to hear about its lease. */
  forget(sessionTabId: string): void {
    this.held.delete(sessionTabId)
  }

  attachmentArrived(attachmentId: string): void {
    clearTimeout(this.absent.get(attachmentId))
    this.absent.delete(attachmentId)
  }

  attachmentLeft(attachmentId: string): void {
    const timer = setTimeout(() => {
      this.absent.delete(attachmentId)
      for (const [sessionTabId, lease] of this.held) {
        if (lease.attachmentId === attachmentId) this.release(sessionTabId, attachmentId, String(lease.epoch))
      }
    }, KEPT_WITHOUT_CONNECTION_MS)
    this.absent.set(attachmentId, timer.unref())
  }

  private tellChanged(sessionTabId: string, concerns: (attachmentId: string) => boolean): void {
    const connections = this.announcements
      .controlConnections()
      .filter(connection => concerns(connection.attachmentId))
    this.announcements.tell({ controlLeaseChanged: { sessionTabId } }, connections)
  }
}
