import { getDocument, type PDFDocumentProxy, PDFWorker } from 'pdfjs-dist'
import { requireInTime } from '../require-in-time'
import { PdfResourceFactory } from './pdf-resources'
import { PDF_SETTINGS } from './pdf-settings'
import { takePdfProcess } from './ready-process'

const LONGEST_READING_MS = 30_000

/** A document with a process of its own, which reads it for the window. */
export interface PdfProcess {
  document: Promise<PDFDocumentProxy>
  /** Takes the pages that are to be drawn. */
  port: MessagePort
  end(): void
}

export function startPdfProcess(content: Uint8Array): PdfProcess {
  const process = takePdfProcess()
  const resources = new PdfResourceFactory()
  process.port.onmessage = async ({ data: wanted, ports: [itsPort] }) =>
    itsPort!.postMessage(await resources.fetch(wanted).catch(() => null))

  const { port1: port, port2: itsPort } = new MessageChannel()
  port.start()
  process.port.postMessage(content, [itsPort])
  const worker = new PDFWorker({ port: port as never })
  const loading = getDocument({
    ...PDF_SETTINGS,
    // The worker takes what it is given.
    data: content.slice(),
    worker,
    BinaryDataFactory: PdfResourceFactory,
  })
  return {
    document: requireInTime(loading.promise, LONGEST_READING_MS),
    port: process.port,
    end() {
      void loading.destroy()
      worker.destroy()
      process.end()
    },
  }
}
