/*
 * Creates and renames entries through a name typed in the explorer's tree. Starting puts an edit
 * into the explorer store's nameEdit, the checks compare its value with the folder's listing, and
 * committing takes the edit out of the store before the name becomes a batch for
 * runExplorerOperations. The store holds a single edit, so starting another replaces it.
 */
import { type FileNameProblem, fileNameProblem, forbidsName } from '../../../../domain/files/file-names'
import { type CreationKind, createFileOperations } from '../../../../domain/files/file-operations'
import { baseName, childFilePath, parentFolderPath } from '../../../../domain/files/paths'
import { t } from '../../../../locales/i18n'
import { dropTypedOn, holdTyping } from '../../../model/selection/hold-typing'
import { giveKeyboardToFront } from '../../../model/selection/leaf-keyboard'
import { stillShown } from '../../../model/state/still-shown'
import { showErrorToast } from '../../../model/toasts/show-toast'
import { shownEntry } from '../explorer/explorer-rows'
import { explorer, type InlineNameEdit, stillHere } from '../explorer/explorer-store'
import { expand } from '../explorer/reveal'
import { closeSearch } from '../explorer/search-files'
import { runExplorerOperations } from './run-operations'

/** The field is there at once, since its user types on. What its folder holds may be on its way. */
export async function startInlineCreate(kind: CreationKind, directory: string): Promise<void> {
  // Taken before the wait, so that a late failure can tell whether the explorer has navigated or
  // changed machines since.
  const isStillHere = stillHere()
  if (explorer.getState().query !== '') closeSearch()
  explorer.setState({ nameEdit: { kind, directory, value: '' } })
  try {
    await expand(directory)
  } catch (failure) {
    // After such a change, nameEdit may belong to another place and is left alone. The toast comes
    // either way.
    if (isStillHere()) cancelInlineName()
    showErrorToast(t('files.explorer.failure.openFolder'), failure)
  }
}

export function startInlineRename(path: string): void {
  // A path without a row starts no edit, and leaves one that is open as it is.
  if (!shownEntry(path)) return
  explorer.setState({
    nameEdit: { kind: 'rename', directory: parentFolderPath(path), path, value: baseName(path) },
  })
}

export function nameProblemOf(edit: InlineNameEdit): FileNameProblem | null {
  // A folder without a listing counts as empty, so names taken there go unnoticed until it
  // arrives.
  const siblings = explorer.getState().listings.get(edit.directory)?.entries ?? []
  const use =
    edit.kind === 'rename' ? { nested: false, current: baseName(edit.path) } : ({ nested: true } as const)
  return fileNameProblem(edit.value, siblings, use)
}

export function mayCommit(edit: InlineNameEdit): boolean {
  // A name may have a problem and still be usable: forbidsName decides which problems count.
  return edit.value !== '' && !forbidsName(nameProblemOf(edit))
}

export function cancelInlineName(): void {
  explorer.setState({ nameEdit: null })
}

/** What is typed on is meant for the new file. In the tree, it would rename the selected one. */
export function commitAndTypeOn(): void {
  giveKeyboardToFront()
  holdTyping(async () => {
    // The finally answers false where onOpened is never called: for a refused name, a rename, a
    // new folder or a failure. After an earlier answer it changes nothing.
    const isOpen = await new Promise<boolean>(
      resolve => void commitInlineName(resolve).finally(() => resolve(false)),
    )
    if (!isOpen) dropTypedOn()
  })
}

/**
 * Ends the edit. A name that cannot be used is dropped.
 * @param onOpened hears whether a new file shows. What is typed until then has to be held for it
 */
export async function commitInlineName(onOpened?: (isOpen: boolean) => void): Promise<void> {
  // Read before the cancel, which sets it to null. A second commit then finds no edit and does
  // nothing.
  const edit = explorer.getState().nameEdit
  cancelInlineName()
  if (!edit || !mayCommit(edit)) return
  if (edit.kind === 'rename') await rename(edit.path, childFilePath(edit.directory, edit.value))
  else await create(edit, onOpened)
}

async function rename(path: string, destination: string): Promise<void> {
  if (destination === path) return
  await runExplorerOperations([{ kind: 'move', path, destination }], {
    heading: {
      title: t('files.explorer.failure.rename'),
      named: name => t('files.explorer.failure.renameNamed', { name }),
    },
    undoAction: 'rename',
    reveal: destination,
  })
}

async function create(
  { kind, directory, value }: InlineNameEdit & { kind: CreationKind },
  onOpened?: (isOpen: boolean) => void,
): Promise<void> {
  const isStillShown = stillShown('machine')
  // A failed stat counts as a free path, whatever made it fail.
  const exists = (path: string) => quilfen.statPath(path).then(Boolean, () => false)
  const operations = await createFileOperations(directory, value, kind, exists)
  // Looking for existing paths is a wait, and on another machine the same paths are other files.
  if (!isStillShown()) return
  await runExplorerOperations(operations, {
    undoAction: kind === 'create-file' ? 'createFile' : 'createFolder',
    reveal: operations.at(-1)!.path,
    onOpened,
  })
}
