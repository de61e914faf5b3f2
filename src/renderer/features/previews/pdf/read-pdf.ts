/** Reads a document beside the page that draws it. */
import 'pdfjs-dist/build/pdf.worker.mjs'
import { MeasuredPort } from './measured-port'

declare const pdfjsWorker: {
  WorkerMessageHandler: { initializeFromPort(port: MessagePort | MeasuredPort): void }
}

/** For whom the document is read. */
export type PdfReader = 'window' | 'drawer'

addEventListener('message', ({ data: reader, ports: [port] }: MessageEvent<PdfReader>) => {
  pdfjsWorker.WorkerMessageHandler.initializeFromPort(reader === 'window' ? new MeasuredPort(port!) : port!)
  port!.start()
})
