import type { ShellState } from '../state/shell-state'
import { shell } from '../state/shell-store'

/**
 * A question that the page's state holds in `field` until somebody has answered it. A newer one answers an open one
 * with no, and an answer without a question does nothing.
 */
export function yesNoQuestion<Field extends 'confirmation' | 'pendingServiceUpdate'>(field: Field) {
  let answerOpen: (isYes: boolean) => void = () => {}
  const answer = (isYes: boolean): void => {
    shell.setState({ [field]: null })
    answerOpen(isYes)
  }
  const ask = (question: NonNullable<ShellState[Field]>): Promise<boolean> => {
    answer(false)
    shell.setState({ [field]: question })
    return new Promise(resolve => {
      answerOpen = resolve
    })
  }
  return { ask, answer }
}
