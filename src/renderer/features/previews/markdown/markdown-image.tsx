/*
 * Shows the pictures of a document, each read only when it comes near the visible part of the
 * page. An address that leads to a file gets a placeholder, which an observer watches; the
 * sighting starts a read that waits its turn, and the result, a picture or an error, replaces the
 * placeholder. Drawings are turned into a still PNG on the way. Once loaded, a picture is weighed
 * together with the others of its document before it gets a width.
 */
import { type MouseEvent, useContext, useEffect, useRef, useState } from 'react'
import { shownErrorMessage } from '../../../../domain/error-message'
import type { FileContent } from '../../../../domain/files/file-records'
import { InTurnByKey } from '../../../../domain/in-turn'
import { isDrawing, unpacksTooLarge } from '../../../../domain/previews/image-export'
import { markdownLinkTarget } from '../../../../domain/previews/markdown-links'
import { t as translate } from '../../../../locales/i18n'
import { whyNotEditable } from '../../../kit/files/why-not-editable'
import { useTranslator } from '../../../kit/localization/use-translator'
import { inPieces } from '../../../kit/look/in-pieces'
import { machineId } from '../../../model/state/selectors'
import { shell } from '../../../model/state/shell-store'
import { handleImageCopyShortcut, pngOf, pressImage, startImageDrag } from '../image/image-actions'
import { ImageContextMenu } from '../image/image-context-menu'
import { unpackedPixels } from '../image/unpacked-pixels'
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
  return inPieces(t('files.markdown.unsupportedImage', { description: shown }))
}

/** For the sharpest usual screens. */
const DRAWING_DENSITY = 2
/**
 * Turns the bytes of a file into pixels, so that both can be added up: 400,000 bytes count as
 * 100,000 pixels.
 */
const BYTES_PER_PIXEL = 4

interface ShownImage {
  file: FileContent
  /** Of a drawing, what it looks like at first: the window could not bear what it may cost. */
  still?: Uint8Array
}

/**
 * The path tells which file the outcome belongs to.
 */
type Reading = { path: string; image: ShownImage } | { path: string; error: string }

function LocalImage({ path, description }: { path: string; description: string | undefined }) {
  const { t } = useTranslator()
  const place = useRef<HTMLSpanElement>(null)
  const [reading, setReading] = useState<Reading>()
  // An outcome for an earlier path is ignored, so a changed address goes back to the placeholder
  // and is read anew.
  const read = reading?.path === path ? reading : undefined
  const isWaiting = read === undefined

  useEffect(() => {
    if (!isWaiting) return
    // Nothing is being read yet; this one only gives the first sighting and the cleanup something
    // to abort.
    let sighting = new AbortController()
    const sight = new IntersectionObserver(
      sightings => {
        // Each report ends the read before it, so scrolling away gives up a read that is still
        // waiting, and coming back starts another.
        sighting.abort()
        // Several changes can arrive in one report, and only the last tells how things stand now.
        if (!sightings.at(-1)!.isIntersecting) return
        sighting = new AbortController()
        const { signal } = sighting
        readImage(path, signal).then(
          image => signal.aborted || setReading({ path, image }),
          failure => signal.aborted || setReading({ path, error: shownErrorMessage(failure) }),
        )
      },
      { root: place.current!.closest('.markdown-page'), rootMargin: '100%' },
    )
    // The placeholder is drawn whenever the outcome is awaited, so the ref is set here. The margin
    // of 100% starts reading about one page height ahead.
    sight.observe(place.current!)
    // Runs too when the outcome arrives, since isWaiting then turns false; the observer is no
    // longer needed.
    return () => {
      sight.disconnect()
      sighting.abort()
    }
  }, [path, isWaiting])

  if (!read) {
    return (
      <span ref={place} className="appears-late">
        {t('files.markdown.loadingImage')}
      </span>
    )
  }
  if ('image' in read) {
    // Replaces the picture by an error for the same path. The outcome still counts as read, so the
    // file is not requested again in a loop.
    const fail = () => setReading({ path, error: t('files.markdown.notImage') })
    return <ImageButton path={path} image={read.image} description={description} onFailure={fail} />
  }
  return (
    <span title={read.error}>
      {t('files.markdown.imageFailed', { description: description || t('files.markdown.noDescription') })}
    </span>
  )
}

/** All other files, and the terminals, share the machine's disk and line with the images of a document. */
const READS_AT_ONCE = 2
/**
 * Shared by all documents in the window, so the limit holds for them together.
 */
const reads = new InTurnByKey()
let readCount = 0

/** Begins nothing that is no longer in sight when its turn comes. */
async function readImage(path: string, signal: AbortSignal): Promise<ShownImage> {
  readCount++
  // The count picks one of two queues for each machine: reads 1 and 3 share queue 1, read 2 takes
  // queue 0, so read 3 waits for read 1 even if read 2 ends sooner.
  const file = await reads.run(`${machineId(shell.getState())} ${readCount % READS_AT_ONCE}`, async () => {
    // Checked inside the turn, because the picture may have gone out of sight during the wait. The
    // caller drops this failure, as its signal is aborted.
    signal.throwIfAborted()
    return quilfen.openFile(path)
  })
  if (!file.contentType.startsWith('image/')) throw new Error(translate('files.markdown.notImage'))
  // The service sends no content of a file that is too large.
  if (file.content.length === 0) throw new Error(whyNotEditable(file))
  if (!isDrawing(file.contentType)) return { file }
  // The original file is kept beside the still, for copying and dragging.
  return { file, still: await pngOf({ ...file, path }, DRAWING_DENSITY, signal) }
}

interface ImageButtonProps {
  path: string
  image: ShownImage
  description: string | undefined
  onFailure: () => void
}

function ImageButton({
  path,
  image: {
    file: { content, contentType },
    still,
  },
  description,
  onFailure,
}: ImageButtonProps) {
  const { t } = useTranslator()
  const { onOpenPath, pictureSizes } = useContext(MarkdownDocument)
  const [menu, setMenu] = useState<{ x: number; y: number } | null>(null)
  // Must describe the bytes that are shown: a still is a PNG whatever the type of its file.
  const shownType = still ? 'image/png' : contentType
  const src = useImageObjectUrl(still ?? content, shownType)
  // Copying, dragging and the menu work with the original file and not with the still.
  const source = { path, content, contentType }
  if (!src) return null

  const openMenu = (event: MouseEvent<HTMLElement>) => {
    event.preventDefault()
    event.stopPropagation()
    // The shortcut for copying is heard by this button, so it needs the focus; without
    // preventScroll the page could jump under the menu.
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
          onLoad={async ({ currentTarget: image }) => {
            const size = { width: image.naturalWidth, height: image.naturalHeight }
            const unpacked = await unpackedPixels(size, content, shownType)
            // The bytes of the file stay in memory beside the unpacked picture, so they are
            // counted too.
            const pixels = unpacked + content.length / BYTES_PER_PIXEL
            if (unpacksTooLarge(pixels, pictureSizes.values())) return onFailure()
            // The map is changed in place and causes no render. Pictures that load later are
            // weighed against this entry.
            pictureSizes.set(src, pixels)
            // A still 600 pixels wide is shown at 300, as it was drawn at double density. The
            // width prop stays 0 between renders, so React leaves this value alone. The change of
            // the attribute also wakes the observer in showHeading, which brings its heading back
            // into place.
            image.width = size.width / (still ? DRAWING_DENSITY : 1)
          }}
          onError={onFailure}
        />
      </button>
      {menu && <ImageContextMenu position={menu} source={source} onClose={() => setMenu(null)} />}
    </>
  )
}
