/*
 * Makes an object URL from the bytes of a file and hands it to the zoomable preview. Withheld
 * content is caught first and gets its own reason; then a missing URL draws nothing; then a URL
 * that has already failed draws the failure message.
 */
import { useState } from 'react'
import type { FileContent } from '../../../../domain/files/file-records'
import { shownName } from '../../../../domain/files/shown-name'
import { whyNotEditable } from '../../../kit/files/why-not-editable'
import { useTranslator } from '../../../kit/localization/use-translator'
import { type DefaultAppOpener, PreviewFailure } from '../preview-failure'
import { ImagePreview } from './image-preview'
import { useImageObjectUrl } from './use-image-object-url'

/** An image file, or why it cannot be shown. */
export function ImageDocument({ file, ...opener }: { file: FileContent } & DefaultAppOpener) {
  const { t } = useTranslator()
  const { logicalPath: path, content, contentType, size } = file
  const src = useImageObjectUrl(content, contentType)
  // Holds the URL that failed instead of a flag, so that a new URL, made when content or type
  // changes, is tried afresh without any reset.
  const [failedSrc, setFailedSrc] = useState<string>()

  // The service sends no content of a file that is too large.
  if (content.length === 0 && size !== '0')
    return <PreviewFailure {...opener}>{whyNotEditable(file)}</PreviewFailure>
  if (!src) return null
  if (src === failedSrc) {
    const description = shownName(path)
    return <PreviewFailure {...opener}>{t('files.markdown.imageFailed', { description })}</PreviewFailure>
  }
  return (
    <ImagePreview
      src={src}
      alt={path}
      source={{ path, content, contentType }}
      onFailure={() => setFailedSrc(src)}
    />
  )
}
