import type { Confirmation } from '../state/shell-state'
import { stillShown } from '../state/still-shown'
import { yesNoQuestion } from './yes-no-question'

const question = yesNoQuestion('confirmation')

/**
 * Asks the user before something is lost. The page goes on meanwhile, so a yes counts only while the window shows the
 * machine that the question was about.
 */
export async function askToConfirm(confirmation: Confirmation): Promise<boolean> {
  const isStillShown = stillShown('machine')
  return (await question.ask(confirmation)) && isStillShown()
}

export const answerConfirmation = question.answer
