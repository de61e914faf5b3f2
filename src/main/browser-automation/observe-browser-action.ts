/*
 * Turns one agent command into a text report. Commands outside MUTATING_ACTIONS go straight to
 * performBrowserAction. For the others, listeners and diagnostics are set up first, then the page
 * is armed with a baseline, the action or wait runs, the page settles, and the difference from the
 * baseline becomes the report. Where a new document has come there is nothing to compare, so its
 * overview is given instead. Baseline and pictures have to be taken before the action, and the
 * diff after settling. The texts in lastTexts outlive a command, so that a later document can be
 * compared with what was read before it.
 */
import { setTimeout as sleep } from 'node:timers/promises'
import type { BrowserActionResult } from '../../domain/browser-automation/automation-relay'
import {
  type BrowserAutomationCommand,
  type BrowserWait,
  MUTATING_ACTIONS,
  pointTarget,
  readBrowserWait,
  STOPPED_DURING,
  USER_IN_CONTROL,
  WAYS_ON,
} from '../../domain/browser-automation/browser-command'
import { inlineProblems } from '../../domain/browser-automation/browser-diagnostics'
import {
  browserChanges,
  formatBrowserChanges,
  formatBrowserObservation,
  formatBrowserTarget,
  isOnlyFocus,
  textLines,
} from '../../domain/browser-automation/browser-observation-format'
import { newTexts } from '../../domain/browser-automation/new-texts'
import { OTHER_FOCUS, type PageCommand } from '../../domain/browser-automation/page-command'
import type {
  BrowserElementDescriptor,
  BrowserPageDiff,
  BrowserPageObservation,
  PageNavigated,
  PageSettleState,
} from '../../domain/browser-automation/page-observation'
import { actionLine } from '../../domain/browser-automation/reported-action'
import { fieldsOf, isPlainRecord } from '../../domain/plain-record'
import { quoted } from '../../domain/prompts/quoted'
import { shellArgument } from '../../domain/terminals/shell-argument'
import type { BrowserPage } from '../../shell/browser-page'
import { pageTools } from '../../shell/browser-pages'
import { holdBrowserDiagnostics, type RequestsOfPage } from './browser-page-diagnostics'
import { createBrowserPageEvaluator, type EvaluatePage } from './browser-page-evaluator'
import { type DrivenPage, requireActive } from './driven-page'
import { noteHeard, requireHeard, requireOwnLead } from './heard-document'
import { performBrowserAction } from './perform-browser-action'
import {
  NAVIGATION_WAIT_MS,
  POLL_MS,
  SETTLE_MAX_MS,
  SETTLE_QUIET_MS,
  settleBrowserPage,
  untilLoaded,
} from './settle-browser-page'
import { withinLimit } from './within-limit'

const STILL_LOADING = 'still loading; wait for idle or observe again before relying on this result'
const SHORT_LIMIT_MS = 2000

/** What a reader saw of each page before an agent's last command. */
const lastTexts = new WeakMap<BrowserPage, readonly string[]>()

