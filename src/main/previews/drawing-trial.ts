import { Readable } from 'node:stream'
import type { MediaAnswer } from '../../shell/files'

/**
 * Draws the pictures that it is sent, with all that is in them, and then answers. Only a canvas that is read has been
 * drawn by then: what a page shows, Chromium draws later.
 */
const PAGE = `<!doctype html><script>
  onmessage = async ({ data: pictures, source }) => {
    const canvas = new OffscreenCanvas(innerWidth || 1, innerHeight || 1)
    const context = canvas.getContext('2d', { willReadFrequently: true })
    for (const picture of pictures) {
      const image = new Image()
      const isWhole = await new Promise(resolve => {
        image.onload = () => resolve(true)
        image.onerror = () => resolve(false)
        image.src = URL.createObjectURL(picture)
      })
      if (isWhole) context.drawImage(image, 0, 0, canvas.width, canvas.height)
      context.getImageData(0, 0, 1, 1)
    }
    source.postMessage('drawn', '*')
  }
</script>`

export function drawingTrialPage(): MediaAnswer {
  return {
    status: 200,
    headers: {
      'content-type': 'text/html; charset=utf-8',
      // Window pages embed nothing without it.
      'cross-origin-embedder-policy': 'require-corp',
      // Else all hosts below the same name would share a process.
      'origin-agent-cluster': '?1',
    },
    body: Readable.from(PAGE),
  }
}
