import { isPlainRecord } from '../../domain/plain-record'
import { isWholeNumber } from '../../domain/whole-number'
import { readStoreFile, writeStoreFile } from '../../infrastructure/store-file'
import type { Box } from '../../shell/box'

/** Keeps where main windows open. All of them share one record, and the last one changed wins. */
export class WindowStateStore {
  constructor(private readonly path: string) {}

  /** Only the fields that are usable. */
  read(): Partial<Box> {
    const { x, y, width, height } = this.readRecord()
    return {
      ...(isWholeNumber(x, -100_000, 100_000) && { x }),
      ...(isWholeNumber(y, -100_000, 100_000) && { y }),
      ...(isWholeNumber(width, 980, 10_000) && { width }),
      ...(isWholeNumber(height, 640, 10_000) && { height }),
    }
  }

  write({ x, y, width, height }: Box): void {
    writeStoreFile(this.path, { x, y, width, height })
  }

  private readRecord(): Record<string, unknown> {
    try {
      const value = readStoreFile(this.path)
      return isPlainRecord(value) ? value : {}
    } catch {
      return {}
    }
  }
}
