import { shellQuotePath } from '../../../../domain/terminals/shell-quote-path'
import { t } from '../../../../locales/i18n'
import { carriesPaths, draggedPaths, ownDraggedPaths } from '../../../kit/drags/dragged-paths'
import { droppedFiles, hasDroppedFiles } from '../../../kit/drags/dropped-files'
import { isRemoteMachine } from '../../../model/state/selectors'
import { shell } from '../../../model/state/shell-store'
import { showErrorToast } from '../../../model/toasts/show-toast'
import { uploadDroppedFiles } from './upload-dropped-files'

interface DropTarget {
  /** Makes it the selected pane, with the keyboard. */
  select(): void
  type(text: string): void
}

/** Marks a terminal when files are dragged over its pane, and types their paths when they are dropped. */
export function takeFileDrops(host: HTMLElement, paneId: string, target: DropTarget): () => void {
  const pane = host.closest<HTMLElement>('.terminal-pane')!
  const listening = new AbortController()
  const { signal } = listening
  const mark = (isTarget: boolean) => host.classList.toggle('is-file-drop-target', isTarget)
  const allow = (event: DragEvent) => {
    const { dataTransfer } = event
    if (!dataTransfer || !(carriesPaths(dataTransfer) || hasDroppedFiles(dataTransfer))) return
    event.preventDefault()
    dataTransfer.dropEffect = 'copy'
    mark(true)
  }
  const leave = ({ relatedTarget }: DragEvent) => {
    if (!(relatedTarget instanceof Node && pane.contains(relatedTarget))) mark(false)
  }
  const drop = async (event: DragEvent) => {
    const { dataTransfer } = event
    if (!dataTransfer) return
    event.preventDefault()
    event.stopPropagation()
    mark(false)
    target.select()
    const paths = await droppedPaths(dataTransfer, paneId, signal)
    if (paths.length > 0 && !signal.aborted) target.type(paths.filter(isTypable).map(shellQuotePath).join(''))
  }
  pane.addEventListener('dragenter', allow, { signal })
  pane.addEventListener('dragover', allow, { signal })
  pane.addEventListener('dragleave', leave, { signal })
  pane.addEventListener('drop', drop, { signal })
  return () => listening.abort()
}

/** The paths on the pane's machine. A remote one has to get the files of this computer first. */
async function droppedPaths(
  drop: DataTransfer,
  paneId: string,
  paneClosed: AbortSignal,
): Promise<readonly string[]> {
  // What is typed right after the drop must not come before them.
  const ownPaths = ownDraggedPaths(drop)
  if (ownPaths) return ownPaths
  const [otherPaths, items] = await Promise.all([draggedPaths(drop), droppedFiles(drop)])
  if (otherPaths.length > 0) return otherPaths
  if (paneClosed.aborted) return []
  if (isRemoteMachine(shell.getState())) return uploadDroppedFiles(items, paneId, paneClosed)
  return items.map(({ localPath }) => localPath)
}

/** Quotes do not keep control characters from the shell's line editor, where they would run commands. */
function isTypable(path: string): boolean {
  const isSafe = /^\/[^\x00-\x1f\x7f-\x9f]*$/.test(path)
  if (!isSafe)
    showErrorToast(t('app.errors.terminalInput'), new Error(`Invalid file name: ${JSON.stringify(path)}`))
  return isSafe
}
