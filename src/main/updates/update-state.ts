import { parseUpdateRecord, type UpdateRecord } from '../../domain/updates/application-update'
import { readIntactFile, writeStoreFile } from '../../infrastructure/store-file'

/** Keeps what is known of newer versions. A damaged file counts as none. */
export class UpdateRecordStore {
  constructor(private readonly path: string) {}

  read(): UpdateRecord {
    return parseUpdateRecord(readIntactFile(this.path))
  }

  write(record: UpdateRecord): void {
    writeStoreFile(this.path, record)
  }
}
