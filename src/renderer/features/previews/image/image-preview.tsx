/*
 * Draws one picture in a scrolling container and lets it be zoomed by wheel or buttons and moved
 * by dragging. Scale, layout and the ability to pan are derived at each render from the measured
 * viewport, the loaded size and the chosen scale, so they cannot drift apart. A zoom stores the
 * scroll position it needs, sets the scale, and a layout effect applies that position once the new
 * size stands in the page. The size of a picture is accepted only after its memory cost has been
 * checked.
 */
import { Minus, Plus } from 'lucide-react'
import {
  type MouseEvent,
  type PointerEvent,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
} from 'react'
import { DEFAULT_VECTOR_EDGE, unpacksTooLarge } from '../../../../domain/previews/image-export'
import {
  clampImageScale,
  exceedsViewport,
  fitImageScale,
  type ImageSize,
  imagePreviewLayout,
  imageZoomScroll,
  nextImageScale,
} from '../../../../domain/previews/image-preview-geometry'
import { percentText } from '../../../kit/localization/percent-text'
import { useTranslator } from '../../../kit/localization/use-translator'
import { classNames } from '../../../kit/look/class-names'
import { IconButton } from '../../../kit/look/icon-button'
import { toStylePixels } from '../../../kit/look/style-pixels'
import { pressImage, startImageDrag } from './image-actions'
import { ImageContextMenu } from './image-context-menu'
import type { ImageSource } from './image-source'
import { Picture } from './picture'
import { unpackedPixels } from './unpacked-pixels'
import './image-preview.css'

/**
 * The fit, the layout and the scroll position after a zoom all take this same value; if they
 * differed, the point under the pointer would shift.
 */
const IMAGE_PREVIEW_PADDING = 20
/**
 * From scale 1 the plus button asks for 1.25, and minus then asks for 1.25 × 0.8 = 1, so the two
 * undo each other within the limits of clampImageScale.
 */
const IMAGE_ZOOM_STEP = 1.25

interface ImagePreviewProps {
  src: string
  alt: string
  source: ImageSource
  /** The image cannot be decoded, or is too large for it. */
  onFailure: () => void
}

/**
 * Where the pointer went down and how far the container was scrolled at that moment. Both stay
 * fixed during the drag, so each move is reckoned from the start and rounding does not add up.
 */
interface Pan {
  x: number
  y: number
  left: number
  top: number
}

