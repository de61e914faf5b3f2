import { type PDFPageProxy, RenderingCancelledException } from 'pdfjs-dist'

export type RenderParameters = Parameters<PDFPageProxy['render']>[0]

/** What the process that draws has to know of a page. */
export interface PageRequest {
  pageNumber: number
  width: number
  height: number
  view: { scale: number; rotation: number }
  transform?: number[]
  annotationMode?: number
}

/** A page as far as it is drawn. */
export interface DrawnPage {
  isWhole: boolean
  picture: ImageBitmap
  /** Those with a picture of their own, by their names. */
  annotations: [string, ImageBitmap][]
}

/** Stands for the renderer's own drawing of a page, as far as the viewer needs it. */
export class PageDrawing {
  readonly request: PageRequest
  readonly promise: Promise<void>
  readonly separateAnnots = false
  onContinue?: (goOn: () => void) => void
  onError?: (reason: unknown) => void
  /** Lets go of the process that draws it now. */
  leave = () => {}
  readonly #parameters: RenderParameters
  readonly #drawAnew: () => void
  #settle!: (reason?: unknown) => void

  constructor(pageNumber: number, parameters: RenderParameters, draw: (drawing: PageDrawing) => void) {
    const { canvas, viewport, transform, annotationMode } = parameters
    const { width, height } = canvas!
    const { scale, rotation } = viewport
    this.request = { pageNumber, width, height, view: { scale, rotation }, transform, annotationMode }
    this.#parameters = parameters
    this.#drawAnew = () => draw(this)
    this.promise = new Promise((resolve, reject) => {
      this.#settle = reason => (reason ? reject(reason) : resolve())
    })
  }

  /** The viewer goes on at once with the page that it needs first, and later with any other. */
  offerPause(): void {
    let isLeft = false
    let goesOn = false
    this.onContinue?.(() => {
      if (isLeft) this.#drawAnew()
      else goesOn = true
    })
    if (goesOn) return
    isLeft = true
    this.leave()
  }

  show({ picture, annotations }: DrawnPage): void {
    const { canvas, annotationCanvasMap } = this.#parameters
    paint(canvas!, picture)
    for (const [name, drawn] of annotations) {
      const { width, height } = drawn
      const own = Object.assign(document.createElement('canvas'), { width, height })
      paint(own, drawn)
      annotationCanvasMap!.set(name, own)
    }
  }

  end(): void {
    this.#settle()
  }

  cancel(): void {
    this.leave()
    const reason = new RenderingCancelledException(`Page ${this.request.pageNumber} is no longer wanted.`)
    this.#settle(reason)
    this.onError?.(reason)
  }
}

function paint(canvas: HTMLCanvasElement, picture: ImageBitmap): void {
  canvas.getContext('bitmaprenderer')!.transferFromImageBitmap(picture)
}
