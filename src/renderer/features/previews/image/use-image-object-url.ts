import { useLayoutEffect, useState } from 'react'
import { imageMimeType } from '../../../../domain/previews/image-export'

/** An address under which the page can show the bytes. Null until there is one, and for what is no image. */
export function useImageObjectUrl(content: Uint8Array, contentType: string): string | null {
  const [address, setAddress] = useState<string | null>(null)

  useLayoutEffect(() => {
    const type = imageMimeType(contentType)
    if (!type) return
    const created = URL.createObjectURL(new Blob([content as Uint8Array<ArrayBuffer>], { type }))
    setAddress(created)
    return () => {
      setAddress(null)
      URL.revokeObjectURL(created)
    }
  }, [content, contentType])

  return address
}
