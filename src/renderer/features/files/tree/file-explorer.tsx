/*
 * Lays out the file explorer, whose parts meet in the shared explorer store rather than through
 * props. The menu and the two dialogs are drawn whenever the store holds a request for them,
 * wherever that request came from. The panel can stay mounted while it is hidden, so `visible`
 * decides when folders are watched, when the footer is there and when passing state is cleared.
 * Shortcuts are caught at the section, on their way down to the tree and the fields.
 */
import { FilePlus, FolderPlus, X } from 'lucide-react'
import { type KeyboardEvent, useEffect, useLayoutEffect } from 'react'
import { containsFilePath } from '../../../../domain/files/paths'
import { t } from '../../../../locales/i18n'
import { closeOnEscape } from '../../../kit/dialogs/close-on-escape'
import { isControlStroke } from '../../../kit/keys/pressed-strokes'
import { useTranslator } from '../../../kit/localization/use-translator'
import { classNames } from '../../../kit/look/class-names'
import { IconButton } from '../../../kit/look/icon-button'
import { diffBasePath } from '../../../model/folders/repository'
import { useShell } from '../../../model/state/shell-store'
import { useMachineName } from '../../../model/state/use-machine-name'
import { ConflictDialog } from '../actions/conflict-dialog'
import { DestinationDialog } from '../actions/destination-dialog'
import { startInlineCreate } from '../actions/inline-name'
import { cancelRemainingOperations } from '../actions/run-operations'
import { explorerRows, isSearch, targetFolder } from '../explorer/explorer-rows'
import { type ExplorerState, explorer, isChangingFiles } from '../explorer/explorer-store'
import { keepExplorer } from '../explorer/keep-explorer'
import { closeSearch } from '../explorer/search-files'
import { watchShownFolders } from '../explorer/watch-folders'
import { ExplorerLocationBar } from '../location/location-bar'
import type { SidebarPanelProps } from '../sidebar/sidebar-section'
import { ExplorerMenu } from './explorer-menu'
import { FileSearchBox, leaveSearch, openSearch } from './file-search-box'
import { FileTree } from './file-tree'
import { browseTo } from './tree-focus'
import './file-explorer.css'

/** The files of the shown machine as a tree, with all that stands above and below it. */
export function FileExplorer({ visible, onRefresh }: SidebarPanelProps) {
  const { t } = useTranslator()
  const name = useMachineName()
  const isConnected = useShell(({ connectionState }) => connectionState === 'connected')
  const hasFolder = explorer.use(({ location }) => location.path !== '')
  const menu = explorer.use(state => state.menu)
  const conflictPlan = explorer.use(state => state.conflictPlan)
  const destinationRequest = explorer.use(state => state.destinationRequest)

  // Layout effects run before the passive effects of the same component, so `keepExplorer` has run
  // before `watchShownFolders` does. With the empty list it runs once for each mount, and what it
  // returns serves as the cleanup.
  useLayoutEffect(keepExplorer, [])
  // Does nothing when the panel becomes visible. `leaveExplorer` is returned as the cleanup, so it
  // runs when the panel is hidden, or unmounted while visible.
  useEffect(() => (visible ? leaveExplorer : undefined), [visible])
  // Watching lasts only while the panel is visible and the machine connected. What
  // `watchShownFolders` returns is the cleanup for when either ends, and a new connection starts
  // the watching again.
  useEffect(() => (visible && isConnected ? watchShownFolders() : undefined), [visible, isConnected])

  return (
    <>
      <section
        className="file-explorer"
        aria-label={t('files.explorer.label', { machine: name })}
        onKeyDownCapture={press => followKeys(press, onRefresh)}
      >
        <FileSearchBox />
        <ErrorBanner />
        {hasFolder && (
          <>
            <FileTree />
            <WayBack />
            {visible && <Footer />}
            <StatusLine />
          </>
        )}
      </section>
      {menu && <ExplorerMenu request={menu} onRefresh={onRefresh} />}
      {destinationRequest && <DestinationDialog request={destinationRequest} />}
      {conflictPlan && <ConflictDialog plan={conflictPlan} />}
    </>
  )
}

/**
 * Uses `closeSearch` and not `leaveSearch`, which would also move the focus into a tree that is
 * just being hidden.
 */
