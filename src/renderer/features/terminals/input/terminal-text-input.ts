import type { TerminalComposition } from '../drawing/composition-layout'
import type { CompositionBounds } from '../drawing/terminal-renderer'
import type { CharacterBoundsRequest, TextFormatUpdate, TextUpdate } from './edit-context'

/** Where typed text goes. */
interface TextTarget {
  /** Shows what is being composed, and tells where on the page. */
  present(composition: TerminalComposition): CompositionBounds
  forward(text: string, origin: TextOrigin): void
  onCompositionStart(): void
}

/** Whether a text is nothing but the outcome of a composition. */
export type TextOrigin = 'text' | 'composition'

const NO_COMPOSITION: TerminalComposition = { text: '', selectionStart: 0, selectionEnd: 0, formats: [] }

/** Takes keys, typed text and the compositions of input methods from a focusable element. */
export class TerminalEditContextInput {
  readonly #element: HTMLElement
  readonly #context = new EditContext()
  readonly #target: TextTarget
  readonly #listening = new AbortController()
  #isComposing = false
  #composition = NO_COMPOSITION
  /** Where the composition begins in the context's text. */
  #compositionStart = 0
  /** Collects what a composition leaves while it is being ended. */
  #endedText: string | undefined
  /** Of a character whose second half is still to come. */
  #firstHalf = ''

  constructor(element: HTMLElement, target: TextTarget) {
    this.#element = element
    this.#target = target
    const { signal } = this.#listening
    this.#context.addEventListener('compositionstart', () => this.#startComposition(), { signal })
    this.#context.addEventListener('textupdate', update => this.#updateText(update), { signal })
    this.#context.addEventListener('textformatupdate', update => this.#updateFormats(update), { signal })
    this.#context.addEventListener('characterboundsupdate', request => this.#tellBounds(request), { signal })
    this.#context.addEventListener('compositionend', ({ data }) => this.#endComposition(data), { signal })
    element.editContext = this.#context
  }

  /** Sends the sequence that a key stands for. Without one, the key is left to the browser, which makes it text. */
  keyDown(event: KeyboardEvent, sequence: string | null): void {
    // The shell has held it back, and types it again after the user has begun to compose.
    if (this.#isComposing && event.isTrusted && event.timeStamp === 0) {
      const text = sequence ?? ([...event.key].length === 1 ? event.key : '')
      event.preventDefault()
      if (text !== '') this.#target.forward(text, 'text')
      return
    }
    const hasModifier = event.metaKey || event.ctrlKey || event.altKey
    const isForInputMethod =
      event.keyCode === 229 ||
      event.key === 'Process' ||
      (!hasModifier && (event.isComposing || (this.#isComposing && event.key === 'Backspace')))
    if (event.defaultPrevented || isForInputMethod || sequence === null) return
    event.preventDefault()
    this.sendText(sequence)
  }

  /** Sends a text behind the composition that is under way, if any, in one piece. */
  sendText(text: string): void {
    const composed = this.#endedComposition()
    if (composed + text !== '') this.#target.forward(composed + text, text === '' ? 'composition' : 'text')
  }

  commit(): void {
    this.sendText('')
  }

  /** Tells the input method where the text stands, for its own windows. */
  synchronizeAnchor(): void {
    const { control, selection, characters } = this.#target.present(this.#composition)
    this.#context.updateControlBounds(control)
    this.#context.updateSelectionBounds(selection)
    if (this.#isComposing) this.#context.updateCharacterBounds(this.#compositionStart, characters)
  }

  dispose(): void {
    this.commit()
    this.#listening.abort()
    this.#element.editContext = null
  }

  #endedComposition(): string {
    this.#endedText = ''
    if (this.#isComposing) {
      // Nothing else makes the input method give its text away at once.
      this.#element.editContext = null
      this.#element.editContext = this.#context
    }
    const text = this.#endedText
    this.#endedText = undefined
    this.#context.updateText(0, this.#context.text.length, '')
    this.#context.updateSelection(0, 0)
    this.synchronizeAnchor()
    return text
  }

  #startComposition(): void {
    this.#isComposing = true
    this.#target.onCompositionStart()
  }

  #updateText({ text, updateRangeStart, selectionStart, selectionEnd }: TextUpdate): void {
    if (!this.#isComposing) {
      this.#type(text)
      return
    }
    this.#compositionStart = updateRangeStart
    this.#compose({
      text,
      selectionStart: selectionStart - updateRangeStart,
      selectionEnd: selectionEnd - updateRangeStart,
      formats: [],
    })
  }

  /** On Linux a key with an emoji gives its two UTF-16 units one by one. Each alone would be sent as U+FFFD. */
  #type(text: string): void {
    const typed = this.#firstHalf + text
    this.#firstHalf = /^[\uD800-\uDBFF]$/.test(typed) ? typed : ''
    if (typed !== this.#firstHalf) this.#target.forward(typed, 'text')
  }

  #updateFormats(update: TextFormatUpdate): void {
    if (!this.#isComposing) return
    const formats = update
      .getTextFormats()
      .map(({ rangeStart, rangeEnd, underlineStyle, underlineThickness }) => ({
        rangeStart: rangeStart - this.#compositionStart,
        rangeEnd: rangeEnd - this.#compositionStart,
        underlineStyle,
        underlineThickness,
      }))
    this.#compose({ ...this.#composition, formats })
  }

  #tellBounds({ rangeStart, rangeEnd }: CharacterBoundsRequest): void {
    const { selection, characters } = this.#target.present(this.#composition)
    const bounds = Array.from(
      { length: rangeEnd - rangeStart },
      (_, index) => characters[rangeStart + index - this.#compositionStart] ?? selection,
    )
    this.#context.updateCharacterBounds(rangeStart, bounds)
  }

  #endComposition(text: string): void {
    if (!this.#isComposing) return
    this.#isComposing = false
    if (this.#endedText !== undefined) this.#endedText += text
    else if (text !== '') this.#target.forward(text, 'composition')
    this.#compose(NO_COMPOSITION)
  }

  #compose(composition: TerminalComposition): void {
    this.#composition = composition
    this.synchronizeAnchor()
  }
}
