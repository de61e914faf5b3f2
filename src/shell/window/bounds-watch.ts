import { isDeepStrictEqual } from 'node:util'
import type { Box } from '../box'
import type { NativeWindow } from '../chromium/native-window'
import type { WindowState } from '../windows'

export type WindowBounds = Pick<WindowState, 'box' | 'normalBox' | 'minimised' | 'fullScreen'>

/** Chromium does not tell when a window is moved. */
const CHECK_MS = 200

/** Follows where a native window is. */
export class BoundsWatch {
  readonly #native: NativeWindow
  readonly #changed: (bounds: WindowBounds) => void
  readonly #timer = setInterval(() => this.#read(), CHECK_MS)
  #box: Box | undefined
  #normalBox: Box | undefined

  constructor(native: NativeWindow, changed: (bounds: WindowBounds) => void) {
    this.#native = native
    this.#changed = changed
  }

  /** Resolves when the bounds of now have been told. */
  async settle(): Promise<void> {
    await this.#read()
    await this.#read()
  }

  stop(): void {
    clearInterval(this.#timer)
  }

  async #read(): Promise<void> {
    const bounds = await this.#native.bounds()
    if (!bounds) return
    const { box, mode } = bounds
    // While a window is being maximised, its new box comes a moment before its new mode.
    const isSettled = isDeepStrictEqual(box, this.#box)
    if (mode === 'normal' && isSettled) this.#normalBox = box
    this.#box = box
    this.#changed({
      box,
      normalBox: this.#normalBox ?? box,
      minimised: mode === 'minimized',
      fullScreen: mode === 'fullscreen',
    })
  }
}
