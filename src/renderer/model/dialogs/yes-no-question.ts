import { popupSlot } from './popup-slot'

/** A question that is open until somebody has answered it. A newer one answers an open one with no. */
export function yesNoQuestion<Question>() {
  const { open, close, current, use } = popupSlot<Question>()
  let answerOpen: (isYes: boolean) => void = () => {}
  const answer = (isYes: boolean): void => {
    close()
    answerOpen(isYes)
  }
  const ask = (question: Question): Promise<boolean> => {
    answer(false)
    open(question)
    return new Promise(resolve => {
      answerOpen = resolve
    })
  }
  return { ask, answer, current, use }
}
