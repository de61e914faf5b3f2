import { type HTMLAttributes, useEffect, useEffectEvent, useRef, useState } from 'react'
import { isDrawing } from '../../../../domain/previews/image-export'
import type { ImageSize } from '../../../../domain/previews/image-preview-geometry'
import { DrawingFrame } from './drawing-frame'
import type { ImageSource } from './image-source'
import './picture.css'

interface PictureProps extends HTMLAttributes<HTMLElement> {
  src: string
  alt: string
  source: ImageSource
  onSize: (size: ImageSize) => void
  onFailure: () => void
}

/** An image of the window's machine. */
export function Picture({ source, onSize, onFailure, ...element }: PictureProps) {
  if (isDrawing(source.contentType)) {
    return <Drawing key={element.src} {...{ source, onSize, onFailure }} {...element} />
  }
  return (
    // biome-ignore lint/a11y/useAltText: it is among the rest
    <img
      {...element}
      onLoad={({ currentTarget: { naturalWidth: width, naturalHeight: height } }) =>
        onSize({ width, height })
      }
      onError={onFailure}
    />
  )
}

/**
 * A few lines of a drawing can keep a page busy for hours, at once or after a while. So it stands in a frame, in whose
 * process the window has no part.
 */
function Drawing({ src: _, alt, source, onSize, onFailure, ...element }: PictureProps) {
  const frame = useRef<HTMLIFrameElement>(null)
  const [url] = useState(quilfen.drawingURL)
  const follow = useEffectEvent(async (isWanted: () => boolean) => {
    const page = new DrawingFrame(frame.current!)
    const size = await page.show(
      new Blob([source.content as Uint8Array<ArrayBuffer>], { type: 'image/svg+xml' }),
    )
    if (size && isWanted()) {
      onSize(size)
      await page.untilStuck()
    }
    if (isWanted()) onFailure()
  })

  useEffect(() => {
    let isWanted = true
    void follow(() => isWanted)
    return () => {
      isWanted = false
    }
  }, [])

  return (
    <span role="img" aria-label={alt} {...element} className="drawing">
      <iframe ref={frame} src={url} title={alt} tabIndex={-1} />
    </span>
  )
}
