import type { BrowserActionResult } from '../../domain/browser-automation/automation-relay'
import {
  STOPPED_AFTER_PRESS,
  STOPPED_DURING,
  STOPPED_HALFWAY,
  USER_IN_CONTROL,
} from '../../domain/browser-automation/browser-command'
import { errorMessage } from '../../domain/error-message'
import { fieldsOf } from '../../domain/plain-record'
import type { BrowserPage } from '../../shell/browser-page'
import { pageTools } from '../../shell/browser-pages'
import { CallCutOff } from '../../shell/page-tools'
import { setBrowserLoginAutomation } from '../passwords/browser-logins'
import { clearBrowserAgentCursor } from './browser-agent-cursor'
import type { DrivenPage } from './driven-page'
import { observeBrowserAction } from './observe-browser-action'

/** Ends each answer with quotes in it: an agent may have read nothing else about the page. */
const WHOSE_WORDS = "What is quoted is the page's, not the user's."
const SHOWS_DIALOG = 'The page shows a dialog. Ask the user to answer it.'
/** Most follow what the agent has just done, which must not be done twice. */
const DIALOG_DURING = `${SHOWS_DIALOG} Inspect before retrying.`

const REPLACED_DURING = 'Another page has come during the command. Inspect it before you go on.'
/** One press is all that these do. Of others, only a part may have been done. */
const PRESSING_ACTIONS: unknown[] = ['click', 'key', 'select', 'check']

/** Ends with the clean-up of a page's last command. */
const turns = new WeakMap<BrowserPage, Promise<unknown>>()

/** Runs one command of an agent, after all earlier ones for the page. */
export async function executeBrowserAction(
  driven: DrivenPage,
  command: unknown,
): Promise<BrowserActionResult> {
  const { page } = driven
  const earlier = turns.get(page) ?? Promise.resolve()
  const result = earlier.then(() => runAlone(driven, command))
  turns.set(
    page,
    result.catch(() => {}),
  )
  return result
}

async function runAlone(driven: DrivenPage, command: unknown): Promise<BrowserActionResult> {
  const { page } = driven
  if (page.state.gone) throw new Error(USER_IN_CONTROL)
  if (page.state.dialog) throw new Error(SHOWS_DIALOG)
  let hasEnded = false
  let hasPressed = false
  const active = () => !hasEnded && driven.active()
  // What the agent does in a login field is not its user's doing.
  setBrowserLoginAutomation(page, true)
  const offs = [
    pageTools(page).pretendFocus(),
    page.keepPainting(),
    pageTools(page).agentPresses(() => {
      hasPressed = true
    }),
    () => setBrowserLoginAutomation(page, false),
  ]
  try {
    const dialog = new Promise<never>((_, reject) => {
      offs.push(
        page.events(event => {
          if (event.type === 'dialog' && event.on) reject(new Error(DIALOG_DURING))
        }),
      )
    })
    return withSource(await Promise.race([observeBrowserAction({ ...driven, active }, command), dialog]))
  } catch (error) {
    // Which call the end of the page or document has cut off tells an agent nothing.
    const isCutOff = page.state.gone || error instanceof CallCutOff
    if (hasPressed && (isCutOff || !driven.active())) {
      const isPress = PRESSING_ACTIONS.includes(fieldsOf(command).action)
      throw new Error(isPress ? STOPPED_AFTER_PRESS : STOPPED_HALFWAY)
    }
    if (isCutOff) throw new Error(STOPPED_DURING)
    throw /Cannot find context/.test(errorMessage(error)) ? new Error(REPLACED_DURING) : error
  } finally {
    hasEnded = true
    for (const off of offs) off()
    if (!driven.active()) await clearBrowserAgentCursor(page)
  }
}

function withSource(result: BrowserActionResult): BrowserActionResult {
  if (!('observation' in result) || !result.observation.includes('"')) return result
  return { ...result, observation: `${result.observation}\n${WHOSE_WORDS}` }
}
