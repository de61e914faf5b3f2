import {
  type LocalConnectionOverride,
  validateLocalConnectionOverride,
} from '../../domain/machines/local-connection-override'
import { isPlainRecord } from '../../domain/plain-record'
import { readStoreFile, writeStoreFile } from '../store-file'

const VERSION = 1

/**
 * Keeps this device's choices about the saved machines. Every change reads and writes the file without a pause, so
 * that no other can come between. A damaged file fails every use and is left as it is.
 */
export class LocalConnectionOverrideStore {
  constructor(private readonly path: string) {}

  get(connectionId: string): LocalConnectionOverride | undefined {
    return this.list().find(override => override.connectionId === connectionId)
  }

  save(override: LocalConnectionOverride): void {
    validateLocalConnectionOverride(override)
    this.write([...this.others(override.connectionId), override])
  }

  update(connectionId: string, change: (current?: LocalConnectionOverride) => LocalConnectionOverride): void {
    const override = change(this.get(connectionId))
    validateLocalConnectionOverride(override)
    if (override.connectionId !== connectionId) {
      throw new Error('Local connection override update changed its connection ID.')
    }
    this.save(override)
  }

  remove(connectionId: string): void {
    this.write(this.others(connectionId))
  }

  private others(connectionId: string): LocalConnectionOverride[] {
    return this.list().filter(override => override.connectionId !== connectionId)
  }

  private list(): LocalConnectionOverride[] {
    const file = readStoreFile(this.path)
    if (file === undefined) return []
    if (!isPlainRecord(file) || file.version !== VERSION || !Array.isArray(file.overrides)) {
      throw new Error('Local connection override store is invalid.')
    }
    file.overrides.forEach(validateLocalConnectionOverride)
    return file.overrides
  }

  private write(overrides: LocalConnectionOverride[]): void {
    writeStoreFile(this.path, { version: VERSION, overrides }, 2)
  }
}
