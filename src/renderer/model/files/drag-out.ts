import { shallow } from 'zustand/vanilla/shallow'
import { DOWNLOAD_CANCELED } from '../../../domain/files/file-transfers'
import { t } from '../../../locales/i18n'
import { putDraggedPaths } from '../../kit/drags/dragged-paths'
import { isRemoteMachine } from '../state/selectors'
import { shell } from '../state/shell-store'
import { stillShown } from '../state/still-shown'
import { showErrorToast, showToast } from '../toasts/show-toast'

/** Entries of the window's machine, on their way within the window or to another program. */
export interface DraggedEntries {
  paths: readonly string[]
  /** Another one after each change of what the entries hold. */
  version: unknown
}

const COPIES_LIFETIME_MS = 120_000
const MOVED_ON_PX = 20

/** What was pressed last, as other programs can take it. */
let pressed: { entries: DraggedEntries; files: readonly File[] } | undefined
/** The remote entries that were copied to this computer last. */
let copied:
  | { entries: DraggedEntries; machineId: string | null; localPaths: string[]; atMs: number }
  | undefined
let watchedDrag: AbortController | undefined

/** Called at the press, since a drag can only take along what is there when it starts. */
export async function pressEntries(entries: DraggedEntries): Promise<void> {
  pressed = undefined
  const localPaths = isRemoteMachine(shell.getState()) ? copiesOf(entries) : entries.paths
  if (localPaths) pressed = { entries, files: await quilfen.getFilesAtPaths(localPaths) }
}

/** Remote entries are copied once they have been dropped outside, for a second drag. */
export function dragEntries(dataTransfer: DataTransfer, entries: DraggedEntries, failureTitle: string): void {
  putDraggedPaths(dataTransfer, entries.paths, stillShown('machine'))
  const files = pressed && isSame(pressed.entries, entries) ? pressed.files : []
  for (const file of files) dataTransfer.items.add(file)
  watchedDrag?.abort()
  if (!isRemoteMachine(shell.getState())) return
  onDropOutside(effect => {
    if (files.length === 0) void copyEntries(entries, failureTitle)
    // The other program has taken the copies away.
    else if (effect === 'move') copied = undefined
  })
}

function copiesOf(entries: DraggedEntries): string[] | undefined {
  const isCurrent =
    copied &&
    isSame(copied.entries, entries) &&
    copied.machineId === shell.getState().activeConnectionId &&
    Date.now() - copied.atMs < COPIES_LIFETIME_MS
  return isCurrent ? copied?.localPaths : undefined
}

async function copyEntries(entries: DraggedEntries, failureTitle: string): Promise<void> {
  const machineId = shell.getState().activeConnectionId
  try {
    const localPaths = await quilfen.prepareFilesDrag(entries.paths)
    copied = { entries, machineId, localPaths, atMs: Date.now() }
    showToast({
      tone: 'info',
      title: t('files.explorer.readyToDrag.title'),
      detail: t('files.explorer.readyToDrag.detail'),
    })
  } catch (failure) {
    if (!(failure instanceof Error && failure.message === DOWNLOAD_CANCELED)) {
      showErrorToast(failureTitle, failure)
    }
  }
}

/**
 * A drag that is cancelled inside also seems to leave the window, but its pointer does not move on. One whose pointer is
 * quick begins only outside. And another program's window may lie above this one.
 */
function onDropOutside(act: (effect: DataTransfer['dropEffect'] | undefined) => void): void {
  let lastOver: DragEvent | undefined
  let isOver = false
  const follow = (event: DragEvent) => {
    isOver = event.type === 'dragover' || event.relatedTarget !== null
    if (isOver) lastOver = event
  }
  watchedDrag = new AbortController()
  const options = { capture: true, signal: watchedDrag.signal }
  addEventListener('dragover', follow, options)
  addEventListener('dragleave', follow, options)
  addEventListener(
    'dragend',
    end => {
      watchedDrag?.abort()
      const hasMovedOn = lastOver !== undefined && distanceBetween(lastOver, end) > MOVED_ON_PX
      if (!isOver && (hasMovedOn || !isInWindow(end))) act(end.dataTransfer?.dropEffect)
    },
    options,
  )
}

function distanceBetween(one: DragEvent, other: DragEvent): number {
  return Math.hypot(one.screenX - other.screenX, one.screenY - other.screenY)
}

function isInWindow(place: DragEvent): boolean {
  const x = place.screenX - screenX
  const y = place.screenY - screenY
  return x >= 0 && y >= 0 && x < outerWidth && y < outerHeight
}

function isSame(one: DraggedEntries, other: DraggedEntries): boolean {
  return one.version === other.version && shallow(one.paths, other.paths)
}
