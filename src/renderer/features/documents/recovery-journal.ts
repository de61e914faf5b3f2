import { shallow } from 'zustand/vanilla/shallow'
import { asOne } from '../../../domain/as-one'
import type { UnsavedPlace } from '../../../domain/documents/document-recovery'
import type { OpenDocument } from '../../../domain/files/open-documents'
import { t } from '../../../locales/i18n'
import { viewScope } from '../../model/state/selectors'
import { shell } from '../../model/state/shell-store'
import { showErrorToast } from '../../model/toasts/show-toast'
import {
  type DocumentAddress,
  documentAt,
  documents,
  setDocuments,
  unsavedDocuments,
} from './documents-store'

const JOURNAL_DELAY_MS = 400
const RETRY_AFTER_MS = 5000

/** What an entry was made of, to tell whether it is still true. */
type Recorded = [text: OpenDocument['text'], revision: string]

/**
 * The entries that this page has written or restored, by scope and path. All others are another window's, in which
 * the same file may be unsaved while it is clean here.
 */
const ownEntries = new Map<string, Map<string, Recorded | 'unwritten'>>()

/** Runs while the disk is full, and tells nothing new. */
let retry: ReturnType<typeof setTimeout> | undefined

/** Keeps a copy of all unsaved text in the core, shortly after the typing rests. */
export function keepRecoveryJournal(): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined
  const writeNow = () => {
    clearTimeout(timer)
    writeUnsavedTexts()
  }
  const stop = asOne(
    documents.subscribe(deleteSettledEntries),
    // Other changes must not put the writing off: a program may write an open file many times a second.
    documents.subscribe(
      () => unsavedDocuments().flatMap(({ scope, path, document }) => [scope, path, ...recordOf(document)]),
      () => {
        clearTimeout(timer)
        timer = setTimeout(writeUnsavedTexts, JOURNAL_DELAY_MS)
      },
      { equalityFn: shallow },
    ),
    documents.subscribe(hasUnsavedText, isUnsaved => void quilfen.reportUnsavedText(isUnsaved)),
    shell.subscribe(viewScope, writeNow),
  )
  const keepPage = (event: Event) => {
    writeNow()
    if (hasUnsavedText()) event.preventDefault()
  }
  addEventListener('beforeunload', keepPage)
  return () => {
    clearTimeout(timer)
    clearTimeout(retry)
    removeEventListener('beforeunload', keepPage)
    stop()
    ownEntries.clear()
  }
}

/** The entry from which a document was restored is this page's from now on. */
export function adoptEntry(scope: string, document: OpenDocument): void {
  noteEntry({ scope, path: document.file.logicalPath }, recordOf(document))
}

/** The files in a scope whose entries this page has. */
export function ownPaths(scope: string): string[] {
  return [...(ownEntries.get(scope)?.keys() ?? [])]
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
    reportUndeleted(failure)
  }
}

function noteEntry({ scope, path }: DocumentAddress, recorded: Recorded | 'unwritten'): void {
  ownEntries.set(scope, (ownEntries.get(scope) ?? new Map()).set(path, recorded))
}

function recordOf({ text, file }: OpenDocument): Recorded {
  return [text, file.revision]
}

function hasUnsavedText(): boolean {
  return unsavedDocuments().length > 0
}

function writeUnsavedTexts(tell: (failure: unknown) => void = tellUnwritten): void {
  for (const { scope, path, document } of unsavedDocuments()) {
    if (shallow(ownEntries.get(scope)?.get(path), recordOf(document))) continue
    noteEntry({ scope, path }, recordOf(document))
    const baseRevision = document.file.revision
    const entry = { scope, path, text: document.text.toString(), baseRevision, recordedAt: Date.now() }
    quilfen.saveDocumentRecovery(entry).catch(failure => {
      const entries = ownEntries.get(scope)
      if (entries?.has(path)) entries.set(path, 'unwritten')
      tell(failure)
      clearTimeout(retry)
      retry = setTimeout(writeUnsavedTexts, RETRY_AFTER_MS, () => {})
    })
  }
}

/** At once, so that no crash brings back what has been saved or discarded. */
function deleteSettledEntries(): void {
  for (const [scope, entries] of ownEntries) {
    for (const path of entries.keys()) {
      if (documentAt({ scope, path })?.dirty) continue
      entries.delete(path)
      quilfen.deleteDocumentRecovery(scope, path).catch(reportUndeleted)
    }
  }
}

function tellUnwritten(failure: unknown): void {
  showErrorToast(t('app.errors.saveRecovery'), failure)
}

function reportUndeleted(failure: unknown): void {
  showErrorToast(t('app.errors.discardRecovery'), failure)
}
