import { popupSlot } from './popup-slot'

/** A question that is open until somebody has answered it. A newer one answers an open one with the refusal. */
export function questionSlot<Question, Answer>(refusal: Answer) {
  const { open, close, current, use } = popupSlot<Question>()
  let answerOpen: (answer: Answer) => void = () => {}
  const answer = (given: Answer): void => {
    close()
    answerOpen(given)
  }
  const refuse = (): void => answer(refusal)
  const ask = (question: Question): Promise<Answer> => {
    refuse()
    open(question)
    return new Promise(resolve => {
      answerOpen = resolve
    })
  }
  return { ask, answer, refuse, current, use }
}
