/*
 * Puts together the toolbar, the notices and either the editor or a preview for one document. The
 * surface, worked out from the document and its mode, decides which of them is drawn and which
 * keys are taken. While there is a connection the view follows its file, and while it is also
 * visible it catches up whenever it is told that it may be outdated.
 */
import { CircleAlert, Lock, TriangleAlert } from 'lucide-react'
import { type KeyboardEvent, useEffect, useMemo } from 'react'
import { documentSurface } from '../../../domain/documents/document-surface'
import { documentPathFromLeafId } from '../../../domain/workbench/layout'
import { whyNotEditable } from '../../kit/files/why-not-editable'
import { useTranslator } from '../../kit/localization/use-translator'
import { whenOutdated } from '../../model/events/when-outdated'
import { useShell } from '../../model/state/shell-store'
import type { SurfaceProps } from '../../model/views/view-kinds'
import { DocumentEditor } from './document-editor'
import { useDocumentMode } from './document-mode'
import { DocumentPreview } from './document-preview'
import { DocumentToolbar } from './document-toolbar'
import { addressOf, changeDocument, useDocument } from './documents-store'
import { catchUpWithFile, followFile } from './follow-file'
import { isPlayerKey, takePreviewKey } from './preview-keys'
import { refreshDocument } from './reload-document'
import { saveDocument } from './save-document'
import { isDocumentSaveShortcut } from './save-key'
import './document-view.css'

/** One open file. It stays mounted while it is not visible, with its history and its scroll position. */
export function DocumentView({ leafId, isVisible }: SurfaceProps) {
  const { t } = useTranslator()
  // The effects below depend on this object. Made anew on each render, it would stop and restart
  // the following of the file every time.
  const address = useMemo(() => addressOf(documentPathFromLeafId(leafId)), [leafId])
  const document = useDocument(address)
  const isConnected = useShell(({ connectionState }) => connectionState === 'connected')
  const mode = useDocumentMode(document)
  const surface = document ? documentSurface(document, mode) : 'nothing'
  const hasEditor = surface === 'editor'

  // Goes on while the view is hidden. What followFile returns is the cleanup, so losing the
  // connection ends it and a new connection starts it afresh.
  useEffect(() => (isConnected ? followFile(address) : undefined), [address, isConnected])

  useEffect(() => {
    // A hidden view is not registered; it registers again when it is shown.
    if (!isVisible || !isConnected) return
    return whenOutdated(() => catchUpWithFile(address))
  }, [address, isVisible, isConnected])

  // Must come after the hooks, which React needs in the same order on each render.
  if (!document) return null
  const { file, error, outsideVersion } = document
  // Runs in the capture phase, before the editor or a button gets the key. Saving is tried first,
  // on any surface, then the keys of the preview. A key that neither takes returns early and goes
  // on to its target untouched.
  const followKey = (press: KeyboardEvent) => {
    if (isDocumentSaveShortcut(press.nativeEvent)) void saveDocument(address)
    else if (!takePreviewKey(press.nativeEvent, surface, file, error => changeDocument(address, { error })))
      return
    // Reached only for a key that was used: the browser must not act on it too, nor the elements
    // inside.
    press.preventDefault()
    press.stopPropagation()
  }

  // The reason for being read-only appears beside the editor or where nothing can be drawn, but
  // not over a preview, which could not be edited anyway.
  return (
    <section
      className="document-surface"
      aria-label={address.path}
      data-document-path={address.path}
      data-document-save-shortcut={file.editable ? '' : undefined}
      // Nobody would hear keys while the editor is still loading.
      tabIndex={hasEditor ? undefined : -1}
      onKeyDownCapture={followKey}
      // Space presses a button when it is released.
      onKeyUpCapture={press =>
        surface === 'media' && isPlayerKey(press.nativeEvent) && press.preventDefault()
      }
    >
      <DocumentToolbar address={address} document={document} />
      {error && (
        <p className="document-bar is-error" role="alert">
          <CircleAlert />
          <span>{error}</span>
        </p>
      )}
      {outsideVersion && (
        <p className="document-bar is-warning" role="status">
          <TriangleAlert />
          <span>{t('files.document.changedOutside')}</span>
          <button type="button" className="button" onClick={() => refreshDocument(address)}>
            {t('files.document.reloadRemote')}
          </button>
        </p>
      )}
      {file.editableReason && (hasEditor || surface === 'nothing') && (
        <p className="document-bar is-reason">
          {hasEditor && <Lock />}
          <span>{whyNotEditable(file)}</span>
        </p>
      )}
      {hasEditor && <DocumentEditor address={address} document={document} isVisible={isVisible} />}
      {!hasEditor && surface !== 'nothing' && (
        <DocumentPreview address={address} document={document} surface={surface} isVisible={isVisible} />
      )}
    </section>
  )
}
