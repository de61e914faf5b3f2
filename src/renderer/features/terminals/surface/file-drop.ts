import { shellQuotePath } from '../../../../domain/terminals/shell-quote-path'
import { t } from '../../../../locales/i18n'
import { carriesPaths, draggedPaths, sourcePathFor } from '../../../kit/drags/dragged-paths'
import { isRemoteMachine } from '../../../model/state/selectors'
import { shell } from '../../../model/state/shell-store'
import { showErrorToast, showToast } from '../../../model/toasts/show-toast'

export interface DropTarget {
  /** Makes it the selected pane, with the keyboard. */
  select(): void
  type(text: string): void
}

/** Marks a terminal when files are dragged over its pane, and types their paths when they are dropped. */
export function takeFileDrops(host: HTMLElement, target: DropTarget): () => void {
  const pane = host.closest<HTMLElement>('.terminal-pane')!
  const listening = new AbortController()
  const { signal } = listening
  const mark = (isTarget: boolean) => host.classList.toggle('is-file-drop-target', isTarget)
  const allow = (event: DragEvent) => {
    const { dataTransfer } = event
    if (!dataTransfer || !(carriesPaths(dataTransfer) || dataTransfer.types.includes('Files'))) return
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
    const paths = await droppedPaths(dataTransfer)
    if (!signal.aborted) target.type(paths.filter(isTypable).map(shellQuotePath).join(''))
  }
  pane.addEventListener('dragenter', allow, { signal })
  pane.addEventListener('dragover', allow, { signal })
  pane.addEventListener('dragleave', leave, { signal })
  pane.addEventListener('drop', drop, { signal })
  return () => listening.abort()
}

/** What was dropped can be read during the event only, but the paths of files take a moment. */
async function droppedPaths(dropped: DataTransfer): Promise<string[]> {
  const ownPaths = draggedPaths(dropped)
  if (ownPaths.length > 0) return ownPaths
  if (dropped.files.length > 0 && isRemoteMachine(shell.getState())) {
    // A path of this computer means nothing there, or another file.
    showToast({ tone: 'warning', title: t('shell.terminal.dropUpload.failed') })
    return []
  }
  const paths = await Promise.all(Array.from(dropped.files, file => quilfen.getPathForFile(file)))
  return [...new Set(paths)].filter(path => path !== '').map(sourcePathFor)
}

/** Quotes do not keep control characters from the shell's line editor, where they would run commands. */
function isTypable(path: string): boolean {
  const isSafe = !/[\x00-\x1f\x7f-\x9f]/.test(path)
  if (!isSafe)
    showErrorToast(t('app.errors.terminalInput'), new Error(`Invalid file name: ${JSON.stringify(path)}`))
  return isSafe
}
