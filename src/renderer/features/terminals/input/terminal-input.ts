import type { TerminalInputState } from '../../../../domain/terminals/grid'
import { terminalKeySequence } from '../../../../domain/terminals/key-sequence'
import { pastedText } from '../../../../domain/terminals/pasted-text'
import { TYPED_LATE } from '../../../../domain/typed-late'
import { readClipboardText } from '../../../kit/clipboard-text'
import { IS_MAC } from '../../../kit/keys/is-mac'
import { pressedStrokes } from '../../../kit/keys/pressed-strokes'
import { recoverTerminalInput, takeControl } from '../../../model/leases/tab-control'
import { machineId } from '../../../model/state/selectors'
import { shell } from '../../../model/state/shell-store'
import { refusalWhenLeft } from '../../../model/state/still-shown'
import type { TerminalFrame } from '../frames/terminal-frame'
import { TypedAhead } from '../prediction/typed-ahead'
import type { TerminalSize } from '../sizing/terminal-size'
import type { TerminalScreen } from '../surface/terminal-screen'
import { inputLeftIn, sendInputLeftIn } from './left-input'
import { encodeMouseReport, type MouseReport } from './mouse-report'
import { TerminalInputQueue, type UnsentInput } from './terminal-input-queue'
import { TerminalEditContextInput, type TextOrigin } from './terminal-text-input'

const PAUSE_MS = 100

/** By the element that takes the keys of a pane, or has done so until that has closed. */
const inputs = new WeakMap<EventTarget, TerminalInput>()

/** All that a pane sends to its terminal: keys, texts, images, and what the program is told of the mouse. */
export class TerminalInput {
  readonly #paneId: string
  readonly #streamId = crypto.randomUUID()
  readonly #screen: TerminalScreen
  readonly #size: TerminalSize
  readonly #queue: TerminalInputQueue
  readonly #text: TerminalEditContextInput
  readonly #typedAhead: TypedAhead
  readonly #machine = machineId(shell.getState())
  readonly #refuseWhenLeft = refusalWhenLeft()
  #hasControl = false
  #isClosed = false
  /** What was typed while the clipboard is being read. */
  #behindPaste: (() => void)[] | undefined
  #pause: ReturnType<typeof setTimeout> | undefined

