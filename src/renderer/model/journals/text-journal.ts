import { MAX_RECOVERY_BYTES } from '../../../domain/documents/document-recovery'
import { JournalWriter } from './journal-writer'

export interface UnsavedText {
  /** An editor's own form of it is read only when it is written. */
  text: { length: number; toString(): string }
  baseRevision: string
}

/** The journal that files share with workflows. */
export function textJournal(unsaved: () => ReadonlyMap<string, UnsavedText>): JournalWriter<UnsavedText> {
  return new JournalWriter({
    unsaved,
    keep: async (key, { text, baseRevision }) => {
      // Sending it would hold the window up each time, only to be refused.
      if (text.length > MAX_RECOVERY_BYTES) throw new Error('The text is larger than 10 MiB.')
      const [scope, path] = placeOf(key)
      const recordedAt = Date.now()
      await quilfen.saveDocumentRecovery({ scope, path, text: text.toString(), baseRevision, recordedAt })
    },
    forget: key => quilfen.deleteDocumentRecovery(...placeOf(key)),
  })
}

export function textKey(scope: string, path: string): string {
  return `${scope}\0${path}`
}

function placeOf(key: string): [scope: string, path: string] {
  return key.split('\0') as [string, string]
}
