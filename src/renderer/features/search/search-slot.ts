import { popupSlot } from '../../model/dialogs/popup-slot'

/** Opened with the text that it begins with. */
export const searchPalette = popupSlot<{ query: string }>()

let unaskedQuestion = ''

export function toggleSearch(): void {
  if (searchPalette.current()) searchPalette.close()
  else {
    searchPalette.open({ query: unaskedQuestion })
    unaskedQuestion = ''
  }
}

/** The next search begins with a question for which no agent could be started. */
export function keepUnaskedQuestion(question: string): void {
  unaskedQuestion = question
}
