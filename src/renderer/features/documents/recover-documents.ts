import type { DocumentRecoveryEntry } from '../../../domain/documents/document-recovery'
import { isSameRevision } from '../../../domain/documents/file-versions'
import type { FileContent } from '../../../domain/files/file-records'
import type { OpenDocument } from '../../../domain/files/open-documents'
import { textKey } from '../../model/journals/text-journal'
import { viewScope } from '../../model/state/selectors'
import type { ShellState } from '../../model/state/shell-state'
import { isScopeLost } from './closed-workspaces'
import { documentAt } from './documents-store'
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
  const left = entries.filter(({ path }) => !known.includes(textKey(scope, path)))
  const recovered = await Promise.all(left.map(recoverDocument))
  // Files may be slow to read. What the user has typed into one meanwhile stays, and so does the other text.
  const typedInto = (path: string) => {
    const document = documentAt({ scope, path })
    return document?.dirty ? document.text.toString() : undefined
  }
  for (const entry of left) {
    const typed = typedInto(entry.path)
    if (typed !== undefined && typed !== entry.text) void quilfen.leaveDocumentRecovery(entry)
  }
  return recovered.filter(({ file }) => typedInto(file.logicalPath) === undefined)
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
  if (isSameRevision(file.revision, baseRevision)) return { ...unsaved, file }
  // The crash came between the save and the journal's next write.
  if (holdsText(file, text)) return newOpenDocument(file)
  const { hasUtf8Bom, lineEnding } = file
  return {
    ...unsaved,
    file: { ...unreadFile(path, baseRevision), hasUtf8Bom, lineEnding },
    outsideVersion: file,
  }
}
