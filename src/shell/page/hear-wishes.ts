import { BROWSER_PERMISSIONS, type BrowserPermission } from '../../domain/browser/site-info'
import type { On } from '../subscription'
import { drop, hasAgentPressed } from './held-keys'
import type { CoveringErrand } from './site-gate'
import { answerEvent, HEARING_EVENT, PRINT_QUESTION, type SiteReport, WISH_EVENT } from './site-report'
import { spendAgentsPress, spendPress } from './spend-press'

/** What a site wants to use is told of again after this time. */
const REST_MS = 1000

export interface ErrandAnswer {
  errand: CoveringErrand
  question: number
  isGranted: boolean
}

/**
 * Tells the shell what the site's own world asks for, and takes the answers back. A site can ask without end, and the
 * window would get to nothing else. So the shell hears of an errand only when it has answered the last one.
 */
export function hearWishes(report: (message: SiteReport) => void, answered: On<ErrandAnswer>): void {
  /** Errands that the shell knows of, with the latest question that has come since. */
  const open = new Map<CoveringErrand, number | undefined>()
  const told = new Set<BrowserPermission>()
  const isViewer = location.protocol === 'chrome-extension:'
  const answer = (question: number | undefined, isGranted: boolean) =>
    question && dispatchEvent(new CustomEvent(answerEvent(question), { detail: isGranted }))
  const ask = (errand: CoveringErrand, question: number) => {
    if (open.has(errand)) {
      answer(open.get(errand), false)
      open.set(errand, question)
    } else {
      open.set(errand, undefined)
      report({ type: 'errand', errand, question, heldMs: isViewer ? loadMs() : 0 })
    }
  }
  const tell = (right: BrowserPermission) => {
    if (told.has(right)) return
    told.add(right)
    setTimeout(() => told.delete(right), REST_MS)
    report({ type: 'wants', right })
  }
  addEventListener(
    WISH_EVENT,
    event => {
      event.stopImmediatePropagation()
      const [wish, question] = String((event as CustomEvent).detail).split(' ')
      if (wish === 'print' || wish === 'security-key') ask(wish, Number(question ?? 0))
      if (wish === 'full-screen') spendPress()
      if (wish === 'other-page') spendAgentsPress()
      // The site may copy by itself, and acts for its user. All else is taken over.
      if ((wish !== 'copy' && wish !== 'act') || hasAgentPressed()) event.preventDefault()
      for (const right of BROWSER_PERMISSIONS) if (right === wish) tell(right)
    },
    true,
  )
  // What the user has copied is not replaced by what a site was pressed for by an agent.
  for (const type of ['copy', 'cut']) {
    addEventListener(type, event => event.isTrusted && hasAgentPressed() && drop(event), true)
  }
  /** The site has done already what it does before it is printed. */
  let isPrepared = false
  for (const type of ['beforeprint', 'afterprint']) {
    addEventListener(
      type,
      event => {
        const isBefore = type === 'beforeprint'
        if (isBefore && event.isTrusted && isPrepared) event.stopImmediatePropagation()
        // When it may not print after all, that is over, too.
        isPrepared = isBefore && (event as CustomEvent).detail === PRINT_QUESTION
      },
      true,
    )
  }
  const printHere = isViewer ? holdViewer(() => ask('print', 0)) : print
  answered(({ errand, question, isGranted }) => {
    const next = open.get(errand)
    open.delete(errand)
    if (next !== undefined) ask(errand, next)
    if (question > 0) answer(question, isGranted)
    // The site has only the wrapped one.
    else if (isGranted) printHere()
  })
  dispatchEvent(new CustomEvent(HEARING_EVENT))
}

/** The viewer hears what the page around it says only when it has been loaded, which a busy computer takes long for. */
function loadMs(): number {
  const [load] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[]
  return load!.loadEventStart
}

/** Chromium's viewer of PDF documents prints whenever the page around it says so. The answer lets it. */
function holdViewer(ask: () => void): () => void {
  let order: MessageEventInit | undefined
  addEventListener(
    'message',
    event => {
      // What is let through comes here again.
      if (!event.isTrusted || String(event.data?.type) !== 'print') return
      event.stopImmediatePropagation()
      const { data, origin, source } = event
      order = { data, origin, source }
      ask()
    },
    true,
  )
  return () => dispatchEvent(new MessageEvent('message', order))
}
