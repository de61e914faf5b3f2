/*
 * Finds an agent's action in a table and carries it out on the page. Actions that read answer with
 * an observation; those that change the page answer at most a small hint, such as that a box was
 * already checked, which the caller works into its report. Control is checked before each action
 * begins, and again after many of them, because the user can take over in between. Waiting for a
 * load that an action has started is left to the caller, while select and check settle the page
 * between their own steps.
 */
import {
  BROWSER_ACTIONS,
  type BrowserAction,
  type BrowserAutomationCommand,
  INVALID_COMMAND,
  requireClickOptions,
  requireScrollDistance,
  requireWebAddress,
  STOPPED_DURING,
  STOPPED_HALFWAY,
  UNKNOWN_ACTION,
  USER_IN_CONTROL,
} from '../../domain/browser-automation/browser-command'
import { formatBrowserDiagnostics } from '../../domain/browser-automation/browser-diagnostics'
import { formatBrowserObservation } from '../../domain/browser-automation/browser-observation-format'
import type { PageCommand } from '../../domain/browser-automation/page-command'
import {
  type BrowserPageObservation,
  REFERENCE_EXPIRED,
} from '../../domain/browser-automation/page-observation'
import { errorMessage } from '../../domain/error-message'
import { isPlainRecord } from '../../domain/plain-record'
import { clickInPage, dragInPage, hoverInPage } from './agent-pointer'
import { fillField, pressBrowserCombo, typeText } from './agent-typing'
import { clearBrowserAgentCursor } from './browser-agent-cursor'
import { lookAtBrowserPage } from './browser-look'
import { holdBrowserDiagnostics } from './browser-page-diagnostics'
import type { EvaluatePage } from './browser-page-evaluator'
import { uploadBrowserFiles } from './browser-upload'
import { type DrivenPage, requireActive } from './driven-page'
import { settleBrowserPage } from './settle-browser-page'

type Perform = (
  driven: DrivenPage,
  command: BrowserAutomationCommand,
  evaluate: EvaluatePage,
) => Promise<unknown>

/** Carries out one action. What the ones that change the page answer is only for whoever reports the change. */
export async function performBrowserAction(
  driven: DrivenPage,
  command: unknown,
  evaluate: EvaluatePage,
): Promise<unknown> {
  if (!isPlainRecord(command)) throw new Error(INVALID_COMMAND)
  const { action } = command
  // The test against the known names comes first: a plain lookup would also find inherited members
  // such as "constructor". A known action without an entry, such as "wait", is answered as
  // unknown.
  const perform = isAction(action) && ACTIONS[action]
  if (!perform) throw new Error(UNKNOWN_ACTION)
  requireActive(driven, USER_IN_CONTROL)
  return perform(driven, command, evaluate)
}

function isAction(action: unknown): action is BrowserAction {
  return BROWSER_ACTIONS.some(known => known === action)
}

