import { isSameRevision } from '../../../domain/documents/file-versions'
import { shownErrorMessage } from '../../../domain/error-message'
import { shareReads } from '../../../domain/share-reads'
import { subscribeServiceEvent } from '../../model/events/service-events'
import { stillShown } from '../../model/state/still-shown'
import { changeDocument, type DocumentAddress, documentAt, saveEnded } from './documents-store'
import { reloadQuietly } from './reload-document'

/** Keeps a document in step with its file, which may have changed or moved while nobody followed it. */
export function followFile(address: DocumentAddress): () => void {
  const { path } = address
  let isFollowing = true
  let toldRevision: string | undefined
  // One read at a time. If each change began another, a file that is written all the time would never show.
  const catchUp = shareReads(async () => {
    if (isFollowing) await catchUpWithFile(address, toldRevision)
  })
  const unsubscribe = subscribeServiceEvent(event => {
    if (event.kind !== 'fileChanged' || event.path !== path) return
    toldRevision = event.revision
    void catchUp()
  })
  quilfen
    .watchFile(path)
    .then(catchUp, failure => isFollowing && changeDocument(address, { error: shownErrorMessage(failure) }))
  return () => {
    isFollowing = false
    unsubscribe()
    // Without a connection the watch has ended anyway.
    quilfen.unwatchFile(path).catch(() => {})
  }
}

/** Reads nothing when the file's revision is given and is the document's. */
export async function catchUpWithFile(address: DocumentAddress, revision?: string): Promise<void> {
  const isStillShown = stillShown('machine')
  // The document's own save is reported, too, and often before its answer.
  await saveEnded(address)
  const document = documentAt(address)
  // With its drive, the very same file may have come back.
  const isKnown = revision && !document?.error && isSameRevision(revision, document?.file.revision ?? '')
  if (isStillShown() && !isKnown) await reloadQuietly(address)
}
