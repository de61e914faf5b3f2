import type { Confirmation } from '../state/shell-state'
import { shell } from '../state/shell-store'

/**
 * Asks the user before something is lost. The page goes on meanwhile, so look again at what the question was about
 * when the answer is there. A newer question answers an open one with no.
 */
export function confirm(confirmation: Confirmation): Promise<boolean> {
  answerConfirmation(false)
  shell.setState({ confirmation })
  return new Promise(resolve => {
    answerOpenQuestion = resolve
  })
}

/** Does nothing while no question is open. */
export function answerConfirmation(isWanted: boolean): void {
  shell.setState({ confirmation: null })
  answerOpenQuestion(isWanted)
}

let answerOpenQuestion: (isWanted: boolean) => void = () => {}
