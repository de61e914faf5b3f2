import { distinctFilePaths } from '../../../../domain/files/paths'
import { featureStore } from '../../../model/state/feature-store'
import { machineViewKey } from '../../../model/state/selectors'
import { shell } from '../../../model/state/shell-store'

interface FileClipboard {
  /** Its `machineViewKey`. */
  machine: string | null
  paths: readonly string[]
  /** What a paste does. */
  kind: 'copy' | 'move'
}

/** The explorer's own, apart from the system's. A paste never crosses machines. */
export const fileClipboard = featureStore<FileClipboard | null>(() => null)

export function copyToFileClipboard(paths: readonly string[], kind: FileClipboard['kind']): void {
  if (paths.length === 0) return
  fileClipboard.setState(
    { machine: machineViewKey(shell.getState()), paths: distinctFilePaths(paths), kind },
    true,
  )
}

/** What can be pasted on the shown machine. */
export function pastableFiles(): FileClipboard | null {
  const clipboard = fileClipboard.getState()
  return clipboard?.machine === machineViewKey(shell.getState()) && clipboard.paths.length > 0
    ? clipboard
    : null
}

/** What was cut is gone from the clipboard once it has moved. */
export function forgetMovedPaths(moved: ReadonlySet<string>): void {
  const clipboard = pastableFiles()
  if (clipboard?.kind !== 'move') return
  fileClipboard.setState({ ...clipboard, paths: clipboard.paths.filter(path => !moved.has(path)) }, true)
}
