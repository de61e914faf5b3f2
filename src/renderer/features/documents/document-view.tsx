import { CircleAlert, Lock, TriangleAlert } from 'lucide-react'
import { type KeyboardEvent, useEffect, useMemo, useRef } from 'react'
import { documentPathFromLeafId } from '../../../domain/workbench/layout'
import { useTranslator } from '../../kit/localization/use-translator'
import { useShell } from '../../model/state/shell-store'
import type { SurfaceProps } from '../../model/views/view-kinds'
import { DocumentEditor } from './document-editor'
import { requestFocus, settleFocusRequest, takeFreeFocus, useFocusRequest } from './document-focus'
import { DocumentToolbar } from './document-toolbar'
import { addressOf, useDocument } from './documents-store'
import { catchUpWithFile, followFile } from './follow-file'
import { takeOutsideVersion } from './reload-document'
import { saveDocument } from './save-document'
import { isDocumentSaveShortcut } from './save-key'
import './document-view.css'

/** One open file. It stays mounted while it is not visible, with its history and its scroll position. */
export function DocumentView({ leafId, isVisible }: SurfaceProps) {
  const { t } = useTranslator()
  const address = useMemo(() => addressOf(documentPathFromLeafId(leafId)), [leafId])
  const document = useDocument(address)
  const isConnected = useShell(({ connectionState }) => connectionState === 'connected')
  const request = useFocusRequest(address)
  const focusRequest = isVisible ? request : null
  const hasText = document !== undefined && (document.file.editable || document.text !== '')
  const surface = useRef<HTMLDivElement>(null)

  useEffect(() => (isConnected ? followFile(address) : undefined), [address, isConnected])

  useEffect(() => {
    if (!isVisible || !isConnected) return
    const catchUp = () => catchUpWithFile(address)
    addEventListener('focus', catchUp)
    return () => removeEventListener('focus', catchUp)
  }, [address, isVisible, isConnected])

  useEffect(() => {
    if (isVisible) takeFreeFocus(address)
  }, [address, isVisible])

  useEffect(() => {
    if (!focusRequest || hasText) return
    surface.current?.focus({ preventScroll: true })
    settleFocusRequest()
  }, [focusRequest, hasText])

  if (!document) return null
  const { file, error, outsideVersion } = document
  const followKey = (press: KeyboardEvent) => {
    if (!isDocumentSaveShortcut(press.nativeEvent)) return
    press.preventDefault()
    press.stopPropagation()
    void saveDocument(address)
  }

  const reloadRemote = () => {
    takeOutsideVersion(address)
    requestFocus(address)
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: what can be used stands in it
    <div
      ref={surface}
      className="document-surface"
      data-document-path={address.path}
      data-document-save-shortcut={file.editable ? '' : undefined}
      tabIndex={-1}
      onKeyDownCapture={followKey}
      // A press on the toolbar or a bar puts the keyboard into the text.
      onFocus={({ target }) => hasText && target === surface.current && requestFocus(address)}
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
          <button type="button" className="button" onClick={reloadRemote}>
            {t('files.document.reloadRemote')}
          </button>
        </p>
      )}
      {file.editableReason && (
        <p className="document-bar is-reason">
          {hasText && <Lock />}
          <span>{file.editableReason}</span>
        </p>
      )}
      {hasText && <DocumentEditor address={address} document={document} focusRequest={focusRequest} />}
    </div>
  )
}
