import type { DocumentRecoveryEntry } from '../documents/document-recovery'
import { request } from './channel'

export const documentChannels = {
  /** The newest first. */
  listDocumentRecoveries: request<(scope: string) => DocumentRecoveryEntry[]>('document-recovery:list'),
  saveDocumentRecovery: request<(entry: DocumentRecoveryEntry) => void>('document-recovery:save'),
  deleteDocumentRecovery: request<(scope: string, path: string) => void>('document-recovery:delete'),
}