/** Runs a command. What can change the page is reported as the difference that it has made. */
export async function observeBrowserAction(
  driven: DrivenPage,
  command: unknown,
): Promise<BrowserActionResult> {
  const evaluate = withLimits(createBrowserPageEvaluator(driven.page, driven.active))
  // A command that is no plain record also goes this way, and performBrowserAction rejects it.
  if (!isPlainRecord(command) || !MUTATING_ACTIONS.includes(command.action)) {
    const result = (await performBrowserAction(driven, command, evaluate)) as BrowserActionResult
    // Reading the logs shows nothing of the page itself, so it must not lift a refusal or count as
    // having seen the present document.
    if ('observation' in result && fieldsOf(command).action !== 'logs') noteHeard(driven)
    return result
  }
  requireActive(driven, USER_IN_CONTROL)
  await requireHeard(driven, command, evaluate)
  driven.navigation.takeLead()
  // Held before the action, so that what the action sets off is recorded. The finally block below
  // has to release it.
  const problems = holdBrowserDiagnostics(driven.page)
  let hasLeft = false
  const stopFollowing = driven.page.events(event => {
    if (event.type === 'load') hasLeft = true
  })
  const opened: { page: BrowserPage; url: string }[] = []
  const stopPopups = driven.page.events(event => event.type === 'popup' && opened.push(event))
  try {
    // Marks where this command's problems begin: with 7 here, since(7) gives event 8 and later
    // ones.
    const start = problems.state.sequence
    // The event lines are passed as a function because popups, downloads and problems are complete
    // only once the page has settled. Calling it takes the downloads out of driven.downloads, so
    // each path through the report may call it only once.
    const report = await observedReport(
      driven,
      command,
      evaluate,
      () => hasLeft,
      problems,
      () => [
        ...opened.map(({ page, url }) => openedLine(page.state.url || url)),
        ...driven.downloads.splice(0).map(({ line }) => line),
        ...inlineProblems(problems.state.since(start)),
      ],
    )
    // Not reached when the command fails: what the agent has heard of then stays as it was, unless
    // a refusal has noted it.
    noteHeard(driven)
    return { observation: report }
  } finally {
    stopFollowing()
    stopPopups()
    problems.release()
    if (!driven.page.state.gone) {
      // Runs after failures too. Its own failure is swallowed, since an error thrown in a finally
      // block would replace the report or the real error, and the limit keeps a busy page from
      // holding up the answer.
      await withinLimit(evaluate({ action: 'disarm' }), SHORT_LIMIT_MS).catch(() => {})
    }
  }
}

