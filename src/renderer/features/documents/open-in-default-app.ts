/*
 * Hands a document's file to the default application and records the progress on the document,
 * where a failure ends up as well instead of being thrown.
 */
import { shownErrorMessage } from '../../../domain/error-message'
import { changeDocument, type DocumentAddress } from './documents-store'

export async function openInDefaultApp(address: DocumentAddress): Promise<void> {
  // What an earlier attempt left is cleared first.
  changeDocument(address, { isOpeningDefaultApp: true, status: undefined, error: undefined })
  try {
    await quilfen.openPathInDefaultApplication(address.path)
    changeDocument(address, { isOpeningDefaultApp: false, status: 'openedDefaultApp' })
  } catch (failure) {
    changeDocument(address, { isOpeningDefaultApp: false, error: shownErrorMessage(failure) })
  }
}
