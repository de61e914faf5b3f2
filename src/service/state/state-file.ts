import { mkdirSync, readFileSync } from 'node:fs'
import { mkdir } from 'node:fs/promises'
import { dirname } from 'node:path'
import { errorMessage } from '../../domain/error-message'
import { replaceFile } from './replace-file'
import { setAside } from './set-aside'

const BETWEEN_WRITES_MS = 250
const RETRY_AFTER_MS = 5000

/**
 * A value that outlives the service, in a JSON file of its own. It is read once; later the file follows the value,
 * always replaced as a whole.
 */
export class StateFile<Value> {
  value: Value
  private timer: NodeJS.Timeout | undefined
  private lastWrite = Number.NEGATIVE_INFINITY
  private isFailing = false
  private written = Promise.resolve()

  /**
   * `read` checks what the file holds, and throws when it is not what this service wrote. `textOf` may keep a part of the
   * value elsewhere.
   */
  constructor(
    private readonly path: string,
    fresh: Value,
    read: (stored: unknown) => Value,
    private readonly textOf: (value: Value) => string | Promise<string> = value => JSON.stringify(value),
  ) {
    this.value = readStored(path, read) ?? fresh
  }

  set(value: Value): void {
    this.value = value
    this.changed()
  }

  /** For values that change in place. A single change is written at once, many in a row are written together. */
  changed(): void {
    this.writeAfter(Math.max(0, this.lastWrite + BETWEEN_WRITES_MS - performance.now()))
  }

  /** Before the process ends. */
  async finish(): Promise<void> {
    if (this.timer) this.writeNow()
    await this.written
  }

  private writeAfter(milliseconds: number): void {
    this.timer ??= setTimeout(() => this.writeNow(), milliseconds)
  }

  private writeNow(): void {
    clearTimeout(this.timer)
    this.timer = undefined
    this.lastWrite = performance.now()
    this.written = this.written.then(() => this.write())
  }

  private async write(): Promise<void> {
    try {
      const text = await this.textOf(this.value)
      // Somebody may have removed the folder.
      await mkdir(dirname(this.path), { recursive: true, mode: 0o700 })
      await replaceFile(this.path, text)
      this.isFailing = false
    } catch (error) {
      // A full disk is no reason to lose the state: memory has it, and space may come back.
      if (!this.isFailing) console.error(`Cannot write ${this.path}:`, errorMessage(error))
      this.isFailing = true
      this.writeAfter(RETRY_AFTER_MS)
    }
  }
}

function readStored<Value>(path: string, read: (stored: unknown) => Value): Value | undefined {
  mkdirSync(dirname(path), { recursive: true, mode: 0o700 })
  try {
    return read(JSON.parse(readFileSync(path, 'utf8')))
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return undefined
    setAside(path, error)
    return undefined
  }
}