/** An image that can be zoomed and moved. It begins fitted, and so does each new version of it. */
export function ImagePreview({ src, alt, source, onFailure }: ImagePreviewProps) {
  const { t } = useTranslator()
  const container = useRef<HTMLDivElement>(null)
  const [loaded, setLoaded] = useState<{ src: string; size: ImageSize }>()
  // Zero until the first measurement. The picture keeps a width of 0 while this width is 0, so it
  // does not flash at a wrong scale.
  const [viewport, setViewport] = useState<ImageSize>({ width: 0, height: 0 })
  /** Null while the image is fitted. */
  const [chosenScale, setChosenScale] = useState<number | null>(null)
  const [menu, setMenu] = useState<{ x: number; y: number } | null>(null)
  // Refs and not state: a move of the pointer scrolls the element directly and needs no render.
  const pan = useRef<Pan>(null)
  const pendingScroll = useRef<{ left: number; top: number }>(null)

  // A size counts only for the URL it was measured from. While a new src loads this is undefined,
  // so there is no layout, zooming does nothing and the picture has no width.
  const image = loaded?.src === src ? loaded.size : undefined
  const fitScale = image ? fitImageScale(image, viewport, IMAGE_PREVIEW_PADDING) : 1
  // A chosen scale counts only once the image is known; otherwise, or when it is null, the fitted
  // scale applies and follows each change of the viewport.
  const scale = (image && chosenScale) ?? fitScale
  const layout = image && imagePreviewLayout(image, viewport, scale, IMAGE_PREVIEW_PADDING)
  // Decides what dragging means: a picture that overflows is panned, one that fits can be dragged
  // out as a file.
  const canPan = layout !== undefined && exceedsViewport(layout, viewport)

  // Measures at once as well as through the observer, so that the viewport is known before the
  // first paint.
  useLayoutEffect(() => {
    const element = container.current!
    const measure = () => setViewport({ width: element.clientWidth, height: element.clientHeight })
    const sizes = new ResizeObserver(measure)
    sizes.observe(element)
    measure()
    return () => sizes.disconnect()
  }, [])

  // biome-ignore lint/correctness/useExhaustiveDependencies: the scroll follows once the new size has been laid out
  useLayoutEffect(() => {
    // Scrolling earlier, in zoomTo, would be cut off at the extent of the old layout.
    if (pendingScroll.current) container.current!.scrollTo(pendingScroll.current)
    // Used once, so that a later change of scale, such as a return to the fit, does not jump to an
    // old position.
    pendingScroll.current = null
  }, [scale])

  // The focal point is measured in style pixels from the container's top left corner, and is the
  // point the zoom is centred on.
  const zoomTo = (wanted: number, focalX: number, focalY: number) => {
    const nextScale = clampImageScale(wanted)
    // At a limit the clamped scale equals the present one. Going on would leave a pending scroll
    // that no change of scale takes up.
    if (!image || nextScale === scale) return
    const { scrollLeft, scrollTop } = container.current!
    pendingScroll.current = imageZoomScroll({
      image,
      viewport,
      padding: IMAGE_PREVIEW_PADDING,
      previousScale: scale,
      nextScale,
      previousScrollLeft: scrollLeft,
      previousScrollTop: scrollTop,
      focalX,
      focalY,
    })
    setChosenScale(nextScale)
  }
  const zoomAtCentre = (factor: number) => zoomTo(scale * factor, viewport.width / 2, viewport.height / 2)
  // The listener is added only once, yet through the effect event it reads the scale and image of
  // the latest render.
  const turnWheel = useEffectEvent((turn: WheelEvent) => {
    // A plain turn is left to scroll the container. Chromium also reports a pinch on a touchpad as
    // a wheel event with ctrlKey set.
    if (!turn.metaKey && !turn.ctrlKey) return
    turn.preventDefault()
    const { left, top } = container.current!.getBoundingClientRect()
    zoomTo(
      nextImageScale(scale, turn.deltaY),
      toStylePixels(turn.clientX - left),
      toStylePixels(turn.clientY - top),
    )
  })

  useEffect(() => {
    const element = container.current!
    const listen = (turn: WheelEvent) => turnWheel(turn)
    // React's own listeners cannot keep the window from zooming.
    element.addEventListener('wheel', listen, { passive: false })
    return () => element.removeEventListener('wheel', listen)
  }, [])

  const startPan = (press: PointerEvent<HTMLDivElement>) => {
    const isOnScrollBar = press.target === press.currentTarget
    // Without the check for the scroll bar, dragging its thumb would also pan the picture, in the
    // opposite direction.
    if (!canPan || press.button !== 0 || isOnScrollBar) return
    const { scrollLeft: left, scrollTop: top } = press.currentTarget
    pan.current = { x: press.clientX, y: press.clientY, left, top }
    // Moves and the release still arrive here when the pointer leaves the container, so the pan
    // does not stay stuck.
    press.currentTarget.setPointerCapture(press.pointerId)
  }
  const followPan = ({ currentTarget, clientX, clientY }: PointerEvent<HTMLDivElement>) => {
    if (!pan.current) return
    const { x, y, left, top } = pan.current
    // The content follows the pointer, so the scroll goes the other way: from left 40, a move of
    // 30 style pixels to the right scrolls to 10.
    currentTarget.scrollTo(left - toStylePixels(clientX - x), top - toStylePixels(clientY - y))
  }
  const endPan = () => {
    pan.current = null
  }
  const openMenu = (event: MouseEvent) => {
    event.preventDefault()
    event.stopPropagation()
    setMenu({ x: event.clientX, y: event.clientY })
  }

  return (
    <div className="image-preview">
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the buttons and keys do the same */}
      <div
        ref={container}
        className={classNames('image-preview-scroll', { 'can-pan': canPan })}
        // biome-ignore lint/a11y/noNoninteractiveTabindex: the keys scroll it
        tabIndex={0}
        onPointerDown={startPan}
        onPointerMove={followPan}
        onPointerUp={endPan}
        onPointerCancel={endPan}
        onContextMenu={openMenu}
      >
        <div style={{ width: layout?.width, height: layout?.height }}>
          <Picture
            src={src}
            alt={alt}
            source={source}
            draggable={!canPan}
            style={
              layout && image && viewport.width > 0
                ? {
                    left: layout.imageOffsetX,
                    top: layout.imageOffsetY,
                    width: image.width * scale,
                    height: image.height * scale,
                  }
                : { width: 0 }
            }
            onSize={async natural => {
              const pixels = await unpackedPixels(natural, source.content, source.contentType)
              // Checked before the size is stored, so a picture that costs too much is never given
              // a width.
              if (unpacksTooLarge(pixels)) return onFailure()
              // A picture may report 0 for a side, as a drawing without a size of its own can.
              // Such a side gets the default edge, so that there is an area to fit.
              const size = {
                width: natural.width || DEFAULT_VECTOR_EDGE,
                height: natural.height || DEFAULT_VECTOR_EDGE,
              }
              setLoaded({ src, size })
              setChosenScale(null)
            }}
            onFailure={onFailure}
            onPointerDown={() => pressImage(source)}
            onDragStart={drag => startImageDrag(source, drag)}
          />
        </div>
      </div>
      <fieldset className="floating image-zoom-controls" aria-label={t('files.image.zoomControls')}>
        <IconButton label={t('files.image.zoomOut')} onClick={() => zoomAtCentre(1 / IMAGE_ZOOM_STEP)}>
          <Minus />
        </IconButton>
        <button type="button" title={t('files.image.fit')} onClick={() => setChosenScale(null)}>
          {percentText(scale)}
        </button>
        <IconButton label={t('files.image.zoomIn')} onClick={() => zoomAtCentre(IMAGE_ZOOM_STEP)}>
          <Plus />
        </IconButton>
      </fieldset>
      {menu && <ImageContextMenu position={menu} source={source} onClose={() => setMenu(null)} />}
    </div>
  )
}
