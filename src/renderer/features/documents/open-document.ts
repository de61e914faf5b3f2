import type { SourceLocation } from '../../../domain/documents/source-location'
import { contentTypeOf, isPdfContent } from '../../../domain/files/content-type'
import type { FileContent } from '../../../domain/files/file-records'
import {
  type DocumentMode,
  findOpenDocument,
  insertDocument,
  type OpenDocument,
} from '../../../domain/files/open-documents'
import { pathInWorktree } from '../../../domain/git/worktree-context'
import { documentLeafId, renameDocumentLeaf } from '../../../domain/workbench/layout'
import { scopeTabs } from '../../../domain/workspaces/snapshot-lookups'
import { viewScopeKey } from '../../../domain/workspaces/view-scope'
import { t } from '../../../locales/i18n'
import { worktrees } from '../../model/folders/repository'
import { frontLeafId, show } from '../../model/selection/front-view'
import {
  awaitedShown,
  dropTypedOn,
  holdTyping,
  holdTypingForChosen,
  isTypingHeld,
} from '../../model/selection/hold-typing'
import { followAwaitedView, giveKeyboardToFront, watchPresses } from '../../model/selection/leaf-keyboard'
import { showUnasked } from '../../model/selection/show-unasked'
import { answerAfterTyping } from '../../model/selection/typing-pause'
import { machineId } from '../../model/state/selectors'
import { shell } from '../../model/state/shell-store'
import { stillShown } from '../../model/state/still-shown'
import { showErrorToast } from '../../model/toasts/show-toast'
import { updateWorkbench } from '../../model/workbench/page-workbench'
import { loadPdfPreview } from '../previews/pdf/load-pdf-preview'
import { requestLocation } from './document-location'
import {
  changeDocument,
  documents,
  documentsIn,
  replaceShownDocuments,
  setDocuments,
} from './documents-store'
import { newOpenDocument } from './new-open-document'

interface OpenOptions {
  /** Null for the temporary tabs; the shown workspace when left out. */
  workspaceId?: string | null
  /** It leaves the keyboard where it is, and gives way to the next preview. */
  preview?: boolean
  /** The user types on for it. What is held until it shows does not put it off. */
  isTypedFor?: boolean
  /** The terminal of the program that has asked for it, in place of the user. */
  askedFrom?: string
  location?: SourceLocation
  /** As the user has last looked at documents when left out. */
  mode?: DocumentMode
}

let openSequence = 0
const pendingOpens = new Map<string, Promise<FileContent>>()

/**
 * Brings a file of the shown machine in front, in the workspace where it is open already if there is one. False when
 * that has failed, which is told, and when the user has moved on meanwhile.
 */
export async function openDocument(path: string, options: OpenOptions = {}): Promise<boolean> {
  const state = shell.getState()
  const { workspaceId = state.selectedWorkspaceId } = options
  const machine = machineId(state)
  const sequence = ++openSequence
  const [isSameMachine, isSameView] = [stillShown('machine'), stillShown('view')]
  // Whoever merely looks through files has left them with a press into a view.
  const isAwaited = options.preview ? watchPresses() : () => true
  const find = (...wanted: [path: string, resolvedPath?: string]) =>
    findOpenDocument(documents.getState().documentsByScope, machine, workspaceId, ...wanted)
  try {
    const isHeld = () => options.isTypedFor === true && isTypingHeld()
    const readFile = () => readOnce(machine, pathInWorktree(worktrees(state), path))
    const read = find(path)?.document ?? newOpenDocument(await answerAfterTyping(readFile(), isHeld))
    if (sequence !== openSequence || !isSameView() || !isAwaited()) return false

    const found = find(read.file.logicalPath, read.file.resolvedPath)
    const document = found?.document ?? read
    const destination = found ? found.workspaceId : workspaceId
    if (!exists(destination)) throw new Error('The destination workspace is no longer available.')
    const showNow = () => {
      bringInFront(destination, document, options.preview ?? false)
      const address = { scope: viewScopeKey(machine, destination), path: document.file.logicalPath }
      if (options.mode) changeDocument(address, { mode: options.mode })

      const { location } = options
      requestLocation(location ? { ...address, location } : null)
      if (!options.preview) giveKeyboardToFront()
    }
    if (options.askedFrom) await showUnasked(options.askedFrom, showNow)
    else showNow()
    return true
  } catch (failure) {
    if (sequence === openSequence && isSameMachine()) showErrorToast(t('app.errors.openFile'), failure)
    return false
  }
}

/**
 * For a file that the user has chosen from a list, or named. What they type on at once is meant for it: a terminal that
 * is still in front would run that, a site would send it, and the tree would rename the file.
 */
export async function openChosenDocument(
  chosen: string | Promise<string | undefined>,
  options?: OpenOptions,
): Promise<void> {
  giveKeyboardToFront()
  let leafId: string | null | undefined
  const open = async () => {
    const path = await chosen
    const isOpen = path !== undefined && (await openDocument(path, { ...options, isTypedFor: true }))
    if (isOpen) leafId = frontLeafId(shell.getState())
    else dropTypedOn()
  }
  // They may have begun to type on before it was found.
  if (awaitedShown()) return holdTyping(open)
  followAwaitedView(true)
  const isAwaited = watchPresses()
  const releaseTyping = holdTypingForChosen(front => frontLeafId(front) === leafId, isAwaited)
  await open()
  if (isAwaited()) followAwaitedView(false)
  releaseTyping()
}

function readOnce(machine: string, path: string): Promise<FileContent> {
  if (isPdfContent(contentTypeOf(path, new Uint8Array()))) void loadPdfPreview()
  const key = `${machine}\0${path}`
  const reading = pendingOpens.get(key) ?? quilfen.openFile(path).finally(() => pendingOpens.delete(key))
  pendingOpens.set(key, reading)
  return reading
}

function exists(workspaceId: string | null): boolean {
  const { snapshot } = shell.getState()
  return snapshot !== null && scopeTabs(snapshot, workspaceId) !== undefined
}

function bringInFront(workspaceId: string | null, document: OpenDocument, asPreview: boolean): void {
  const state = shell.getState()
  const path = document.file.logicalPath
  const scope = viewScopeKey(machineId(state), workspaceId)
  const before = documentsIn(scope)
  const after = insertDocument(before, document, asPreview)
  if (workspaceId === state.selectedWorkspaceId) {
    const replaced = before.find(({ file }, index) => file !== after[index]?.file)
    if (replaced) updateWorkbench(layout => renameDocumentLeaf(layout, replaced.file.logicalPath, path))
    replaceShownDocuments(after, path)
    return
  }
  setDocuments(scope, after)
  const [tab] = scopeTabs(state.snapshot!, workspaceId)!
  const selection = { workspaceId, sessionTabId: tab?.id ?? null, paneId: tab?.panes[0]?.id ?? null }
  show(selection, { kind: 'leaf', leafId: documentLeafId(path) })
}
