import type { DocumentRecoveryEntry } from '../../../domain/documents/document-recovery'
import type { FileContent } from '../../../domain/files/file-records'
import type { OpenDocument } from '../../../domain/files/open-documents'
import { textKey } from '../../model/journals/text-journal'
import { viewScope } from '../../model/state/selectors'
import type { ShellState } from '../../model/state/shell-state'
import { isScopeLost } from './closed-workspaces'
import { holdsText } from './file-text'
import { newOpenDocument } from './new-open-document'
import { documentJournal } from './recovery-journal'
import { unreadFile, whyUnread } from './unread-file'

/** The documents whose unsaved text the journal holds for the shown workspace, or for one that is gone. */
export async function recoverDocuments(state: ShellState): Promise<OpenDocument[]> {
  const scope = viewScope(state)
  const known = documentJournal.keys()
  const scopes = new Set((await quilfen.listUnsavedPlaces()).map(place => place.scope))
  const lostScopes = [...scopes].filter(other => isScopeLost(state, other))
  const entries = await quilfen.takeDocumentRecoveries(scope, lostScopes)
  return Promise.all(entries.filter(({ path }) => !known.includes(textKey(scope, path))).map(recoverDocument))
}

async function recoverDocument({ path, text, baseRevision }: DocumentRecoveryEntry): Promise<OpenDocument> {
  const unsaved = { text, dirty: true, memoryKey: {} }
  let file: FileContent
  try {
    file = await quilfen.openFile(path)
  } catch (failure) {
    // Whatever is typed into that file next would take the place of a text that is not open.
    const error = await whyUnread(path, failure)
    return { ...unsaved, file: unreadFile(path, baseRevision), error }
  }
  if (file.revision === baseRevision) return { ...unsaved, file }
  // The crash came between the save and the journal's next write.
  if (holdsText(file, text)) return newOpenDocument(file)
  const { hasUtf8Bom, lineEnding } = file
  return {
    ...unsaved,
    file: { ...unreadFile(path, baseRevision), hasUtf8Bom, lineEnding },
    outsideVersion: file,
  }
}
