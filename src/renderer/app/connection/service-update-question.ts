import type { ServiceUpdateDetails } from '../state/shell-state'
import { shell } from '../state/shell-store'

/** Asks whether a machine's service may be installed or updated. A newer question answers an open one with no. */
export function requestServiceUpdateConsent(details: ServiceUpdateDetails): Promise<boolean> {
  answerServiceUpdateConsent(false)
  shell.setState({ pendingServiceUpdate: details })
  return new Promise(resolve => {
    answerOpenQuestion = resolve
  })
}

/** Does nothing while no question is open. */
export function answerServiceUpdateConsent(isAllowed: boolean): void {
  shell.setState({ pendingServiceUpdate: null })
  answerOpenQuestion(isAllowed)
}

let answerOpenQuestion: (isAllowed: boolean) => void = () => {}
