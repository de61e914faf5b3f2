import { useLayoutEffect, useState } from 'react'
import { imageMimeType } from '../../../../domain/previews/image-export'
import { canBeDrawn } from './can-be-drawn'
import './trial-drawing.css'

const DRAWING = 'image/svg+xml'

/** Over this address an image fails. */
const NOTHING = 'data:,'

/**
 * An address under which the page can show the bytes. Null until there is one, and for what is no image. What cannot be
 * drawn gets one at which nothing is.
 */
export function useImageObjectUrl(content: Uint8Array, contentType: string): string | null {
  const [address, setAddress] = useState<string | null>(null)

  useLayoutEffect(() => {
    const type = imageMimeType(contentType)
    if (!type) return
    const image = new Blob([content as Uint8Array<ArrayBuffer>], { type })
    const created = URL.createObjectURL(image)
    let isWanted = true
    if (type !== DRAWING) setAddress(created)
    else void canBeDrawn(image).then(isDrawn => isWanted && setAddress(isDrawn ? created : NOTHING))
    return () => {
      isWanted = false
      setAddress(null)
      URL.revokeObjectURL(created)
    }
  }, [content, contentType])

  return address
}
