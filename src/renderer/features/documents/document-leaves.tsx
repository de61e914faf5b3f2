/*
 * Describes documents to the workbench as one kind of leaf: which there are, how they are drawn
 * and named, and what visiting and closing them does. A leaf id stands for a path, so the
 * functions turn the id into an address and then read or change the documents store. Closing has
 * two steps: mayClose waits for saves and asks, while close removes the document without a
 * question.
 */
import { lazy } from 'react'
import { shownName } from '../../../domain/files/shown-name'
import { documentLeafId, documentPathFromLeafId } from '../../../domain/workbench/layout'
import { t } from '../../../locales/i18n'
import { askToConfirm } from '../../model/dialogs/ask-to-confirm'
import { revealInFileSidebar } from '../../model/files/reveal-in-sidebar'
import type { LeafKind } from '../../model/views/view-kinds'
import { DocumentIcon } from './document-icon'
import {
  addressOf,
  changeDocument,
  type DocumentAddress,
  documentAt,
  documents,
  removeDocument,
  saveEnded,
  shownDocumentPaths,
} from './documents-store'
import { areDocumentsRestored, showLeftDocuments, tellUnsynced } from './restore-documents'

export const DOCUMENT_LEAVES: LeafKind = {
  kind: 'document',
  store: documents,
  items: state =>
    shownDocumentPaths(state).map(path => ({ kind: 'document', id: documentLeafId(path), path })),
  isRestored: areDocumentsRestored,
  explainHold: tellUnsynced,
  Surface: lazy(async () => ({ default: (await import('./document-view')).DocumentView })),
  Icon: ({ leafId }) => <DocumentIcon {...addressOfLeaf(leafId)} />,
  title: (_state, leafId) => nameOf(leafId),
  isPreview: (_state, leafId) => documentAt(addressOfLeaf(leafId))?.preview === true,
  pin: pinPreviewDocument,
  // Visiting a document turns a preview into a lasting one before the sidebar shows its file.
  visit(leafId) {
    pinPreviewDocument(leafId)
    revealInFileSidebar(documentPathFromLeafId(leafId))
  },
  async mayClose(leafIds) {
    // Over a slow line, whoever saves and closes would be asked to discard what is just being saved.
    await Promise.all(leafIds.map(leafId => saveEnded(addressOfLeaf(leafId))))
    // Read only after the wait, as a save may have changed the flag. With two of three leaves
    // unsaved, a single question names both.
    const unsaved = leafIds.filter(leafId => documentAt(addressOfLeaf(leafId))?.dirty)
    if (unsaved.length === 0) return true
    return askToConfirm({
      title: t('app.sidebar.close', { name: unsaved.map(nameOf).join(', ') }),
      question: t('app.confirm.discardUnsaved'),
      action: t('common.actions.close'),
    })
  },
  close(leafId) {
    removeDocument(addressOfLeaf(leafId))
    // Another window may have left an unsaved text of the same file.
    void showLeftDocuments()
  },
}

function pinPreviewDocument(leafId: string): void {
  const address = addressOfLeaf(leafId)
  // A document that is missing or already pinned causes no change in the store.
  if (documentAt(address)?.preview) changeDocument(address, { preview: false })
}

function addressOfLeaf(leafId: string): DocumentAddress {
  return addressOf(documentPathFromLeafId(leafId))
}

function nameOf(leafId: string): string {
  return shownName(documentPathFromLeafId(leafId))
}
