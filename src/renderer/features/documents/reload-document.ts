import { hasSameContent, isSameFileVersion, markUnopened } from '../../../domain/documents/file-versions'
import { shownErrorMessage } from '../../../domain/error-message'
import type { FileContent } from '../../../domain/files/file-records'
import type { OpenDocument } from '../../../domain/files/open-documents'
import { shownName } from '../../../domain/files/shown-name'
import { t } from '../../../locales/i18n'
import { askToConfirm } from '../../model/dialogs/ask-to-confirm'
import { shell } from '../../model/state/shell-store'
import { stillShown } from '../../model/state/still-shown'
import {
  activeDocumentPath,
  addressOf,
  changeDocument,
  type DocumentAddress,
  documentAt,
  saveEnded,
} from './documents-store'
import { holdsText } from './file-text'
import { newOpenDocument } from './new-open-document'
import { whyUnread } from './unread-file'

/** Follows the file without a word. Unsaved text stays, and the file's new version waits beside it. */
export async function reloadQuietly(address: DocumentAddress): Promise<void> {
  if (!documentAt(address)?.isRefreshing) await reload(address, withNewestVersion)
}

/** Reads the file again at the user's wish, who agrees first to lose unsaved text. */
export async function refreshDocument(address: DocumentAddress): Promise<void> {
  const isStillShown = stillShown('machine')
  await saveEnded(address)
  const agreed = documentAt(address)
  if (!agreed || agreed.isRefreshing || !isStillShown()) return
  const question = {
    title: shownName(address.path),
    question: t('files.document.confirmDiscard'),
    action: t('common.actions.refresh'),
  }
  if (agreed.dirty && !(await askToConfirm(question))) return
  changeDocument(address, { isRefreshing: true, status: undefined })
  await reload(address, (document, file) => {
    // Nobody has agreed to lose what was typed since.
    if (document.dirty && document.text !== agreed.text) return withNewestVersion(document, file)
    const isCurrent = !document.dirty && isSameFileVersion(document.file, file)
    return { ...replacedBy(file), status: isCurrent ? 'upToDate' : 'refreshed' }
  })
  changeDocument(address, { isRefreshing: false })
}

export async function refreshActiveDocument(): Promise<void> {
  const path = activeDocumentPath(shell.getState())
  if (path !== null) await refreshDocument(addressOf(path))
}

/** `decide` gets the document as it is when the answer arrives. */
async function reload(
  address: DocumentAddress,
  decide: (document: OpenDocument, file: FileContent) => Partial<OpenDocument>,
): Promise<void> {
  const isStillShown = stillShown('machine')
  const read = Symbol()
  const answer = (change: (document: OpenDocument) => Partial<OpenDocument>) => {
    const document = documentAt(address)
    if (document?.awaitedRead === read && isStillShown()) changeDocument(address, change(document))
  }
  changeDocument(address, { awaitedRead: read })
  try {
    const known = documentAt(address)?.file
    // Of a recovered text's file, perhaps nothing but the revision is known.
    const knownRevision = known?.content.length ? known.revision : ''
    const found = await quilfen.openFile(address.path, knownRevision)
    const file = knownRevision && found.revision === knownRevision ? known! : found
    answer(document => ({ ...decide(document, markUnopened(file, document.file)), error: undefined }))
  } catch (failure) {
    const error = await whyUnread(address.path, failure).catch(shownErrorMessage)
    // Over the next line the file is read again.
    if (shell.getState().connectionState !== 'connected') return
    answer(() => ({ error, status: undefined, outsideVersion: undefined }))
  }
}

function withNewestVersion(document: OpenDocument, file: FileContent): Partial<OpenDocument> {
  const isSame = isSameFileVersion(document.file, file)
  // Of a recovered text's file, perhaps nothing but the revision was known.
  if (document.dirty && (isSame || hasSameContent(document.file.content, file.content)))
    return { file, outsideVersion: undefined }
  if (isSame) return { outsideVersion: undefined }
  // The file holds the unsaved text, or what it was before it was typed on, when a save has arrived and the line has lost
  // its answer.
  const wouldLoseText = document.dirty && !holdsText(file, document.text.toString())
  if (wouldLoseText && document.sentContents?.some(sent => hasSameContent(sent, file.content)))
    return { file, outsideVersion: undefined }
  return wouldLoseText ? { outsideVersion: file } : { ...replacedBy(file), status: undefined }
}

function replacedBy(file: FileContent): Partial<OpenDocument> {
  return { ...newOpenDocument(file), outsideVersion: undefined, sentContents: undefined }
}
