/** The browser's text input for elements that are no text fields. The type library does not know it yet. */
export interface TextUpdate extends Event {
  text: string
  /**
   * The new text replaces a range of the context's text that begins at this offset. The selection
   * offsets below apply to the text after that replacement.
   */
  updateRangeStart: number
  selectionStart: number
  selectionEnd: number
}

export interface TextFormatUpdate extends Event {
  getTextFormats(): TextFormat[]
}

interface TextFormat {
  rangeStart: number
  rangeEnd: number
  underlineStyle: string
  underlineThickness: string
}

export interface CharacterBoundsRequest extends Event {
  /**
   * The answer goes back through updateCharacterBounds, with this offset as its start and one
   * rectangle for each character of the range.
   */
  rangeStart: number
  rangeEnd: number
}

interface EditContextEvents {
  compositionstart: CompositionEvent
  compositionend: CompositionEvent
  textupdate: TextUpdate
  textformatupdate: TextFormatUpdate
  characterboundsupdate: CharacterBoundsRequest
}

declare global {
  interface EditContext {
    readonly text: string
    updateText(start: number, end: number, text: string): void
    updateSelection(start: number, end: number): void
    updateControlBounds(bounds: DOMRect): void
    updateSelectionBounds(bounds: DOMRect): void
    updateCharacterBounds(start: number, bounds: DOMRect[]): void
    addEventListener<Type extends keyof EditContextEvents>(
      type: Type,
      listener: (event: EditContextEvents[Type]) => void,
      options?: AddEventListenerOptions,
    ): void
  }

  // A var in a global declaration also becomes a property of globalThis, so code can check there
  // whether the browser has the constructor.
  var EditContext: new () => EditContext

  interface HTMLElement {
    editContext: EditContext | null
  }
}
