/*
 * Draws a document's icon and follows the dirty flag in the documents store, so the dot comes and
 * goes with it.
 */
import { baseName } from '../../../domain/files/paths'
import { FileIcon } from '../../kit/files/file-icon'
import { useTranslator } from '../../kit/localization/use-translator'
import { type DocumentAddress, documentAt, documents } from './documents-store'
import './document-icon.css'

/** The file's icon, with a dot while the text is unsaved. */
export function DocumentIcon(address: DocumentAddress) {
  const { t } = useTranslator()
  // An address without a document gives undefined, and so no dot.
  const isUnsaved = documents.use(() => documentAt(address)?.dirty)

  return (
    <i className="document-icon">
      <FileIcon name={baseName(address.path)} />
      {isUnsaved && <i className="unsaved-mark" role="img" aria-label={t('workflows.pane.unsaved')} />}
    </i>
  )
}
