import type { DocumentRecoveryEntry } from '../documents/document-recovery'
import { request } from './channel'

export const documentChannels = {
  /** Whether closing the window would lose text. */
  reportUnsavedText: request<(isUnsaved: boolean) => void>('document:report-unsaved'),
  /** The newest first. */
  listDocumentRecoveries: request<(scope: string) => DocumentRecoveryEntry[]>('document-recovery:list'),
  saveDocumentRecovery: request<(entry: DocumentRecoveryEntry) => void>('document-recovery:save'),
  deleteDocumentRecovery: request<(scope: string, path: string) => void>('document-recovery:delete'),
}
