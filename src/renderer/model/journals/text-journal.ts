import { JournalWriter } from './journal-writer'

export interface UnsavedText {
  /** An editor's own form of it is read only when it is written. */
  text: { toString(): string }
  baseRevision: string
}

/** The journal that files share with workflows. */
export function textJournal(unsaved: () => ReadonlyMap<string, UnsavedText>): JournalWriter<UnsavedText> {
  return new JournalWriter({
    unsaved,
    keep: (key, { text, baseRevision }) => {
      const [scope, path] = placeOf(key)
      const recordedAt = Date.now()
      return quilfen.saveDocumentRecovery({ scope, path, text: text.toString(), baseRevision, recordedAt })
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
