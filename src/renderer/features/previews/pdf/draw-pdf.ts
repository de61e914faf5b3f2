/** Runs in a process of its own, where it reads a document for the window, and draws the pages. */
import { getDocument, type PDFDocumentProxy, PDFWorker } from 'pdfjs-dist'
import type { DrawnPage, PageRequest } from './page-drawing'
import { PDF_SETTINGS } from './pdf-settings'
import ReadingWorker from './read-pdf?worker&inline'

declare const port: MessagePort

const NEXT_SIGN_MS = 500

const reading = new ReadingWorker()
let opened: Promise<PDFDocumentProxy>

/** First comes the document, with the window's way to who reads it. */
port.onmessage = ({ data, ports: [itsPort] }: MessageEvent<Uint8Array | PageRequest>) => {
  if (data instanceof Uint8Array) {
    reading.postMessage('window', [itsPort!])
    opened = open(data)
  } else void draw(data, itsPort!)
}

// Chromium draws a hidden frame seldom.
globalThis.requestAnimationFrame = work => {
  const { port1, port2 } = new MessageChannel()
  port1.onmessage = () => work(performance.now())
  port2.postMessage(null)
  return 0
}

/** Asks the window for the files that come with the application. */
class AskedResources {
  fetch(wanted: object): Promise<Uint8Array> {
    const { port1: answers, port2: itsPort } = new MessageChannel()
    port.postMessage(wanted, [itsPort])
    return new Promise((resolve, reject) => {
      answers.onmessage = ({ data }) => (data ? resolve(data) : reject(new Error('There is no such file.')))
    })
  }
}

function open(data: Uint8Array): Promise<PDFDocumentProxy> {
  const { port1, port2: itsPort } = new MessageChannel()
  port1.start()
  reading.postMessage('drawer', [itsPort])
  const worker = new PDFWorker({ port: port1 as never })
  return getDocument({ ...PDF_SETTINGS, data, worker, BinaryDataFactory: AskedResources }).promise
}

async function draw(request: PageRequest, asker: MessagePort): Promise<void> {
  const { pageNumber, width, height, view, ...look } = request
  let giveSign = () => asker.postMessage('working')
  giveSign()
  const signs = setInterval(() => giveSign(), NEXT_SIGN_MS)
  const page = await (await opened).getPage(pageNumber)
  const canvas = Object.assign(document.createElement('canvas'), { width, height })
  const annotations = new Map<string, HTMLCanvasElement>()
  const drawing = page.render({
    canvas,
    viewport: page.getViewport(view),
    annotationCanvasMap: annotations,
    ...look,
  })
  // Chromium would put off most of the work to the end, and nothing could interrupt it there.
  drawing.onContinue = (goOn: () => void) => {
    canvas.getContext('2d')!.getImageData(0, 0, 1, 1)
    goOn()
  }
  const send = async (isWhole: boolean) => {
    const names = isWhole ? [...annotations.keys()] : []
    const pictures = await Promise.all(
      [canvas, ...names.map(name => annotations.get(name)!)].map(drawn => createImageBitmap(drawn)),
    )
    const [picture, ...others] = pictures
    const drawn: DrawnPage = {
      isWhole,
      picture: picture!,
      annotations: names.map((name, at) => [name, others[at]!]),
    }
    asker.postMessage(drawn, pictures)
  }
  let isWanted = true
  asker.onmessage = () => {
    isWanted = false
    drawing.cancel()
  }
  giveSign = () => void send(false)
  // What cannot be read leaves the page as far as it was drawn.
  await drawing.promise.catch(() => {})
  clearInterval(signs)
  if (isWanted) await send(true)
  asker.close()
  page.cleanup()
}
