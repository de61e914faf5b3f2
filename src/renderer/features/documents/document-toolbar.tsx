/*
 * Draws the bar above a document, with its path, its status and the buttons that act on it. The
 * buttons hand the document's address to shared actions, and flags such as isSaving come back
 * through the same document, so the bar keeps hardly any state itself. Calls that fail here leave
 * their message in the document's error. A press beside the buttons starts dragging the view.
 */
import { Download, ExternalLink, FolderOpen, Globe, LoaderCircle, PanelTop, RefreshCw, X } from 'lucide-react'
import { type PointerEvent, useEffect, useState } from 'react'
import { hasPreview } from '../../../domain/documents/document-surface'
import { shownErrorMessage } from '../../../domain/error-message'
import type { FileContent } from '../../../domain/files/file-records'
import type { OpenDocument } from '../../../domain/files/open-documents'
import { baseName } from '../../../domain/files/paths'
import { withTarget } from '../../../domain/files/shown-name'
import { isHtmlDocumentPath } from '../../../domain/previews/html-preview'
import { documentLeafId } from '../../../domain/workbench/layout'
import { FileIcon } from '../../kit/files/file-icon'
import { PathText } from '../../kit/files/path-text'
import { useTranslator } from '../../kit/localization/use-translator'
import { IconButton } from '../../kit/look/icon-button'
import { BarMenuButton } from '../../kit/popups/bar-menu-button'
import { placeOutside as findPlaceOutside } from '../../model/folders/real-place'
import { isRemoteMachine } from '../../model/state/selectors'
import { useShell } from '../../model/state/shell-store'
import { closeLeaf } from '../../model/views/close-views'
import { detachViewToGroup } from '../../model/workbench/group-moves'
import { dragView } from '../../model/workbench/view-drag'
import { viewInBrowser } from '../previews/html/view-in-browser'
import { setDocumentMode, useDocumentMode } from './document-mode'
import { changeDocument, type DocumentAddress } from './documents-store'
import { openInDefaultApp } from './open-in-default-app'
import { refreshDocument } from './reload-document'
import { saveDocument } from './save-document'

interface DocumentToolbarProps {
  address: DocumentAddress
  document: OpenDocument
}

