/*
 * Keeps all rows as strips of one canvas, each starting at its number times the row height, and
 * moves them by drawing the canvas onto itself.
 */
import type { RowStack } from './row-stack'

/** Rows on a plain canvas: without a graphics card, copying pixels costs less than drawing a texture. */
export class CopiedRows implements RowStack {
  readonly #context: CanvasRenderingContext2D
  #rowHeight = 1

  constructor(context: CanvasRenderingContext2D) {
    this.#context = context
  }

  /**
   * Only ever grows, since setting a canvas's width or height clears it, even to the same value.
   */
  reserve(width: number, height: number): void {
    const { canvas } = this.#context
    if (canvas.width < width) canvas.width = width
    if (canvas.height < height) canvas.height = height
  }

  resize(width: number, rowHeight: number, rowCount: number): void {
    this.reserve(width, rowHeight * rowCount)
    this.#rowHeight = rowHeight
  }

  /**
   * Positive numbers move the rows down. The strips left behind keep their old pixels until
   * `setRow` paints them.
   */
  shift(rows: number): void {
    if (rows !== 0) this.#context.drawImage(this.#context.canvas, 0, rows * this.#rowHeight)
  }

  setRow(row: number, picture: HTMLCanvasElement): void {
    this.#context.drawImage(picture, 0, row * this.#rowHeight)
  }

  /**
   * Nothing is left to do: the other methods draw on the canvas itself.
   */
  show(): void {}
}
