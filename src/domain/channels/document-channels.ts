import type { DocumentRecoveryEntry, UnsavedPlace } from '../documents/document-recovery'
import { request } from './channel'

export const documentChannels = {
  /** Whether closing the window would lose text. */
  reportUnsavedText: request<(isUnsaved: boolean) => void>('document:report-unsaved'),
  /** Of all machines, as far as it has been told of. */
  listUnsavedPlaces: request<() => UnsavedPlace[]>('document-recovery:places'),
  /**
   * What is unsaved in a scope and in no other open window, the newest first. From now on it is this window's. The texts
   * of closed scopes come with it, and are in that scope from now on.
   */
  takeDocumentRecoveries:
    request<(scope: string, closedScopes: string[]) => DocumentRecoveryEntry[]>('document-recovery:take'),
  /** Gives back what it has taken, because its user has begun another text of the same file meanwhile. */
  leaveDocumentRecovery: request<(entry: DocumentRecoveryEntry) => void>('document-recovery:leave'),
  saveDocumentRecovery: request<(entry: DocumentRecoveryEntry) => void>('document-recovery:save'),
  deleteDocumentRecovery: request<(scope: string, path: string) => void>('document-recovery:delete'),
  /** All of a scope, but for what another open window works on. */
  discardDocumentRecoveries: request<(scope: string) => void>('document-recovery:discard'),
}
