import { type BrowserAutomationCommand, pointTarget } from '../../domain/browser-automation/browser-command'
import { quoted } from '../../domain/prompts/quoted'
import type { EvaluatePage } from './browser-page-evaluator'
import type { DrivenPage, HeardDocument } from './driven-page'
import { answeredDocument } from './evaluate-top-document'

/** These lead away from whatever stands in their tab. */
const WAYS_ON: unknown[] = ['navigate', 'reload', 'back', 'forward']

export function noteHeard(driven: DrivenPage): void {
  Object.assign(driven.heard, shownIn(driven))
}

/**
 * What names no element is meant for the page that the agent has heard of last. That may have gone on by itself, or the
 * user may have connected another one. The agent is told once, and can mean the new page from then on.
 */
export async function requireHeard(
  driven: DrivenPage,
  command: BrowserAutomationCommand,
  evaluate: EvaluatePage,
): Promise<void> {
  const { browserId, heard, page } = driven
  const isWayOn = WAYS_ON.includes(command.action)
  if (heard.browserId === undefined || !(isWayOn || isAimless(command))) return
  if (heard.browserId === browserId) {
    if (isWayOn) return
    await evaluate({ action: 'viewport' })
    const { document, address } = shownIn(driven)
    // Some pages load themselves anew every few seconds, and others only change their address.
    if (document === heard.document || address === heard.address) return
  }
  noteHeard(driven)
  throw new Error(
    `Another page has come: ${quoted(page.state.url)}. Nothing was done there. Inspect it before you go on.`,
  )
}

function shownIn({ page, browserId }: DrivenPage): HeardDocument {
  return { browserId, document: answeredDocument(page), address: page.state.url.replace(/#.*/s, '') }
}

function isAimless(command: BrowserAutomationCommand): boolean {
  const { action } = command
  return (
    action === 'key' ||
    action === 'type' ||
    (['click', 'hover'].includes(String(action)) && pointTarget(command))
  )
}
