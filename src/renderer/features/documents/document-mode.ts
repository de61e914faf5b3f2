/*
 * Settles whether a document is shown by its own mode or by the preference.
 */
import type { DocumentMode, OpenDocument } from '../../../domain/files/open-documents'
import { changePreferences } from '../../model/preferences/change-preferences'
import { useShell } from '../../model/state/shell-store'
import { changeDocument, type DocumentAddress } from './documents-store'

export function useDocumentMode(document: OpenDocument | undefined): DocumentMode {
  const usualMode = useShell(({ preferences }) => preferences.documentViewMode)
  // A document without a mode of its own follows the preference.
  return document?.mode ?? usualMode
}

/** Documents that are opened later begin in the same way. */
export function setDocumentMode(address: DocumentAddress, mode: DocumentMode): void {
  // With its own mode set, this document stays put when another one changes the preference.
  changeDocument(address, { mode })
  changePreferences({ documentViewMode: mode })
}
