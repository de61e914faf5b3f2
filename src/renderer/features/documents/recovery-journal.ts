import { asOne } from '../../../domain/as-one'
import type { UnsavedPlace } from '../../../domain/documents/document-recovery'
import type { OpenDocument } from '../../../domain/files/open-documents'
import { t } from '../../../locales/i18n'
import { textJournal, textKey, type UnsavedText } from '../../model/journals/text-journal'
import { viewScope } from '../../model/state/selectors'
import { shell } from '../../model/state/shell-store'
import { showErrorToast } from '../../model/toasts/show-toast'
import { documentAt, documents, setDocuments, unsavedDocuments } from './documents-store'

export const documentJournal = textJournal(
  () =>
    new Map(unsavedDocuments().map(({ scope, path, document }) => [textKey(scope, path), copyOf(document)])),
)

/** Keeps a copy of all unsaved text in the core, and lets the user be asked before the page goes. */
export function keepRecoveryJournal(): () => void {
  const keepPage = (event: Event) => {
    if (hasUnsavedText()) event.preventDefault()
  }
  addEventListener('beforeunload', keepPage)
  return asOne(
    documentJournal.follow(documents),
    documents.subscribe(hasUnsavedText, isUnsaved => void quilfen.reportUnsavedText(isUnsaved)),
    shell.subscribe(viewScope, documentJournal.write),
    () => removeEventListener('beforeunload', keepPage),
  )
}

/** The entry from which a document was restored is this page's from now on. */
export function adoptEntry(scope: string, document: OpenDocument): void {
  documentJournal.adopt(textKey(scope, document.file.logicalPath), copyOf(document))
}

/** All that is unsaved here, in other windows, or since a crash. What is typed here may not be in the journal yet. */
export async function unsavedPlaces(): Promise<UnsavedPlace[]> {
  const here = unsavedDocuments().map(({ scope, path }) => ({ scope, path, isElsewhere: false }))
  const isHere = (place: UnsavedPlace) => !place.isElsewhere && documentAt(place)?.dirty === true
  return [...here, ...(await quilfen.listUnsavedPlaces()).filter(place => !isHere(place))]
}

/** Drops a scope's documents, and its entries, also those that were never restored. */
export async function discardDocuments(scope: string): Promise<void> {
  setDocuments(scope, [])
  try {
    await quilfen.discardDocumentRecoveries(scope)
  } catch (failure) {
    showErrorToast(t('app.errors.discardRecovery'), failure)
  }
}

function copyOf({ text, file }: OpenDocument): UnsavedText {
  return { text, baseRevision: file.revision }
}

function hasUnsavedText(): boolean {
  return unsavedDocuments().length > 0
}
