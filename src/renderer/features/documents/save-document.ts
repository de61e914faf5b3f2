import { shownErrorMessage } from '../../../domain/error-message'
import type { FileContent } from '../../../domain/files/file-records'
import { shownName, withTarget } from '../../../domain/files/shown-name'
import { withUnseenShown } from '../../../domain/prompts/quoted'
import { t } from '../../../locales/i18n'
import { askToConfirm } from '../../model/dialogs/ask-to-confirm'
import { shell } from '../../model/state/shell-store'
import { stateReached } from '../../model/state/state-reached'
import { stillShown } from '../../model/state/still-shown'
import { changeDocument, type DocumentAddress, documentAt, saveEnded } from './documents-store'
import { encodeFileText } from './file-text'
import { documentJournal } from './recovery-journal'
import { reloadQuietly } from './reload-document'

/** Writes unsaved text to its file. The user may go on typing meanwhile, and save that, too. */
export async function saveDocument(address: DocumentAddress, isRepeated = false): Promise<void> {
  const isStillShown = stillShown('machine')
  // A text stays in use while its machine is lost.
  await stateReached(({ connectionState }) => connectionState === 'connected')
  if (documentAt(address)?.isSaving && !(await runningSaveSucceeds(address))) return
  const before = documentAt(address)
  if (!before?.dirty || before.isSaving || !isStillShown()) return
  changeDocument(address, { isSaving: true })
  let isInterrupted = false
  try {
    // After a break the file may hold one of them, and would seem to have been changed by others.
    if (before.sentContents) await reloadQuietly(address)
    const document = documentAt(address)
    if (!document?.dirty || !isStillShown()) return
    const { file } = document
    const text = document.text.toString()
    const content = encodeFileText(text, file)
    const sentContents = [...(document.sentContents ?? []), content]
    changeDocument(address, { sentContents, error: undefined, status: undefined })
    // After a crash, a file that holds another text than the journal seems to have been changed by others.
    documentJournal.write()
    const saved = await writeFile(file, content)
    const now = documentAt(address)
    if (!saved || !now?.isSaving) return
    changeDocument(address, {
      file: { ...file, ...saved, content, size: String(content.length) },
      dirty: now.text !== document.text && now.text.toString() !== text,
      sentContents: undefined,
      outsideVersion: undefined,
      awaitedRead: undefined,
    })
    documentJournal.write()
  } catch (failure) {
    changeDocument(address, { error: shownErrorMessage(failure) })
    isInterrupted = shell.getState().connectionState !== 'connected'
  } finally {
    changeDocument(address, { isSaving: false })
  }
  // Once the line is back, nothing would tell that the text is not in its file. Perhaps the save itself has broken it.
  if (isInterrupted && !isRepeated) await saveDocument(address, true)
}

/** After one that has failed or was refused, nobody wants another. */
async function runningSaveSucceeds(address: DocumentAddress): Promise<boolean> {
  const before = documentAt(address)?.file.revision
  await saveEnded(address)
  return documentAt(address)?.file.revision !== before
}

/** What is new about the file, or nothing when it has changed and is not to be overwritten. */
async function writeFile(
  { logicalPath: path, resolvedPath: openedPath, revision: baseRevision }: FileContent,
  content: Uint8Array,
): Promise<Partial<FileContent> | undefined> {
  const isStillShown = stillShown('machine')
  const first = await quilfen.saveFile(path, baseRevision, content)
  if (!first.conflict) return { revision: first.revision }
  const { resolvedPath } = first
  const leadsElsewhere = resolvedPath !== '' && resolvedPath !== (openedPath || path)
  const question = {
    title: withTarget(shownName(path), leadsElsewhere ? withUnseenShown(resolvedPath) : undefined),
    question: t('files.document.confirmOverwrite'),
    action: t('common.actions.save'),
  }
  if (!first.confirmationToken || !isStillShown() || !(await askToConfirm(question))) return undefined
  const second = await quilfen.saveFile(path, baseRevision, content, first.confirmationToken)
  if (second.conflict) throw new Error(t('files.document.stillConflicts'))
  return { revision: second.revision, resolvedPath }
}
