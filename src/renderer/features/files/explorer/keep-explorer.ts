/*
 * Ties the explorer's store to the shell store for as long as the window wants it. A changed
 * machine, connection or base path goes through `followRoot`, which replaces, navigates or
 * refreshes the explorer, while changes of the documents lead to reveals or to forgotten
 * selections. Requests to show a path wait in a store of their own and are taken once their
 * machine is connected. The function that is returned ends all of this together.
 */
import { shallow } from 'zustand/vanilla/shallow'
import { asOne } from '../../../../domain/as-one'
import { newLocation } from '../../../../domain/files/file-tree'
import { revealRequest } from '../../../model/files/reveal-in-sidebar'
import { diffBasePath } from '../../../model/folders/repository'
import { machineId, viewScope } from '../../../model/state/selectors'
import type { ShellState } from '../../../model/state/shell-state'
import { shell } from '../../../model/state/shell-store'
import { activeDocumentPath, shownDocuments } from '../../documents/documents-store'
import { explorer, newExplorerState } from './explorer-store'
import { refreshExplorer } from './listings'
import { navigate } from './navigate'
import { forgetDocuments, reveal, revealInside } from './reveal'
import { keepSearch } from './search-files'

/** Lets the explorer follow the window: its machine, its workspace, its documents, and the paths that others want shown. */
export function keepExplorer(): () => void {
  return asOne(
    shell.subscribe(state => [machineId(state), state.connectionState, diffBasePath(state)], followRoot, {
      equalityFn: shallow,
      fireImmediately: true,
    }),
    revealRequest.subscribe(takeRevealRequest),
    shell.subscribe(activeDocumentPath, followActiveDocument),
    shell.subscribe(openPaths, followClosedDocuments, { equalityFn: shallow }),
    keepSearch(),
  )
}

function followRoot(): void {
  const state = shell.getState()
  const root = diffBasePath(state)
  // Done before the connection is checked, so that nothing of the former machine stays on show
  // while the new one is still connecting. The `true` replaces the whole state instead of merging
  // into it.
  if (explorer.getState().machineId !== machineId(state)) {
    explorer.setState({ ...newExplorerState(machineId(state)), location: newLocation(root ?? '') }, true)
  }
  if (state.connectionState !== 'connected') return

  const { followedRoot, location, visits } = explorer.getState()
  explorer.setState({ followedRoot: root })
  // After a reconnect with the same root, a user who has gone elsewhere stays there and only gets
  // fresh listings. An index below 0 means that no folder has been visited yet, so the preset
  // location is still to be loaded.
  if (root !== followedRoot) void navigate(root ?? '').then(followActiveDocument)
  else if (visits.index < 0) void navigate(location.path)
  else void refreshExplorer()
  takeRevealRequest()
}

function takeRevealRequest(): void {
  const request = revealRequest.getState()
  const state = shell.getState()
  // A request that does not fit yet stays in its store, and `followRoot` tries it again when the
  // machine or the connection changes.
  if (request?.machineId !== machineId(state) || state.connectionState !== 'connected') return
  // Clearing notifies this function once more, and that call ends at the check above.
  revealRequest.setState(null, true)
  void reveal(request.path)
}

function followActiveDocument(): void {
  const state = shell.getState()
  const path = activeDocumentPath(state)
  if (path !== null && state.connectionState === 'connected') void revealInside(path)
}

/** The view scope, then the paths of its documents. */
function openPaths(state: ShellState): string[] {
  return [viewScope(state), ...shownDocuments(state).map(({ file }) => file.logicalPath)]
}

function followClosedDocuments([scope, ...paths]: string[], [scopeBefore, ...pathsBefore]: string[]): void {
  const closed = pathsBefore.filter(path => !paths.includes(path))
  // With a and b shown before and only a now, b is forgotten. In another scope the former
  // documents are merely out of view, so their rows are left alone.
  if (scope === scopeBefore && closed.length > 0) forgetDocuments(new Set(closed))
}
