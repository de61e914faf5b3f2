/*
 * Draws a document through the preview that its surface calls for. The previews are lazy imports,
 * so a waiting text stands in while one loads, and an error boundary catches failed loads as well
 * as errors in drawing. Failures that a preview reports through a callback go into the document's
 * error in the store instead. Markdown and structured data are drawn from the current text, the
 * other kinds from the file record.
 */
import { lazy, type ReactNode, Suspense, useMemo } from 'react'
import { ErrorBoundary } from 'react-error-boundary'
import type { DocumentSurface } from '../../../domain/documents/document-surface'
import { shownErrorMessage } from '../../../domain/error-message'
import type { OpenDocument } from '../../../domain/files/open-documents'
import { useTranslator } from '../../kit/localization/use-translator'
import { LargeCopy } from '../previews/large-copy'
import { loadPdfPreview } from '../previews/pdf/load-pdf-preview'
import { PreviewFailure } from '../previews/preview-failure'
import { useLocationRequest } from './document-location'
import { changeDocument, type DocumentAddress } from './documents-store'
import { openInDefaultApp } from './open-in-default-app'
import { openTerminalPath } from './open-terminal-path'

/**
 * React's lazy expects a default export, so the named component is wrapped as one. These constants
 * must stay outside the components: made anew in a render, each would be a new type and its
 * preview would lose its state.
 */
const ImageDocument = lazy(async () => ({
  default: (await import('../previews/image/image-document')).ImageDocument,
}))
const MediaPreview = lazy(async () => ({
  default: (await import('../previews/media/media-preview')).MediaPreview,
}))
const MarkdownPreview = lazy(async () => ({
  default: (await import('../previews/markdown/markdown-preview')).MarkdownPreview,
}))
const StructuredDataPreview = lazy(async () => ({
  default: (await import('../previews/data/structured-data-preview')).StructuredDataPreview,
}))
const ParquetPreview = lazy(async () => ({
  default: (await import('../previews/parquet/parquet-preview')).ParquetPreview,
}))
const PdfPreview = lazy(async () => ({ default: (await loadPdfPreview()).PdfPreview }))

interface DocumentPreviewProps {
  address: DocumentAddress
  document: OpenDocument
  /**
   * The switch in DocumentPreview has no case for the two surfaces left out, so the caller has to
   * deal with them.
   */
  surface: Exclude<DocumentSurface, 'editor' | 'nothing'>
  isVisible: boolean
}

/** The document as something else than its text. Each kind of preview is loaded when it is first needed. */
export function DocumentPreview({ address, document, surface, isVisible }: DocumentPreviewProps) {
  const { t } = useTranslator()
  const { file } = document
  const showError = (failure: unknown) => changeDocument(address, { error: shownErrorMessage(failure) })
  // Shared by the previews and the failure notice, so a file that cannot be drawn can still be
  // opened in another app.
  const opener = {
    onOpenDefaultApp: () => openInDefaultApp(address),
    openingDefaultApp: document.isOpeningDefaultApp === true,
  }

  const loading = { pdf: t('files.document.loadingPdf'), parquet: t('files.document.loadingParquet') }
  // Only these two have a waiting text of their own.
  const waiting = surface === 'pdf' || surface === 'parquet' ? loading[surface] : t('common.states.loading')
  const draw = (): ReactNode => {
    switch (surface) {
      case 'image':
        return <ImageDocument file={file} {...opener} />
      case 'pdf':
        return <PdfPreview file={file} {...opener} />
      case 'media':
        // The child is a function because LargeCopy supplies isAskedFor, which the preview needs.
        return (
          <LargeCopy file={file}>
            {isAskedFor => (
              <MediaPreview
                file={file}
                visible={isVisible}
                isAskedFor={isAskedFor}
                onPlaybackError={showError}
                {...opener}
              />
            )}
          </LargeCopy>
        )
      case 'parquet':
        return (
          <LargeCopy file={file}>
            {isAskedFor => <ParquetPreview file={file} isAskedFor={isAskedFor} {...opener} />}
          </LargeCopy>
        )
      // Both are drawn from text; DocumentTextPreview tells them apart by content type.
      case 'data':
      case 'markdown':
        return (
          <DocumentTextPreview
            address={address}
            document={document}
            isVisible={isVisible}
            onError={showError}
          />
        )
    }
  }
  // A new file or text resets the boundary: a preview that failed on half-typed text is tried
  // again after the next edit.
  return (
    // The toolbar stays, with the way back to the text.
    <ErrorBoundary
      resetKeys={[file, document.text]}
      fallbackRender={({ error }) => <PreviewFailure {...opener}>{shownErrorMessage(error)}</PreviewFailure>}
    >
      <Suspense fallback={<p className="document-loading appears-late">{waiting}</p>}>{draw()}</Suspense>
    </ErrorBoundary>
  )
}

interface DocumentTextPreviewProps {
  address: DocumentAddress
  document: OpenDocument
  isVisible: boolean
  onError: (failure: unknown) => void
}

function DocumentTextPreview({ address, document, isVisible, onError }: DocumentTextPreviewProps) {
  const { contentType } = document.file
  // Turning a large text into a string is costly, so it is done again only when the text changes.
  const text = useMemo(() => document.text.toString(), [document.text])
  // Stands above the early return, since hooks must run in the same order on each render.
  const location = useLocationRequest(address)
  // Structured data gets no location; whatever is neither JSON nor CSV is drawn as Markdown.
  if (contentType === 'json' || contentType === 'csv')
    return <StructuredDataPreview type={contentType} text={text} />
  return (
    <MarkdownPreview
      text={text}
      documentPath={address.path}
      isVisible={isVisible}
      location={location}
      onOpenPath={openTerminalPath}
      onError={onError}
    />
  )
}
