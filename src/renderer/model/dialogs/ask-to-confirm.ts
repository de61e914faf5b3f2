import { shallow } from 'zustand/vanilla/shallow'
import { stillShown } from '../state/still-shown'
import { questionSlot } from './question-slot'

export interface Confirmation {
  title: string
  question: string
  /** What the button for yes says. */
  action: string
  /** What the button for no says, where "Cancel" could be taken for yes. */
  refusal?: string
}

export const openConfirmation = questionSlot<Confirmation, boolean>(false)
let newestAnswer: Promise<boolean> | undefined

/**
 * Asks the user before something is lost. Enter, which may be pressed from habit, says no. The page goes on meanwhile, so
 * a yes counts only while the window shows the machine that the question was about.
 */
export async function askToConfirm(confirmation: Confirmation): Promise<boolean> {
  const isStillShown = stillShown('machine')
  // One that comes late would get the answer that the user is just giving. Only the same question takes its own place.
  while (isAnotherOpen(confirmation)) {
    await newestAnswer
    if (!isStillShown()) return false
  }
  newestAnswer = openConfirmation.ask(confirmation)
  return (await newestAnswer) && isStillShown()
}

function isAnotherOpen(confirmation: Confirmation): boolean {
  const open = openConfirmation.current()
  return open !== null && !shallow(open, confirmation)
}

/** Divides a text whose last paragraph explains the question before it. */
export function explainedQuestion(text: string): Pick<Confirmation, 'title' | 'question'> {
  const gap = text.lastIndexOf('\n\n')
  return { title: text.slice(0, gap), question: text.slice(gap).trim() }
}

export const answerConfirmation = openConfirmation.answer
