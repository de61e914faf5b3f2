/*
 * Answers the pages' requests about unsaved text by checking their arguments and passing them on
 * to the journal. The window that holds a text is taken from the caller and never from the
 * arguments, so a page acts in its own name alone.
 */
import type { documentChannels } from '../../domain/channels/document-channels'
import type { DocumentRecoveryEntry } from '../../domain/documents/document-recovery'
import { isPlainRecord } from '../../domain/plain-record'
import type { RequestHandlers } from '../hub/answer-requests'
import { requireAbsolutePath, requireRecoveryScope, requireString } from '../hub/validators'
import type { DocumentRecoveryStore } from './document-recovery-store'

export function documentRequests(journal: DocumentRecoveryStore): RequestHandlers<typeof documentChannels> {
  return {
    reportUnsavedText: ({ window }, isUnsaved) => window.setUnsaved(isUnsaved === true),
    listUnsavedPlaces: ({ window }) => journal.places(window),
    takeDocumentRecoveries: ({ window }, scope, closedScopes) =>
      journal.take(
        requireRecoveryScope(scope),
        Array.isArray(closedScopes) ? closedScopes.map(requireRecoveryScope) : [],
        window,
      ),
    // Needs no window, since the text is put back as one that nobody holds.
    leaveDocumentRecovery: (_from, entry) => journal.leave(requireEntry(entry)),
    saveDocumentRecovery: ({ window }, entry) => journal.save(requireEntry(entry), window),
    deleteDocumentRecovery: ({ window }, scope, path) =>
      journal.delete(requireRecoveryScope(scope), requireAbsolutePath(path), window),
    discardDocumentRecoveries: ({ window }, scope) =>
      journal.discardScope(requireRecoveryScope(scope), window),
  }
}

/**
 * Builds a new object of the five known fields, so nothing else that a page sends gets into the
 * journal. A `recordedAt` that is no number becomes NaN, which the journal refuses as not finite.
 */
function requireEntry(entry: unknown): DocumentRecoveryEntry {
  if (!isPlainRecord(entry)) throw new Error('Document recovery entry is invalid.')
  return {
    scope: requireRecoveryScope(entry.scope),
    path: requireAbsolutePath(entry.path),
    text: requireString(entry.text, 'Document recovery text'),
    baseRevision: requireString(entry.baseRevision, 'Document recovery revision'),
    recordedAt: typeof entry.recordedAt === 'number' ? entry.recordedAt : Number.NaN,
  }
}
