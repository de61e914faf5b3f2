import { isDeepStrictEqual } from 'node:util'
import type { WindowState } from '../app-window'
import type { Box } from '../box'
import type { NativeWindow, WindowMode } from '../chromium/native-window'

type WindowBounds = Pick<WindowState, 'box' | 'normalBox' | 'minimised' | 'maximised' | 'fullScreen'>

const CHECK_MS = 200

/** Follows where a native window is, from one check to the next for as long as something changes. */
export class BoundsWatch {
  readonly #native: NativeWindow
  readonly #changed: (bounds: WindowBounds) => void
  #timer: NodeJS.Timeout | undefined
  #box: Box | undefined
  #mode: WindowMode | undefined
  #normalBox: Box | undefined
  #isMaximised = false

  constructor(native: NativeWindow, changed: (bounds: WindowBounds) => void) {
    this.#native = native
    this.#changed = changed
  }

  /** Resolves when the bounds of now have been told. */
  async settle(): Promise<void> {
    await this.#read()
    await this.#read()
  }

  checkSoon(): void {
    this.#timer ??= setTimeout(async () => {
      this.#timer = undefined
      if (await this.#read()) this.checkSoon()
    }, CHECK_MS)
  }

  stop(): void {
    clearTimeout(this.#timer)
  }

  /** Whether something has changed since the last time. */
  async #read(): Promise<boolean> {
    const bounds = await this.#native.bounds()
    if (!bounds) return false
    const { box, mode } = bounds
    // While a window is being maximised, its new box comes a moment before its new mode.
    const isSettled = isDeepStrictEqual(box, this.#box)
    if (mode === 'normal' && isSettled) this.#normalBox = box
    const hasChanged = !isSettled || mode !== this.#mode
    this.#box = box
    this.#mode = mode
    if (mode !== 'minimized') this.#isMaximised = mode === 'maximized'
    this.#changed({
      box,
      normalBox: this.#normalBox ?? box,
      minimised: mode === 'minimized',
      maximised: this.#isMaximised,
      fullScreen: mode === 'fullscreen',
    })
    return hasChanged
  }
}
