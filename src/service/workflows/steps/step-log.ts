import { truncate, writeFile } from 'node:fs/promises'
import { errorMessage } from '../../../domain/error-message'
import { InTurn } from '../../../domain/in-turn'

const MOST_BYTES = 16 * 1024 * 1024
/** What a full log still gets at its end, which often tells most. */
const LAST_BYTES = 256 * 1024
const WRITE_AFTER_BYTES = 1024 * 1024
const WRITE_AFTER_MS = 100
const RETRY_AFTER_MS = 5000

/** What a step prints, in a file of a limited size. */
export class StepLog {
  private waiting: Buffer[] = []
  private waitingBytes = 0
  private timer: NodeJS.Timeout | undefined
  private readonly writes = new InTurn()
  private writtenBytes = 0
  /** What has found no room on the disk. */
  private unwritten: Buffer[] = []
  private bytes = 0
  private last: Buffer[] = []
  private lastBytes = 0
  private leftOutBytes = 0
  private endsLine = true

  constructor(readonly path: string) {}

  /** A line of the service's own. */
  say(text: string): void {
    this.add(Buffer.from(`${this.endsLine ? '' : '\n'}[quillfen] ${text}\n`))
  }

  add(output: Buffer): void {
    if (output.length === 0) return
    this.endsLine = output.at(-1) === 10
    if (this.bytes < MOST_BYTES) {
      this.bytes += output.length
      this.write(output)
      return
    }
    this.last.push(output)
    this.lastBytes += output.length
    while (this.lastBytes - this.last[0]!.length >= LAST_BYTES) {
      const { length } = this.last.shift()!
      this.lastBytes -= length
      this.leftOutBytes += length
    }
  }

  /** Settles when the file has everything, unless the disk is full. It then gets the rest as soon as there is room. */
  async finish(): Promise<void> {
    if (this.leftOutBytes > 0) {
      const megabytes = Math.ceil(this.leftOutBytes / 1024 ** 2)
      this.write(Buffer.from(`\n[quillfen] The log is full: ${megabytes} MiB are left out here.\n`))
    }
    for (const output of this.last.splice(0)) this.write(output)
    await this.flush()
  }

  private write(output: Buffer): void {
    this.waiting.push(output)
    this.waitingBytes += output.length
    if (this.waitingBytes >= WRITE_AFTER_BYTES) void this.flush()
    else this.timer ??= setTimeout(() => void this.flush(), WRITE_AFTER_MS)
  }

  private async flush(): Promise<void> {
    clearTimeout(this.timer)
    this.timer = undefined
    const output = Buffer.concat(this.waiting.splice(0))
    this.waitingBytes = 0
    await this.writes.run(() => this.append(output))
  }

  private async append(output: Buffer): Promise<void> {
    const isRetrying = this.unwritten.length > 0
    this.unwritten.push(output)
    try {
      await writeFile(this.path, this.unwritten, { flag: 'a', mode: 0o600 })
      for (const { length } of this.unwritten.splice(0)) this.writtenBytes += length
    } catch (error) {
      // A full disk must not end the step, and space may come back. Some of it may have been written.
      await truncate(this.path, this.writtenBytes).catch(() => {})
      if (isRetrying) return
      console.error(`Cannot write ${this.path}:`, errorMessage(error))
      this.retry()
    }
  }

  private retry(): void {
    setTimeout(async () => {
      await this.flush()
      if (this.unwritten.length > 0) this.retry()
    }, RETRY_AFTER_MS).unref()
  }
}
