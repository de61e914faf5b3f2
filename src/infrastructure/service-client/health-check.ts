import { toError } from '../../domain/error-message'

export const HEALTH_CHECK_TIMEOUT_MS = 10_000
/** For connections that sleep or a change of network may have broken without a sign. */
export const WAKE_HEALTH_CHECK_TIMEOUT_MS = 4_000

const IDLE_MS = 15_000
const RECENT_MS = 5_000

/** Watches one open connection: probes it when it has been quiet, and reports the first probe that fails. */
export class HealthCheck {
  private lastReplyAt = performance.now()
  private idleTimer: NodeJS.Timeout | undefined
  private probe: { deadline: number; ended: Promise<void> } | undefined
  private stopped = false

  constructor(
    private readonly sendProbe: (timeoutMs: number) => Promise<unknown>,
    private readonly onFailure: (error: Error) => void,
  ) {
    this.waitForQuiet()
  }

  noteReply(): void {
    this.lastReplyAt = performance.now()
  }

  /** Settles when the probe has ended. Callers share a probe unless they need an earlier verdict. */
  check(force: boolean, timeoutMs: number): Promise<void> {
    const deadline = performance.now() + timeoutMs
    if (this.probe && this.probe.deadline <= deadline) return this.probe.ended
    if (!force && this.quietMs() < RECENT_MS) return Promise.resolve()
    const probe = { deadline, ended: this.run(timeoutMs) }
    this.probe = probe
    void probe.ended.then(() => {
      if (this.probe === probe) this.probe = undefined
    })
    return probe.ended
  }

  stop(): void {
    this.stopped = true
    clearTimeout(this.idleTimer)
  }

  private async run(timeoutMs: number): Promise<void> {
    try {
      await this.sendProbe(timeoutMs)
    } catch (error) {
      if (!this.stopped) this.onFailure(toError(error))
    }
  }

  private waitForQuiet(): void {
    if (this.stopped) return
    this.idleTimer = setTimeout(() => void this.checkWhenQuiet(), Math.max(1, IDLE_MS - this.quietMs()))
    this.idleTimer.unref()
  }

  private async checkWhenQuiet(): Promise<void> {
    if (this.quietMs() >= IDLE_MS) await this.check(false, HEALTH_CHECK_TIMEOUT_MS)
    this.waitForQuiet()
  }

  private quietMs(): number {
    return performance.now() - this.lastReplyAt
  }
}