/** Names the file, and is the handle that moves its view. */
export function DocumentToolbar({ address, document }: DocumentToolbarProps) {
  const { t } = useTranslator()
  const { path } = address
  const { file, dirty, status, isSaving, isRefreshing } = document
  const name = baseName(path)
  // Undefined until the lookup has answered, so the bar is first drawn with the plain path.
  const placeOutside = usePlaceOutside(file)
  const leafId = documentLeafId(path)
  // Decides between two buttons in the same spot: a download for a remote machine, the Finder for
  // a local one.
  const isRemote = useShell(isRemoteMachine)
  // True when this view is itself the root of a group. The buttons for opening it as a tab and for
  // closing it are then left out.
  const isAlone = useShell(({ workbenchLayout }) =>
    workbenchLayout.groups.some(({ root }) => root.paneId === leafId),
  )
  // The mode button names the mode it leads to, not the present one. Pressing it also changes the
  // preference, so documents without their own mode follow.
  const mode = useDocumentMode(document)
  const isOpening = document.isOpeningDefaultApp

  // Takes whatever was thrown and turns it into a text to show.
  const showFailure = (failure: unknown) => changeDocument(address, { error: shownErrorMessage(failure) })
  const showInBrowser = () => {
    // Cleared first, or the message of a failed attempt would still stand after one that works.
    changeDocument(address, { error: undefined })
    viewInBrowser(path).catch(showFailure)
  }
  const drag = (press: PointerEvent<HTMLElement>) => {
    // A press on an icon has the drawing inside the button as its target, so the search goes
    // upwards. Without this check, a click on a button would begin a drag.
    if (!(press.target as Element).closest('button')) dragView(press, leafId, name)
  }

  // The status key is put together from its value, so each possible status needs a translation
  // under files.document. Save can be pressed only while there are changes and no save is running;
  // a file that is not editable has no such button at all. Refreshing and opening in another app
  // likewise disable their own buttons until they are done.
  return (
    <header className="view-bar document-toolbar" onPointerDown={drag}>
      <FileIcon name={name} />
      <span className="document-path" title={withTarget(path, placeOutside)}>
        <PathText path={path} />
        {placeOutside && <i>→</i>}
        {placeOutside && <PathText path={placeOutside} />}
      </span>
      <output className="document-status">{status && t(`files.document.${status}`)}</output>
      <span className="document-actions">
        {!isAlone && (
          <>
            <IconButton
              className="is-foldable"
              label={t('files.document.openAsTab')}
              onClick={() => detachViewToGroup(leafId)}
            >
              <PanelTop />
            </IconButton>
            <IconButton label={t('files.document.close')} onClick={() => closeLeaf(leafId)}>
              <X />
            </IconButton>
          </>
        )}
        {isHtmlDocumentPath(path) && (
          <IconButton
            className="is-foldable"
            label={t('files.document.viewInBrowser')}
            title={t(dirty ? 'files.document.viewInBrowserSaved' : 'files.document.viewInBrowser')}
            onClick={showInBrowser}
          >
            <Globe />
          </IconButton>
        )}
        <IconButton
          className="is-foldable"
          label={t(isOpening ? 'files.document.opening' : 'files.document.openDefaultApp')}
          disabled={isOpening}
          onClick={() => openInDefaultApp(address)}
        >
          <ExternalLink />
        </IconButton>
        {isRemote ? (
          <IconButton
            className="is-foldable"
            label={t('common.actions.download')}
            onClick={() => quilfen.downloadFileToLocal(path).catch(showFailure)}
          >
            <Download />
          </IconButton>
        ) : (
          <IconButton
            className="is-foldable"
            label={t('files.document.openFinder')}
            onClick={() => quilfen.revealPathInFinder(path).catch(showFailure)}
          >
            <FolderOpen />
          </IconButton>
        )}
        <IconButton
          className="is-foldable"
          label={t(isRefreshing ? 'files.document.refreshing' : 'common.actions.refresh')}
          disabled={isRefreshing}
          onClick={() => refreshDocument(address)}
        >
          {isRefreshing ? <LoaderCircle className="spinner" /> : <RefreshCw />}
        </IconButton>
        {hasPreview(file.contentType) && (
          <button
            type="button"
            className="button document-mode is-foldable"
            onClick={() => setDocumentMode(address, mode === 'source' ? 'preview' : 'source')}
          >
            {t(mode === 'source' ? 'files.document.preview' : 'files.document.source')}
          </button>
        )}
        <BarMenuButton label={t('files.document.moreActions')} />
        {file.editable && (
          <button
            type="button"
            className={`document-save is-foldable is-last ${dirty ? 'primary-button' : 'button'}`}
            disabled={!dirty || isSaving}
            // The keyboard stays in the text, since this button is about to be disabled.
            onMouseDown={press => press.preventDefault()}
            onClick={() => saveDocument(address)}
          >
            {t(isSaving ? 'common.states.saving' : 'common.actions.save')}
          </button>
        )}
      </span>
    </header>
  )
}

/**
 * Finds out whether the file really lies somewhere other than its path says, as behind a link. An
 * empty resolved path is replaced by the logical one. The effect depends on the two strings and
 * not on the file object, so a reload that brings the same paths starts no second lookup.
 */
function usePlaceOutside({ logicalPath, resolvedPath }: FileContent): string | undefined {
  const [place, setPlace] = useState<string>()
  useEffect(() => {
    // Belongs to one run of the effect: an answer that arrives after the paths have changed or the
    // bar is gone is dropped, and cannot replace a newer one.
    let isWanted = true
    // A failed lookup is passed over in silence, as the bar can do without the second path. The
    // empty handler also keeps the rejection from being reported as unhandled.
    findPlaceOutside(logicalPath, resolvedPath || logicalPath).then(
      found => isWanted && setPlace(found),
      () => {},
    )
    return () => {
      isWanted = false
    }
  }, [logicalPath, resolvedPath])
  return place
}
