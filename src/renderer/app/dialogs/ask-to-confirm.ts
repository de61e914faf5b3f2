import type { Confirmation } from '../state/shell-state'
import { shell } from '../state/shell-store'
import { stillShown } from '../state/still-shown'

/**
 * Asks the user before something is lost. The page goes on meanwhile, so a yes counts only while the window shows the
 * machine that the question was about. A newer question answers an open one with no.
 */
export async function askToConfirm(confirmation: Confirmation): Promise<boolean> {
  answerConfirmation(false)
  const isStillShown = stillShown('machine')
  shell.setState({ confirmation })
  const isWanted = await new Promise<boolean>(resolve => {
    answerOpenQuestion = resolve
  })
  return isWanted && isStillShown()
}

/** Does nothing while no question is open. */
export function answerConfirmation(isWanted: boolean): void {
  shell.setState({ confirmation: null })
  answerOpenQuestion(isWanted)
}

let answerOpenQuestion: (isWanted: boolean) => void = () => {}
