/*
 * Keeps one-time requests in a state file and turns those whose time has come into runs. A request
 * begins as scheduled and is closed as started, failed or cancelled, which also gives it the
 * closing time that pruning needs. Nothing here sets a timer: a caller learns the nearest time
 * from next and calls runDue with the current one. Changes put a new array into the file through
 * store, which then tells the listener.
 */
import { randomUUID } from 'node:crypto'
import type { OnceList, OnceRequest, WorkflowOrigin } from '../../domain/workflows/workflow-records'
import type { Notifications } from '../notifications/notifications'
import { invalidArgument } from '../requests/failure'
import { StateFile } from '../state/state-file'
import { arrayValue } from '../state/value-readers'
import type { Definitions } from './definitions'
import type { RunRecords } from './run-records'
import type { Runner } from './runner'

/**
 * Two weeks, counted from the closing and not from the planned time.
 */
const KEPT_WITHOUT_RUN_MS = 14 * 24 * 60 * 60 * 1000
/**
 * Counts waiting requests alone; the history does not use up the limit.
 */
const MOST_SCHEDULED = 1000

interface StoredRequest extends OnceRequest {
  /** A definition. */
  source: string
}

/** Small workflows without a name, each of which runs once at its time. Its run has the id of the request. */
export class OnceRequests {
  private readonly file: StateFile<StoredRequest[]>

  constructor(
    path: string,
    private readonly definitions: Definitions,
    private readonly records: RunRecords,
    private readonly runner: Runner,
    private readonly notifications: Notifications,
    private readonly changed: () => void,
  ) {
    this.file = new StateFile(path, [], stored => arrayValue(stored) as StoredRequest[])
  }

  /**
   * The earliest waiting time, which lies in the past if a request is overdue. The check for an
   * empty list matters, since Math.min without arguments gives Infinity and that makes an invalid
   * date.
   */
  next(): Date | undefined {
    const times = this.scheduled().map(({ runAt }) => Date.parse(runAt))
    return times.length > 0 ? new Date(Math.min(...times)) : undefined
  }

  list(): OnceList {
    // The definition's text stays behind, and the run is added for as long as its record exists.
    const shown = this.file.value.map(({ source: _, ...request }) => {
      const run = request.runId && this.records.lastRun(request.runId)
      return run ? { ...request, run } : request
    })
    // runAt was written by toISOString, so comparing the texts compares the times. The history is
    // then reversed to put the latest first.
    const byTime = shown.toSorted((a, b) => a.runAt.localeCompare(b.runAt))
    return {
      scheduled: byTime.filter(({ status }) => status === 'scheduled'),
      history: byTime.filter(({ status }) => status !== 'scheduled').toReversed(),
    }
  }

  async create(title: string, runAt: Date, source: string, origin: WorkflowOrigin): Promise<OnceRequest> {
    if (this.scheduled().length >= MOST_SCHEDULED) throw invalidArgument('Too many requests wait already.')
    const { graph } = this.definitions.read(source)
    const request: OnceRequest = {
      id: randomUUID(),
      runAt: runAt.toISOString(),
      origin,
      title,
      graph,
      status: 'scheduled',
    }
    // The source goes into the file but not into the answer. Issues in it do not stop the request
    // here; runDue looks for them when the time comes.
    await this.store([...this.file.value, { ...request, source }])
    return request
  }

  async cancel(id: string): Promise<void> {
    if (this.find(id).status !== 'scheduled') throw invalidArgument('This request does not wait any more.')
    await this.close(id, { status: 'cancelled' })
  }

  /**
   * Removes the request alone; the record of its run stays.
   */
  async delete(id: string): Promise<void> {
    const { status } = this.find(id)
    if (status === 'scheduled') throw invalidArgument('This request still waits. Cancel it first.')
    await this.store(this.file.value.filter(request => request.id !== id))
  }

  /** Also those whose time passed while the service was off. */
  async runDue(now: Date): Promise<void> {
    // This is a filtered copy, so closing a request, which replaces the array in the file, does
    // not disturb the loop.
    for (const request of this.scheduled()) {
      if (new Date(request.runAt) > now) continue
      const { id, title, source, origin } = request
      const [issue] = this.definitions.read(source).issues
      if (issue) {
        // Closed before the notification, so that a later pass no longer finds it waiting and does
        // not post the same failure again.
        await this.close(id, { status: 'failed', error: issue.message })
        this.notifications.post({
          source: `workflow:${title}`,
          title: `${title} did not start`,
          body: issue.message,
        })
        continue
      }
      // A service that was killed may have got no further than this.
      if (!this.records.has(id))
        await this.runner.start({ id, workflow: '', title, source, trigger: 'once', origin })
      // Comes after start, which answers once the run has its record. The other way round, a
      // sudden end in between would leave a request that claims a run it never got.
      await this.close(id, { status: 'started', runId: id })
    }
  }

  /** The history goes with the records of its runs. */
  async prune(now: Date): Promise<void> {
    // Waiting requests have no closedAt and stay. Those with a run stay as long as its record. The
    // rest go after two weeks: one cancelled at noon on 1 March is dropped from noon on 15 March.
    const kept = this.file.value.filter(({ runId, closedAt }) => {
      if (closedAt === undefined) return true
      if (runId) return this.records.has(runId)
      return now.getTime() - Date.parse(closedAt) < KEPT_WITHOUT_RUN_MS
    })
    // Without this check, a pass that drops nothing would still write the file and announce a
    // change.
    if (kept.length < this.file.value.length) await this.store(kept)
  }

  private scheduled(): StoredRequest[] {
    return this.file.value.filter(({ status }) => status === 'scheduled')
  }

  private find(id: string): StoredRequest {
    const request = this.file.value.find(request => request.id === id)
    if (!request) throw invalidArgument('This machine has no such request.')
    return request
  }

  /**
   * Sets closedAt together with the new status, since prune takes a request without it for one
   * that still waits.
   */
  private close(id: string, change: Partial<StoredRequest>): Promise<void> {
    const closedAt = new Date().toISOString()
    return this.store(
      this.file.value.map(request => (request.id === id ? { ...request, ...change, closedAt } : request)),
    )
  }

  private async store(requests: StoredRequest[]): Promise<void> {
    // The listener is told last. If finish rejects, the error reaches the caller and no change is
    // announced.
    this.file.set(requests)
    await this.file.finish()
    this.changed()
  }
}