  constructor(element: HTMLElement, paneId: string, screen: TerminalScreen, size: TerminalSize) {
    this.#paneId = paneId
    this.#screen = screen
    this.#size = size
    const streamId = this.#streamId
    this.#typedAhead = new TypedAhead(screen.renderer, streamId)
    this.#queue = new TerminalInputQueue({
      send: async (leaseEpoch, data, sequence, terminalId) => {
        // Its answer would keep the keys back, and the service takes both in this order.
        void size.prepare(leaseEpoch)
        await this.#earlierInput()
        this.#refuseWhenLeft()
        const marker = { streamId, sequence: String(sequence), terminalId }
        await quilfen.sendInput(paneId, leaseEpoch, data, marker)
      },
      acquireLease: takeControl,
      recoverLease: recoverTerminalInput,
      isConnected: () => shell.getState().connectionState === 'connected',
    })
    this.#text = new TerminalEditContextInput(element, {
      present: composition => {
        const bounds = this.#typedAhead.present(composition)
        moveTo(element, screen.renderer.inputAnchor())
        return bounds
      },
      forward: (text, origin) => {
        void screen.view.scrollToLatest()
        this.type(text, origin)
      },
      onCompositionStart: () => void screen.view.scrollToLatest(),
    })
    inputs.set(element, this)
    element.addEventListener(TYPED_LATE, typeLate)
  }

  /** Takes control of the terminal, with the size that the pane has for it. */
  async takeControl(): Promise<string | null> {
    const leaseEpoch = await takeControl()
    if (leaseEpoch !== null) await this.#size.prepare(leaseEpoch)
    return leaseEpoch
  }

  /** Null while another client has control. */
  setLease(leaseEpoch: string | null): void {
    this.#typedAhead.reset()
    this.#hasControl = leaseEpoch !== null
    this.#queue.setLease(leaseEpoch)
  }

  type(text: string, origin: TextOrigin = 'text'): void {
    this.#inOrder(() => {
      const sequence = this.#queue.submit(new TextEncoder().encode(text), this.#terminalId)
      if (sequence !== null) this.#typedAhead.submit(text, sequence, origin)
    })
  }

  report(report: MouseReport): void {
    if (this.#modes)
      this.#queue.submit(encodeMouseReport(this.#modes.mouseEncoding, report), this.#terminalId)
    this.dropPrediction()
  }

  /** For when something other than typing is about to change the screen. */
  dropPrediction(): void {
    this.#typedAhead.reset()
  }

  /** Some programs want to know whether they have the keyboard. */
  reportFocus(hasKeyboard: boolean): void {
    if (this.#hasControl && this.#modes?.focusReporting) this.type(hasKeyboard ? '\x1b[I' : '\x1b[O')
  }

  pressKey(press: KeyboardEvent): void {
    if (!isForWindow(press)) this.#text.keyDown(press, this.#sequenceOf(press))
  }

  /** Keys that were held back until their user had turned elsewhere. The pane may have closed by then. */
  typeLate(presses: readonly KeyboardEvent[]): void {
    const text = presses.map(press => (isForWindow(press) ? '' : (this.#sequenceOf(press) ?? ''))).join('')
    if (this.#isClosed && text !== '') {
      const data = new TextEncoder().encode(text)
      const write = { data, sequence: BigInt(data.length), terminalId: this.#terminalId }
      this.#sendLeft(crypto.randomUUID(), Promise.resolve([write]))
    } else this.type(text)
  }

  /** Types a text behind what is being composed. */
  insert(text: string): void {
    this.#text.sendText(text)
  }

  /** Without a text, the clipboard may hold an image. */
  paste(text: string): void {
    if (text !== '') {
      this.insert(pastedText(text, this.#modes?.bracketedPaste === true))
      return
    }
    void this.#screen.view.scrollToLatest()
    this.#text.commit()
    this.#typedAhead.reset()
    this.#queue.enqueueAction(async leaseEpoch => {
      await this.#earlierInput()
      this.#refuseWhenLeft()
      await quilfen.pasteClipboardImage(this.#paneId, leaseEpoch)
    })
  }

  /** Takes a frame that is about to be painted. */
  follow(frame: TerminalFrame): void {
    this.#typedAhead.observe(frame)
    this.followCursor()
  }

  /** Pastes what the clipboard holds now. What is typed until it has been read comes behind it. */
  pasteClipboard(): void {
    this.#inOrder(async () => {
      this.#behindPaste = []
      const text = await readClipboardText()
      const waiting = this.#behindPaste
      this.#behindPaste = undefined
      if (text !== undefined) this.paste(text)
      for (const act of waiting) this.#inOrder(act)
    })
  }

  /** Tells the input method where text would stand now. It can wait for a pause, and would cost each key a frame. */
  followCursor(): void {
    clearTimeout(this.#pause)
    this.#pause = setTimeout(() => this.#text.synchronizeAnchor(), PAUSE_MS)
  }

  close(): void {
    clearTimeout(this.#pause)
    this.#text.dispose()
    this.#sendLeft(this.#streamId, this.#queue.close())
    this.#typedAhead.close()
    this.#isClosed = true
  }

  #sendLeft(streamId: string, unsent: Promise<UnsentInput>): void {
    const view = { machine: this.#machine, paneId: this.#paneId, streamId }
    sendInputLeftIn({ ...view, refuseWhenLeft: this.#refuseWhenLeft }, unsent)
  }

  #earlierInput(): Promise<unknown> | undefined {
    return inputLeftIn({ machine: this.#machine, paneId: this.#paneId })
  }

  #sequenceOf(press: KeyboardEvent): string | null {
    const applicationCursor = this.#modes?.applicationCursor === true
    const sequence = typesWithOption(press) ? null : terminalKeySequence(press, applicationCursor)
    return sequence ?? heldText(press)
  }

  #inOrder(act: () => void): void {
    if (this.#behindPaste) this.#behindPaste.push(act)
    else act()
  }

  get #terminalId(): string | undefined {
    return this.#screen.frame?.terminalId
  }

  get #modes(): TerminalInputState | undefined {
    return this.#screen.frame?.grid.input
  }
}

function typeLate({ currentTarget, detail }: CustomEventInit<KeyboardEvent[]> & Event): void {
  inputs.get(currentTarget!)?.typeLate(detail!)
}

/** Elsewhere than on a Mac: what stands in for Command, and the key of the menu's full screen. */
function isForWindow(press: KeyboardEvent): boolean {
  const [pressed, standsFor] = pressedStrokes(press)
  return standsFor !== undefined || (pressed === 'F11' && !IS_MAC)
}

/** On a Mac, Option types the signs that a layout has on it, as AltGr does elsewhere. */
function typesWithOption({ key, altKey, ctrlKey }: KeyboardEvent): boolean {
  return IS_MAC && altKey && !ctrlKey && key.length === 1
}

/** The browser makes text only of the keys that it has sent itself, not of one that was held back. */
function heldText({ isTrusted, key }: KeyboardEvent): string | null {
  return !isTrusted && [...key].length === 1 ? key : null
}

function moveTo(
  element: HTMLElement,
  place: { left: number; top: number; height: number } | undefined,
): void {
  if (!place) return
  element.style.left = `${place.left}px`
  element.style.top = `${place.top}px`
  element.style.height = `${place.height}px`
}
