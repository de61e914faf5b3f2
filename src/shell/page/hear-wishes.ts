import { BROWSER_PERMISSIONS } from '../../domain/browser/site-info'
import type { On } from '../subscription'
import { drop, hasAgentPressed } from './held-keys'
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
      if (wish === 'copy' && hasAgentPressed()) event.preventDefault()
      for (const right of BROWSER_PERMISSIONS) if (right === wish) report({ type: 'wants', right })
    },
    true,
  )
  // What the user has copied is not replaced by what a site was pressed for by an agent.
  for (const type of ['copy', 'cut']) {
    addEventListener(type, event => event.isTrusted && hasAgentPressed() && drop(event), true)
  }
  const printHere = location.protocol === 'chrome-extension:' ? holdViewer(report) : print
  answered(({ question, isGranted }) => {
    if (question > 0) dispatchEvent(new CustomEvent(answerEvent(question), { detail: isGranted }))
    // The site has only the wrapped one.
    else if (isGranted) printHere()
  })
}

/** Chromium's viewer of PDF documents prints whenever the page around it says so. The answer lets it. */
function holdViewer(report: (message: SiteReport) => void): () => void {
  let order: MessageEventInit | undefined
  addEventListener(
    'message',
    event => {
      // What is let through comes here again.
      if (!event.isTrusted || String(event.data?.type) !== 'print') return
      event.stopImmediatePropagation()
      const { data, origin, source } = event
      order = { data, origin, source }
      report({ type: 'errand', errand: 'print', question: 0 })
    },
    true,
  )
  return () => dispatchEvent(new MessageEvent('message', order))
}
