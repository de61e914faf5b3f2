import { Readable } from 'node:stream'
import type { MediaAnswer } from '../../shell/files'

/**
 * Shows the picture that it is sent, and answers with its size when all that is in it has been drawn. For another size it
 * gives a copy, and for nothing a sign of life. Only a canvas that is read has been drawn by then: what a page shows,
 * Chromium draws later. What comes with a port is a program of the application, which goes on by that.
 */
const PAGE = `<!doctype html>
<meta name="color-scheme" content="light dark">
<style>img { position: fixed; inset: 0; width: 100%; height: 100% }</style>
<img alt="">
<script>
  const image = document.querySelector('img')
  const show = async picture => {
    if (!(await load(URL.createObjectURL(picture)))) return null
    try {
      draw(300, 150)
    } catch {
      // With HTML in it, as diagrams have for their labels, Chromium lets a drawing be read only from such an address.
      await load('data:image/svg+xml;base64,' + (await picture.bytes()).toBase64())
      draw(300, 150)
    }
    return { width: image.naturalWidth, height: image.naturalHeight }
  }
  const load = address => {
    image.src = address
    return new Promise(resolve => {
      image.onload = () => resolve(true)
      image.onerror = () => resolve(false)
    })
  }
  const draw = (width, height) => {
    const canvas = Object.assign(document.createElement('canvas'), { width, height })
    const context = canvas.getContext('2d', { willReadFrequently: true })
    context.drawImage(image, 0, 0, width, height)
    context.getImageData(0, 0, 1, 1)
    return canvas
  }
  onmessage = async ({ data: wanted, source, ports }) => {
    if (ports.length > 0) {
      globalThis.port = ports[0]
      import(URL.createObjectURL(wanted))
    }
    else if (wanted instanceof Blob) source.postMessage(await show(wanted), '*')
    else if (wanted) {
      // For a file, Chromium would wait until the page has nothing else to do.
      const copy = await fetch(draw(wanted.width, wanted.height).toDataURL())
      source.postMessage(await copy.blob(), '*')
    }
    else source.postMessage('here', '*')
  }
  parent.postMessage('here', '*')
</script>`

/** Files have no way out of it. */
const POLICY = [
  "default-src 'none'",
  "script-src 'unsafe-inline' 'wasm-unsafe-eval' blob:",
  "style-src 'unsafe-inline'",
  ...['worker-src blob:', 'img-src data: blob:', 'font-src data: blob:', 'connect-src data: blob:'],
].join('; ')

export function drawingPage(): MediaAnswer {
  return {
    status: 200,
    headers: {
      'content-type': 'text/html; charset=utf-8',
      'content-security-policy': POLICY,
      // Window pages embed nothing without it.
      'cross-origin-embedder-policy': 'require-corp',
    },
    body: Readable.from(PAGE),
  }
}
