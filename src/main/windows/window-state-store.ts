import { fieldsOf } from '../../domain/plain-record'
import { isWholeNumber } from '../../domain/whole-number'
import { readIntactFile, writeStoreFile } from '../../infrastructure/store-file'
import type { Box } from '../../shell/box'

interface Size {
  width: number
  height: number
}

/** Keeps where windows open. All of a kind share one record, and the last one changed wins. */
export class WindowStateStore {
  constructor(
    private readonly path: string,
    private readonly least: Size,
  ) {}

  /** Only the fields that are usable. */
  read(): Partial<Box> {
    const { x, y, width, height } = fieldsOf(readIntactFile(this.path))
    return {
      ...(isWholeNumber(x, -100_000, 100_000) && { x }),
      ...(isWholeNumber(y, -100_000, 100_000) && { y }),
      ...(isWholeNumber(width, this.least.width, 10_000) && { width }),
      ...(isWholeNumber(height, this.least.height, 10_000) && { height }),
    }
  }

  write({ x, y, width, height }: Box): void {
    writeStoreFile(this.path, { x, y, width, height })
  }
}
