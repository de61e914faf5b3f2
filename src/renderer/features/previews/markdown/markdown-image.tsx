import { type MouseEvent, useContext, useEffect, useState } from 'react'
import { shownErrorMessage } from '../../../../domain/error-message'
import type { FileContent } from '../../../../domain/files/file-records'
import { largePixels, unpacksTooLarge } from '../../../../domain/previews/image-export'
import { markdownLinkTarget } from '../../../../domain/previews/markdown-links'
import { t as translate } from '../../../../locales/i18n'
import { whyNotEditable } from '../../../kit/files/why-not-editable'
import { useTranslator } from '../../../kit/localization/use-translator'
import { handleImageCopyShortcut, pressImage, startImageDrag } from '../image/image-actions'
import { ImageContextMenu } from '../image/image-context-menu'
import { useImageObjectUrl } from '../image/use-image-object-url'
import { MarkdownDocument } from './markdown-document'

interface MarkdownImageProps {
  address: string
  description: string | undefined
}

/** Only an image of the same machine is shown. One from the web would tell its site who reads the document. */
export function MarkdownImage({ address, description }: MarkdownImageProps) {
  const { t } = useTranslator()
  const { documentPath } = useContext(MarkdownDocument)
  const target = markdownLinkTarget(address, documentPath)
  if (target.kind === 'file') return <LocalImage path={target.path} description={description} />
  const shown = description || address || t('files.markdown.noDescription')
  return t('files.markdown.unsupportedImage', { description: shown })
}

type Reading = { path: string; file: FileContent } | { path: string; error: string }

function LocalImage({ path, description }: { path: string; description: string | undefined }) {
  const { t } = useTranslator()
  const [reading, setReading] = useState<Reading>()
  const read = reading?.path === path ? reading : undefined

  useEffect(() => {
    let isWanted = true
    readImage(path).then(
      file => isWanted && setReading({ path, file }),
      failure => isWanted && setReading({ path, error: shownErrorMessage(failure) }),
    )
    return () => {
      isWanted = false
    }
  }, [path])

  if (!read) return <span className="appears-late">{t('files.markdown.loadingImage')}</span>
  if ('file' in read) {
    const fail = () => setReading({ path, error: t('files.markdown.notImage') })
    return <ImageButton path={path} file={read.file} description={description} onFailure={fail} />
  }
  return (
    <span title={read.error}>
      {t('files.markdown.imageFailed', { description: description || t('files.markdown.noDescription') })}
    </span>
  )
}

async function readImage(path: string): Promise<FileContent> {
  const file = await quilfen.openFile(path)
  if (!file.contentType.startsWith('image/')) throw new Error(translate('files.markdown.notImage'))
  // The service sends no content of a file that is too large.
  if (file.content.length === 0) throw new Error(whyNotEditable(file))
  return file
}

interface ImageButtonProps {
  path: string
  file: FileContent
  description: string | undefined
  onFailure: () => void
}

function ImageButton({ path, file: { content, contentType }, description, onFailure }: ImageButtonProps) {
  const { t } = useTranslator()
  const { onOpenPath, largePictures } = useContext(MarkdownDocument)
  const [menu, setMenu] = useState<{ x: number; y: number } | null>(null)
  const src = useImageObjectUrl(content, contentType)
  const source = { path, content, contentType }
  if (!src) return null

  const openMenu = (event: MouseEvent<HTMLElement>) => {
    event.preventDefault()
    event.stopPropagation()
    event.currentTarget.focus({ preventScroll: true })
    setMenu({ x: event.clientX, y: event.clientY })
  }
  return (
    <>
      <button
        type="button"
        className="markdown-image"
        title={t('files.markdown.openImage')}
        draggable
        onClick={() => onOpenPath(path)}
        onPointerDown={() => pressImage(source)}
        onDragStart={drag => startImageDrag(source, drag)}
        onKeyDown={press => handleImageCopyShortcut(press.nativeEvent, source)}
        onContextMenu={openMenu}
      >
        <img
          src={src}
          alt={description ?? ''}
          draggable={false}
          // Until its size is known it is not drawn.
          width={0}
          // A drawing may have a shape and no size, and would vanish in a button.
          onLoad={({ currentTarget: image }) => {
            const size = { width: image.naturalWidth, height: image.naturalHeight }
            const pixels = largePixels(size, contentType)
            if (unpacksTooLarge(pixels, largePictures.values())) return onFailure()
            largePictures.set(src, pixels)
            image.width = size.width
          }}
          onError={onFailure}
        />
      </button>
      {menu && <ImageContextMenu position={menu} source={source} onClose={() => setMenu(null)} />}
    </>
  )
}
