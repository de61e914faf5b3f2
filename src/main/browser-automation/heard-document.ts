import {
  type BrowserAutomationCommand,
  pointTarget,
  WAYS_ON,
} from '../../domain/browser-automation/browser-command'
import { formatBrowserTarget } from '../../domain/browser-automation/browser-observation-format'
import type { BrowserPageObservation } from '../../domain/browser-automation/page-observation'
import { quoted } from '../../domain/prompts/quoted'
import type { EvaluatePage } from './browser-page-evaluator'
import type { DrivenPage, HeardDocument } from './driven-page'
import { answeredDocument } from './evaluate-top-document'

export function noteHeard(driven: DrivenPage): void {
  Object.assign(driven.heard, shownIn(driven))
}

/** Agents call several tools at once, and the rest comes also when the first is refused. So it is, until they look. */
function refuse(driven: DrivenPage, sentence: string): never {
  noteHeard(driven)
  driven.heard.refusal = sentence
  throw new Error(sentence)
}

/**
 * What names no element is meant for the page that the agent has heard of last. That may have gone on by itself, or the
 * user may have connected another one.
 */
export async function requireHeard(
  driven: DrivenPage,
  command: BrowserAutomationCommand,
  evaluate: EvaluatePage,
): Promise<void> {
  const { browserId, heard, page } = driven
  const isWayOn = WAYS_ON.includes(command.action)
  if (heard.refusal && !isWayOn) throw new Error(heard.refusal)
  if (heard.browserId === undefined || !(isWayOn || isAimless(command))) return
  if (heard.browserId === browserId) {
    if (isWayOn) return
    await evaluate({ action: 'viewport' })
    const { document, address } = shownIn(driven)
    // Some pages load themselves anew every few seconds, and others only change their address.
    if (document === heard.document || address === heard.address) return
  }
  refuse(
    driven,
    `Another page has come: ${quoted(page.state.url)}. Nothing was done there. Inspect it before you go on.`,
  )
}

/**
 * Many sites show the next record in the same document, with the same buttons. Only what the agent itself has led to is
 * meant, so it is told when there is something new to read. And what the user has corrected must not be replaced unseen.
 */
export function requireOwnLead(
  driven: DrivenPage,
  { elements, meanwhile = [] }: BrowserPageObservation,
): void {
  const { browserId, heard, page } = driven
  if (heard.browserId !== browserId) return
  const changed = elements.filter(({ hasOtherValue }) => heard.isReturned && hasOtherValue)
  if (changed.length > 0) {
    const names = changed.map(formatBrowserTarget).join(', ')
    refuse(
      driven,
      `The user has had the page, and since you saw it this holds something else: ${names}. Nothing was done. Inspect it before you go on.`,
    )
  }
  const isLedOn = heard.isReturned || pathOf(heard.address) !== pathOf(page.state.url)
  if (!isLedOn || meanwhile.length === 0) return
  refuse(driven, 'The page has been led on since you saw it. Nothing was done. Inspect it before you go on.')
}

function pathOf(address = ''): string {
  return address.replace(/[?#].*/s, '')
}

function shownIn({ page, browserId }: DrivenPage): HeardDocument {
  const address = page.state.url.replace(/#.*/s, '')
  return { browserId, document: answeredDocument(page), address, isReturned: false, refusal: '' }
}

function isAimless(command: BrowserAutomationCommand): boolean {
  const { action } = command
  return (
    action === 'key' ||
    action === 'type' ||
    (['click', 'hover'].includes(String(action)) && pointTarget(command))
  )
}
