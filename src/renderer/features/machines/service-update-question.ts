import { yesNoQuestion } from '../../model/dialogs/yes-no-question'

/** Asks whether a machine's service may be installed or updated. */
export const { ask: requestServiceUpdateConsent, answer: answerServiceUpdateConsent } =
  yesNoQuestion('pendingServiceUpdate')