async function observedReport(
  driven: DrivenPage,
  command: BrowserAutomationCommand,
  evaluate: EvaluatePage,
  hasLeft: () => boolean,
  { isAsking, isSending }: RequestsOfPage,
  eventLines: () => string[],
): Promise<string> {
  const { action } = command
  // Taken before arming, so that requests and settling are judged from before the action.
  const start = Date.now()
  const { addressOf } = driven.navigation
  const wait = action === 'wait' ? readBrowserWait(command) : undefined
  if (action === 'type') await evaluate({ action: 'type-target' })
  const isPoint = (action === 'hover' || action === 'click') && pointTarget(command)
  // A bare point names no element, so the page is asked first what lies there. The ref it answers
  // is then armed and named in the report like any other.
  const found = isPoint
    ? await evaluate<{ ref: string; target: BrowserElementDescriptor; region?: string }>({
        ...command,
        action: 'point',
      })
    : undefined

  const ref = found?.ref ?? command.ref
  // Not awaited here, so that baselineOrRescue can put a shorter limit on it while the picture is
  // taken alongside.
  const arming = evaluate<BrowserPageObservation>({
    action: 'arm',
    ref,
    allowGone: wait?.for === 'gone',
    // What is waited for has often come before the agent asks.
    sinceTold: wait !== undefined,
  })
  // Both have to be finished before the action. Only the ways on may continue without a baseline;
  // for other commands a failed arming ends the command here.
  const [baseline] = await Promise.all([
    WAYS_ON.includes(action) ? baselineOrRescue(driven, arming) : arming,
    driven.sights.keep(),
  ])
  if (baseline && !wait && !WAYS_ON.includes(action)) requireOwnLead(driven, baseline)
  // A list may show another entry where the focus stands, and the agent may mean another element.
  if (action === 'key' || action === 'type') {
    // The focus has to fit the element that is meant. With nothing in focus, a command that names
    // an element fails, while one without a ref goes on.
    if (baseline?.focus) await evaluate({ action: 'require-focus', ref: baseline.focus.ref, meant: ref })
    else if (ref !== undefined) throw new Error(OTHER_FOCUS)
  }
  // A baseline marked as new is not compared with: the diff is skipped, a wait for navigation is
  // already fulfilled, and lastTexts keeps the texts from before.
  const isNew = baseline?.isNew === true
  if (baseline?.texts && !isNew) lastTexts.set(driven.page, baseline.texts)
  const target = baseline?.elements.find(element => element.ref === ref) ?? found?.target
  // Empty parts are dropped when the line is put together. A click at 10.6,20.2 begins with "at
  // 11,20 on".
  const name = [
    isPoint ? `at ${Math.round(Number(command.x))},${Math.round(Number(command.y))} on` : '',
    target ? formatBrowserTarget(target) : '',
    target?.region ? `(${target.region})` : '',
  ]

  const result = wait
    ? await waitInPage(driven, command, wait, evaluate, () => hasLeft() || isNew, { isAsking, isSending })
    : await performBrowserAction(driven, command, evaluate)

  // One deadline for both waits below, so that a load which begins late gets only the time that is
  // left.
  const end = Date.now() + NAVIGATION_WAIT_MS
  await untilLoaded(driven, end)
  // A field only takes the focus.
  const isPressed =
    (action === 'click' || action === 'drag') && target?.valueLength === undefined && !target?.editable
  // Enter presses what has the focus, or sends the form.
  const isSent = isPressed || (action === 'key' && command.key === 'Enter')
  // A wait for idle has already seen the page settle, so it is not done a second time.
  const isStillLoading =
    wait?.for === 'idle' ? false : await settleBrowserPage(driven, evaluate, start, isSent)
  // It may have begun only now.
  await untilLoaded(driven, end)
  // Without a usable baseline the result is treated like a navigation, which leads to a full
  // overview.
  const diff =
    baseline && !isNew
      ? await evaluate<BrowserPageDiff | PageNavigated>({
          action: 'diff',
          text: action === 'fill' ? command.text : undefined,
        })
      : { navigated: true as const }
  const overview = async () => {
    const observation = await evaluate<BrowserPageObservation>({ action: 'overview' })
    const address = addressOf(observation)
    return { address, text: formatBrowserObservation(observation, address), texts: observation.texts ?? [] }
  }

  // Whoever sees nothing happen may press a second time, and what stands there already may be taken back.
  const isAwaited = wait ? wait.for === 'idle' && isSending(0) : isAsking(start)
  // After a wait for a text, for example, open requests alone give no warning: the agent has what
  // it waited for.
  const loading = isStillLoading || isAwaited ? [STILL_LOADING] : []
  const firstLine = actionLine(command, name.filter(Boolean).join(' '), target, result)
  // Here the action's own line is left out, except for an upload, whose outcome the new document
  // may not show.
  if ('navigated' in diff) {
    const uploaded = action === 'upload' ? [firstLine] : []
    const { address, text, texts } = await overview()
    // Most servers answer a form with another document, and refuse it there in plain words.
    const news = WAYS_ON.includes(action) ? [] : newTexts(lastTexts.get(driven.page) ?? [], texts)
    return [
      ...uploaded,
      `navigated → ${quoted(address)}`,
      text,
      ...textLines(text, news),
      ...eventLines(),
      ...loading,
    ].join('\n')
  }
  const [addressBefore, address] = [addressOf(diff.before), addressOf(diff.after)]
  // Lines that begin with "! " go last, after opened tabs, downloads and the page's own events.
  const [downloads, problems] = partition(eventLines(), line => !line.startsWith('! '))
  const events = [...downloads, ...(diff.events ?? []), ...problems]
  const changes = browserChanges(diff, addressBefore, address, events)
  // What has the focus looks different for that, save for what has been pressed.
  const isSilent = changes.length === 0 || (isPressed && isOnlyFocus(changes))
  // Pictures are compared only when the diff has nothing to tell, as this costs a look at the page
  // and sometimes a second one after a pause.
  const seen = isSilent ? await driven.sights.change(hasCaret(diff)) : undefined
  // A changed address within the same document often means other content, so the overview is added
  // to the changes.
  return [
    formatBrowserChanges(firstLine, changes, seen),
    ...textLines('', diff.meanwhile, 'had come before'),
    ...loading,
    ...(address === addressBefore ? [] : [(await overview()).text]),
  ].join('\n')
}

/**
 * Looks at the focus before and after, since a caret in either picture can make them differ.
 */
function hasCaret({ before, after }: BrowserPageDiff): boolean {
  return [before.focus, after.focus].some(
    focus => focus && (focus.editable || ['input', 'textarea'].includes(focus.tag)),
  )
}

