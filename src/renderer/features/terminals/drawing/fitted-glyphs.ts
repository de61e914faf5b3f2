const MOST_REMEMBERED = 4096
/** Letters may lean over their cell a little, as italic ones do. */
const ALLOWED_EXCESS = 1.08
const TEXT_FORM = '\ufe0e'

interface Fit {
  text: string
  /** Undefined for a glyph that is drawn as the font has it. */
  squeezed?: { scale: number; left: number; middle: number }
}

/** Keeps glyphs inside their cells. Those that the terminal's font lacks come from fonts of any width. */
export class FittedGlyphs {
  readonly #context: CanvasRenderingContext2D
  readonly #fits = new Map<string, Fit>()

  constructor(context: CanvasRenderingContext2D) {
    this.#context = context
  }

  /** In the context's font, which `font` names. `room` is the width of the grapheme's cells. */
  draw(grapheme: string, font: string, left: number, room: number, baseline: number): void {
    const context = this.#context
    const { text, squeezed } = this.#fit(grapheme, font, room)
    if (!squeezed) {
      context.fillText(text, left, baseline)
      return
    }
    const { scale, middle } = squeezed
    context.setTransform(scale, 0, 0, scale, left + squeezed.left, baseline - middle * (1 - scale))
    context.fillText(text, 0, 0)
    context.resetTransform()
  }

  #fit(grapheme: string, font: string, room: number): Fit {
    const key = `${font} ${grapheme}`
    let fit = this.#fits.get(key)
    if (!fit) {
      if (this.#fits.size >= MOST_REMEMBERED) this.#fits.clear()
      fit = this.#measure(grapheme, room)
      this.#fits.set(key, fit)
    }
    return fit
  }

  #measure(grapheme: string, room: number): Fit {
    const text = /^(?!\p{Emoji_Presentation})\p{Extended_Pictographic}$/u.test(grapheme)
      ? grapheme + TEXT_FORM
      : grapheme
    const measured = this.#context.measureText(text)
    // The icons of prompts are made to reach into the blank behind them.
    if (measured.width <= room * ALLOWED_EXCESS || /\p{Co}/u.test(text)) return { text }
    const inkWidth = measured.actualBoundingBoxLeft + measured.actualBoundingBoxRight
    const scale = Math.min(room / inkWidth, 1)
    const left = (room - inkWidth * scale) / 2 + measured.actualBoundingBoxLeft * scale
    const middle = (measured.actualBoundingBoxAscent - measured.actualBoundingBoxDescent) / 2
    return { text, squeezed: { scale, left, middle } }
  }
}
