import {
  EMPTY_UPDATE_RECORD,
  parseUpdateRecord,
  type UpdateRecord,
} from '../../domain/updates/application-update'
import { readStoreFile, writeStoreFile } from '../../infrastructure/store-file'

/** Keeps what is known of newer versions. A damaged file counts as none. */
export class UpdateRecordStore {
  constructor(private readonly path: string) {}

  read(): UpdateRecord {
    try {
      return parseUpdateRecord(readStoreFile(this.path))
    } catch {
      return EMPTY_UPDATE_RECORD
    }
  }

  write(record: UpdateRecord): void {
    writeStoreFile(this.path, record)
  }
}