/** A tab that a page has opened is the user's. An agent may run the command as it stands, and the page has made the address. */
function openedLine(url: string): string {
  return `opened a tab for the user: ${quoted(url)}; to go there yourself: quilfen browser navigate --url ${shellArgument(url)}`
}

/** Ends an endless script: Chromium would wait for it before it shows the next document. */
async function baselineOrRescue(
  { page }: DrivenPage,
  arming: Promise<BrowserPageObservation>,
): Promise<BrowserPageObservation | undefined> {
  // Any failure of the arming ends here, not just the time limit. The caller goes on without a
  // baseline, so the way on is still taken.
  try {
    return await withinLimit(arming, SHORT_LIMIT_MS)
  } catch {
    pageTools(page)
      .send('Runtime.terminateExecution')
      .catch(() => {})
    return undefined
  }
}

/**
 * Keeps the order in both halves. The test runs twice for each item, so it must have no side
 * effects.
 */
function partition<Item>(items: readonly Item[], passes: (item: Item) => boolean): [Item[], Item[]] {
  return [items.filter(passes), items.filter(item => !passes(item))]
}

function withLimits(evaluate: EvaluatePage): EvaluatePage {
  return <Value>(command: PageCommand) => withinLimit(evaluate<Value>(command))
}

/**
 * Looks first and checks the time afterwards, so even a timeout of 0 gets one look, and a
 * condition that is met late still counts. The wait can therefore last longer than its timeout by
 * a look and a pause.
 */
async function waitInPage(
  driven: DrivenPage,
  { text, ref }: BrowserAutomationCommand,
  wait: BrowserWait,
  evaluate: EvaluatePage,
  hasLeft: () => boolean,
  { isAsking, isSending }: RequestsOfPage,
): Promise<void> {
  const start = Date.now()
  const holds = async (): Promise<boolean> => {
    switch (wait.for) {
      case 'download':
        // A download that was done before the wait began counts too, as long as no report has
        // taken it from the list.
        return driven.downloads.some(({ done }) => done)
      case 'navigation':
        return hasLeft() || evaluate({ action: 'wait-condition', for: 'navigation' })
      case 'idle': {
        const state = await evaluate<PageSettleState | PageNavigated>({ action: 'settle' })
        if ('navigated' in state) return true
        const now = Date.now()
        // Some pages always ask for news, and others are never answered.
        if (isAsking(now - NAVIGATION_WAIT_MS, start)) return false
        if (isSending(0) && now - start < NAVIGATION_WAIT_MS) return false
        // Quiet is counted from the later of the wait's start and the last mutation: with a start
        // at 1000 and a mutation at 400, it counts from 1000. A page that never rests passes after
        // SETTLE_MAX_MS.
        return now - Math.max(start, state.lastMutation) >= SETTLE_QUIET_MS || now - start >= SETTLE_MAX_MS
      }
      case 'text':
      case 'gone':
        return evaluate({ action: 'wait-condition', for: wait.for, text, ref })
    }
  }
  for (;;) {
    requireActive(driven, STOPPED_DURING)
    // The pause lasts as long as the look did, but at least POLL_MS: after a look of 900 ms, it is
    // 900 ms if POLL_MS is smaller.
    const roundStart = Date.now()
    if (await holds()) return
    const now = Date.now()
    if (now >= start + wait.timeoutMs) {
      throw new Error(`Timed out after ${wait.timeoutMs}ms waiting for ${wait.subject}`)
    }
    // A large page has to be usable between two looks at all of it.
    await sleepWhileActive(driven, Math.max(POLL_MS, now - roundStart))
  }
}

async function sleepWhileActive(driven: DrivenPage, milliseconds: number): Promise<void> {
  // Sleeps in short pieces, so that a loss of control ends the wait after about one POLL_MS and
  // not after the whole pause.
  for (const end = Date.now() + milliseconds; Date.now() < end; ) {
    requireActive(driven, STOPPED_DURING)
    await sleep(Math.min(POLL_MS, end - Date.now()))
  }
}