function leaveExplorer(): void {
  closeSearch()
  explorer.setState({ menu: null, nameEdit: null, locationPopup: null })
}

/**
 * An open location popup keeps its keys to itself, the two shortcuts included. Escape leaves the
 * search only while no name is being edited, so that in a name field it does not close the search
 * as well.
 */
function followKeys(press: KeyboardEvent, refresh: () => void): void {
  const { isSearchOpen, nameEdit, locationPopup } = explorer.getState()
  if (locationPopup) return
  if (isSearchOpen && !nameEdit) closeOnEscape(press, leaveSearch)
  const isPressed = (key: string) => isControlStroke(press, `Meta+${key}`)
  if (!isPressed('F') && !isPressed('R')) return
  // Other keys have gone on by now. Preventing the default keeps the browser's own find and reload
  // from acting, and stopping the press in the capture phase keeps it from the elements inside the
  // section.
  press.preventDefault()
  press.stopPropagation()
  if (isPressed('F')) openSearch()
  else refresh()
}

function ErrorBanner() {
  const { t } = useTranslator()
  const error = explorer.use(state => state.error)
  if (error === null) return null

  return (
    <div className="explorer-error">
      <p role="alert">{error}</p>
      <IconButton label={t('files.explorer.dismissError')} onClick={() => explorer.setState({ error: null })}>
        <X />
      </IconButton>
    </div>
  )
}

/** Shown while the explorer stands elsewhere than in the workspace's own folder. */
function WayBack() {
  const { t } = useTranslator()
  const root = useShell(diffBasePath)
  const path = explorer.use(({ location }) => location.path)
  const isLoading = explorer.use(({ loading }) => loading)
  // The paths are compared as plain text. With a root of `/w`, standing in `/w` shows nothing,
  // `/w/src` gets the words for a subfolder and `/tmp` those for a place outside.
  if (root === null || path === root) return null

  return (
    <div className={classNames('explorer-line', { 'appears-late': isLoading })}>
      <span>
        {t(containsFilePath(root, path) ? 'files.explorer.subfolder' : 'files.explorer.outsideWorkspace')}
      </span>
      <button type="button" onClick={() => browseTo(root)}>
        {t('files.explorer.backToWorkspace')}
      </button>
    </div>
  )
}

/**
 * Both buttons ask `targetFolder()` at the click and not while rendering, so the new entry goes by
 * where the explorer stands at that moment.
 */
function Footer() {
  const { t } = useTranslator()
  const isBusy = explorer.use(isChangingFiles)

  return (
    <footer className="explorer-footer">
      <ExplorerLocationBar />
      <IconButton
        label={t('files.explorer.newFile')}
        disabled={isBusy}
        onClick={() => startInlineCreate('create-file', targetFolder())}
      >
        <FilePlus />
      </IconButton>
      <IconButton
        label={t('files.explorer.newFolder')}
        disabled={isBusy}
        onClick={() => startInlineCreate('create-directory', targetFolder())}
      >
        <FolderPlus />
      </IconButton>
    </footer>
  )
}

/**
 * The button to cancel what remains stands beside the status while files are being changed, and
 * does not replace it.
 */
function StatusLine() {
  const { t } = useTranslator()
  const status = explorer.use(statusText)
  const isBusy = explorer.use(isChangingFiles)

  return (
    <div className="explorer-line explorer-status">
      <span role="status">{status}</span>
      {isBusy && (
        <button type="button" className="appears-late" onClick={cancelRemainingOperations}>
          {t('files.explorer.cancelRemaining')}
        </button>
      )}
    </div>
  )
}

/**
 * The first case that applies wins: with 3 paths selected while a folder loads, the line tells of
 * the 3 selected. This runs as a store selector, so it uses the imported `t` and not the hook. The
 * final count is that of the rows, worded as results during a search and as items otherwise.
 */
function statusText(state: ExplorerState): string {
  const selected = state.location.selection.paths.length
  if (selected > 0) return t('files.explorer.status.selected', { count: selected })
  if (state.searching) return t('files.explorer.searching')
  if (state.loading) return t('common.states.loading')
  return t(`files.explorer.status.${isSearch(state) ? 'results' : 'items'}`, {
    count: explorerRows(state).length,
  })
}
