/*
 * Reports activity and updates to the analytics service while the user's consent is granted.
 * Starting, a change of consent and shutting down all pass through one queue, which makes or
 * closes the client together with its hourly timer. Each check reads the stored record, decides
 * whether a report is due, captures the events and writes the new time back. The client, the timer
 * and the memory of the last report live and end together.
 */
import type { PostHog } from 'posthog-node'
import { InTurn } from '../../domain/in-turn'
import { isActivityDue, type TelemetryState } from '../../domain/telemetry/telemetry-state'
import type { TelemetryStatus } from '../../domain/telemetry/telemetry-status'
import { type AnalyticsService, createAnalyticsClient } from './analytics-service'
import type { TelemetryStateStore } from './telemetry-state'

const ACTIVITY_TEST_INTERVAL_MS = 60 * 60 * 1000
const FLUSH_LIMIT_MS = 5000

interface RunningApplication {
  version: string
  releaseChannel: 'stable' | 'development'
}

/**
 * Reports that the application is in use, and that it has been updated. Without the user's consent there is nothing
 * that could report.
 */
export class TelemetryController {
  /**
   * Keeps a yes and a no from overlapping: a no that follows at once waits until the client is
   * made, and can then close it.
   */
  readonly #work = new InTurn()
  #client: PostHog | undefined
  #timer: NodeJS.Timeout | undefined
  /** What has been reported since the client was made, also when it could not be stored. */
  #reported: Pick<TelemetryState, 'lastActiveAt' | 'lastVersion'> | undefined

  /** Without a `service` nothing is ever sent, whatever the user has agreed to. */
  constructor(
    private readonly store: TelemetryStateStore,
    private readonly service: AnalyticsService | undefined,
    private readonly application: RunningApplication,
  ) {}

  start(): void {
    // Without consent not even the queue is used, and the analytics library is not loaded.
    if (this.status().consent !== 'granted') return
    Promise.resolve(this.#work.run(() => this.#enable())).catch(error =>
      console.error('Usage data cannot be sent:', error),
    )
  }

  status(): TelemetryStatus {
    return { consent: this.store.read().consent, configured: this.service !== undefined }
  }

  async setConsent(isGranted: boolean): Promise<TelemetryStatus> {
    return this.#work.run(async () => {
      this.store.setConsent(isGranted ? 'granted' : 'denied', this.application.version, new Date())
      await (isGranted ? this.#enable() : this.#disable())
      return this.status()
    })
  }

  async shutdown(): Promise<void> {
    await this.#work.run(() => this.#disable())
  }

  async #enable(): Promise<void> {
    // Consent is read again here, as an earlier task in the queue may have changed it.
    if (!this.service || this.status().consent !== 'granted') return
    // A second yes keeps the client and timer it finds, so no events are doubled.
    this.#client ??= await createAnalyticsClient(this.service)
    this.#recordActivityIfDue()
    // The timer only checks each hour; whether anything is sent is decided by the stored time.
    // Unref keeps it from holding the process open.
    this.#timer ??= setInterval(() => this.#recordActivityIfDue(), ACTIVITY_TEST_INTERVAL_MS).unref()
  }

  async #disable(): Promise<void> {
    clearInterval(this.#timer)
    const client = this.#client
    // Cleared before the wait below, so nothing more is captured on a client that is closing.
    this.#timer = undefined
    this.#client = undefined
    this.#reported = undefined
    await client?.shutdown(FLUSH_LIMIT_MS).catch(() => {})
  }

  #recordActivityIfDue(): void {
    const { consent, installationId, ...stored } = this.store.read()
    if (!this.#client || consent !== 'granted' || !installationId) return
    // The memory comes before the file, which may still hold an older time if writing failed.
    const { lastActiveAt, lastVersion } = this.#reported ?? stored
    const now = new Date()
    if (!isActivityDue(lastActiveAt, now)) return

    const { version, releaseChannel } = this.application
    const { platform, arch: architecture } = process
    const properties = { app_version: version, platform, architecture, release_channel: releaseChannel }
    const capture = (event: string, more: object) =>
      this.#client?.capture({ distinctId: installationId, event, properties: { ...properties, ...more } })
    // With 1.0.0 recorded and 2.0.0 running, app_updated goes out first, then app_active.
    if (lastVersion && lastVersion !== version) {
      capture('app_updated', { from_version: lastVersion, to_version: version })
    }
    capture('app_active', { $set: { current_app_version: version, platform, architecture } })

    // Set before the file is written, so a failed write does not make the next hourly check report
    // again.
    this.#reported = { lastActiveAt: now.toISOString(), lastVersion: version }
    try {
      this.store.recordActivity(now.toISOString(), version)
    } catch (error) {
      console.error('The time of the last usage data cannot be stored:', error)
    }
  }
}
