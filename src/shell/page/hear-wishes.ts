import { BROWSER_PERMISSIONS } from '../../domain/browser/site-info'
import type { On } from '../subscription'
import { answerEvent, type SiteReport, WISH_EVENT } from './site-report'

export interface ErrandAnswer {
  question: number
  isGranted: boolean
}

/** Tells the shell what the site's own world asks for, and takes the answers back. */
export function hearWishes(report: (message: SiteReport) => void, answered: On<ErrandAnswer>): void {
  addEventListener(
    WISH_EVENT,
    event => {
      event.stopImmediatePropagation()
      const [wish, question] = String((event as CustomEvent).detail).split(' ')
      if (wish === 'print' || wish === 'security-key')
        report({ type: 'errand', errand: wish, question: Number(question ?? 0) })
      for (const right of BROWSER_PERMISSIONS) if (right === wish) report({ type: 'wants', right })
    },
    true,
  )
  answered(({ question, isGranted }) => {
    if (question > 0) dispatchEvent(new CustomEvent(answerEvent(question), { detail: isGranted }))
    // The site has only the wrapped one.
    else if (isGranted) print()
  })
}