/** All but "wait", which does nothing to the page. */
const ACTIONS: Partial<Record<BrowserAction, Perform>> = {
  overview: observe,
  inspect: observe,
  look: ({ page, active }, command, evaluate) =>
    lookAtBrowserPage(page, command as PageCommand, evaluate, active),
  async logs({ page }) {
    // Released at once, since the events are read right here from the state that is still at hand.
    const { state, release } = holdBrowserDiagnostics(page)
    release()
    return { observation: formatBrowserDiagnostics(state.events, Date.now()) }
  },
  async handoff(driven) {
    // The pointer is cleared before control is checked again, so it goes even when the handoff is
    // then reported as stopped.
    await clearBrowserAgentCursor(driven.page)
    requireActive(driven, STOPPED_DURING)
    return { handedOff: true }
  },

  async navigate(driven, { url }) {
    await driven.navigation.navigate(requireWebAddress(url))
    // The page may already have been left by now, so a loss of control is reported as halfway and
    // not as nothing done.
    requireActive(driven, STOPPED_HALFWAY)
  },
  async back({ page }) {
    // Checked first, so that the agent gets a reason instead of a command that does nothing. The
    // move itself is not awaited here; the caller waits for the load.
    if (!page.state.back) throw new Error('There is no earlier page.')
    page.go(-1)
  },
  async forward({ page }) {
    if (!page.state.forward) throw new Error('There is no later page.')
    page.go(1)
  },
  reload: async ({ page }) => page.reload(),

  async hover(driven, command, evaluate) {
    await hoverInPage(driven, command, evaluate)
    requireActive(driven, STOPPED_HALFWAY)
  },
  async click(driven, command, evaluate) {
    // Wrong options have to fail before the pointer does anything.
    requireClickOptions(command)
    await clickInPage(driven, command, evaluate)
    requireActive(driven, STOPPED_HALFWAY)
  },
  async key(driven, { key }) {
    await pressBrowserCombo(driven, key)
    requireActive(driven, STOPPED_HALFWAY)
  },
  drag: dragInPage,
  fill: fillField,
  async type(driven, command, evaluate) {
    await typeText(driven, command, evaluate).catch(error => {
      // What the agent repeats without a look may stand there twice.
      requireActive(driven, STOPPED_HALFWAY)
      // Reached only while the agent still has control; otherwise the error for a half-done
      // command takes the place of this one.
      throw error
    })
  },
  select: chooseOption,
  check,
  upload: uploadBrowserFiles,
  scroll(_driven, command, evaluate) {
    // A distance that is not allowed fails here, before the page is asked to move.
    requireScrollDistance(command)
    return evaluate(command as PageCommand)
  },
}

async function observe(
  { navigation }: DrivenPage,
  command: BrowserAutomationCommand,
  evaluate: EvaluatePage,
): Promise<object> {
  const observation = await evaluate<BrowserPageObservation>(command as PageCommand)
  return { observation: formatBrowserObservation(observation, navigation.addressOf(observation)) }
}

/**
 * Works in two rounds. The first prepares the choice, and a native list needs nothing more. For
 * other lists it tells whether they must be pressed open; the second then finds the option, which
 * may be drawn only once the list is open.
 */
async function chooseOption(
  driven: DrivenPage,
  { ref, option }: BrowserAutomationCommand,
  evaluate: EvaluatePage,
): Promise<void> {
  if (typeof option !== 'string') throw new Error('Select option must be text.')
  const choice = { action: 'select-option', ref, option }
  const { native, open } = await evaluate<{ native?: boolean; open?: boolean }>({ ...choice, prepare: true })
  if (native) return
  if (open) await pressAndSettle(driven, ref, evaluate)
  const { ref: chosen, isChosen } = await evaluate<{ ref: string; isChosen: boolean }>(choice)
  // An option that is already chosen is left alone, since a press could take the choice back.
  if (!isChosen) await clickInPage(driven, { ref: chosen }, evaluate)
}

async function pressAndSettle(driven: DrivenPage, ref: unknown, evaluate: EvaluatePage): Promise<void> {
  // Taken before the press, so that settling takes in all that the press sets off.
  const start = Date.now()
  await clickInPage(driven, { ref }, evaluate)
  await settleBrowserPage(driven, evaluate, start)
}

/**
 * Presses at most once and then reads the state again, as a press may lead elsewhere than asked. A
 * "mixed" box that should be unchecked is pressed; if it is then true, the command fails instead
 * of pressing again.
 */
async function check(
  driven: DrivenPage,
  { ref, checked }: BrowserAutomationCommand,
  evaluate: EvaluatePage,
): Promise<object> {
  if (typeof checked !== 'boolean') throw new Error('Checked must be a boolean.')
  const read = () => evaluate<boolean | 'mixed'>({ action: 'check-state', ref })
  // Pressing a box that already stands as asked would turn it over.
  if ((await read()) === checked) return { already: true }
  await pressAndSettle(driven, ref, evaluate)
  const state = await read().catch(error => {
    // Many lists are drawn anew, or hide what is done. The changes tell the rest.
    if (errorMessage(error) === REFERENCE_EXPIRED) return 'gone'
    throw error
  })
  if (state === 'gone') return { gone: true }
  if (state !== checked) throw new Error(`Checkbox did not change to checked=${checked}.`)
  // Empty, because the press has worked and there is nothing to add to the reported changes.
  return {}
}
