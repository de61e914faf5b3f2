import { setTimeout as sleep } from 'node:timers/promises'
import {
  type BrowserAutomationCommand,
  CONTROL_STOPPED,
  linesForField,
  requireTypedText,
  STOPPED_DURING,
  STOPPED_HALFWAY,
} from '../../domain/browser-automation/browser-command'
import {
  type BrowserKeyEvent,
  browserCharacterEvents,
  browserComboEvents,
  browserKeyEvents,
} from '../../domain/browser-automation/browser-keys'
import type { Point } from '../../domain/browser-automation/frame-offset'
import type { PageNavigated, PageSettleState } from '../../domain/browser-automation/page-observation'
import { pageTools } from '../../shell/browser-pages'
import type { PageInput } from '../../shell/page-tools'
import { moveBrowserAgentCursor, showBrowserAgentCursor } from './browser-agent-cursor'
import type { EvaluatePage } from './browser-page-evaluator'
import { type DrivenPage, requireActive } from './driven-page'
import { POLL_MS } from './settle-browser-page'

/** The user's keyboard is lent for as many keys of a long text, and then free for a moment. */
const KEYS_AT_ONCE = 10
/** Fields for codes, dates and the like lead on to the next one by themselves, and take a moment for that. */
const MOST_SINGLE_KEYS = 16
const LINES_AT_ONCE = 20
/** Each line that is typed into an editor takes it longer than the one before. */
const MOST_TYPED_LINES = 100
const PASTE_LIMIT_MS = 1000
/** Some editors put back the selection that they know, shortly after they have got the focus. */
const EDITOR_FOCUS_MS = 50
const TYPE_KEYS_DELAY_MS = 25
const SELECT_ALL = browserComboEvents(process.platform === 'darwin' ? 'Meta+a' : 'Control+a')
/** Editors see by Enter itself that Shift is held. Shift's own events would nearly double the time of a long text. */
const LINE_BREAK = browserComboEvents('Shift+Enter').filter(({ key }) => key === 'Enter')

export async function pressBrowserCombo(driven: DrivenPage, combination: unknown): Promise<void> {
  const events = browserComboEvents(combination)
  requireActive(driven, CONTROL_STOPPED)
  await press(driven, events)
}

/** Replaces what a field holds. */
export async function fillField(
  driven: DrivenPage,
  command: BrowserAutomationCommand,
  evaluate: EvaluatePage,
): Promise<void> {
  const { page, active } = driven
  const { ref, text } = command
  const { multiline, ...centre } = await evaluate<Point & { multiline: boolean }>({
    action: 'fill',
    ref,
    prepare: true,
  })
  const lines = linesForField(text, multiline)
  await moveBrowserAgentCursor(page, centre, active)
  requireActive(driven, CONTROL_STOPPED)
  const { done } = await evaluate<{ done: boolean }>({ action: 'fill', ref, text: lines.join('\n') })
  if (!done) {
    await sleep(EDITOR_FOCUS_MS)
    requireActive(driven, CONTROL_STOPPED)
    const { selected } = await evaluate<{ selected: boolean }>({ action: 'fill', ref, text })
    if (!selected) await press(driven, SELECT_ALL)
    if (text === '') await press(driven, browserKeyEvents('Delete'))
    else await writeInEditor(driven, ref, lines, evaluate, async () => {})
  }
  await showBrowserAgentCursor(page, centre, 'fill')
  requireActive(driven, STOPPED_DURING)
}

/** Types into the field that has the focus. */
export async function typeText(
  driven: DrivenPage,
  command: BrowserAutomationCommand,
  evaluate: EvaluatePage,
): Promise<void> {
  const findField = () => evaluate<{ ref: string; multiline: boolean }>({ action: 'type-target' })
  const { ref, multiline } = await findField()
  const lines = requireTypedText(command, multiline)
  const text = lines.join('\n')
  if (!command.keys) {
    const { done } = await evaluate<{ done: boolean }>({ action: 'insert', ref, text })
    if (done) return
    await writeInEditor(driven, ref, lines, evaluate, findField)
    return
  }
  const atOnce = text.length > MOST_SINGLE_KEYS ? KEYS_AT_ONCE : 1
  for (const characters of partsOf([...text], atOnce)) {
    requireActive(driven, STOPPED_HALFWAY)
    await findField()
    const events = characters.map(character =>
      character === '\n' ? LINE_BREAK : browserCharacterEvents(character),
    )
    await press(driven, events.flat())
    await sleep(TYPE_KEYS_DELAY_MS)
  }
}

/** Lines that are typed one by one get indentations and brackets from many editors, beside their own. */
async function writeInEditor(
  driven: DrivenPage,
  ref: unknown,
  lines: readonly string[],
  evaluate: EvaluatePage,
  beforePart: () => Promise<unknown>,
): Promise<void> {
  if (lines.length > 1 && (await pasteText(driven, ref, lines.join('\n'), evaluate))) return
  if (lines.length > MOST_TYPED_LINES) {
    throw new Error(`The field takes no long text at once. Type up to ${MOST_TYPED_LINES} lines at a time.`)
  }
  await typeLines(driven, lines, beforePart)
}

/** False where the text is still to be typed. Some editors take no pasted one, and say nothing. */
async function pasteText(
  driven: DrivenPage,
  ref: unknown,
  text: string,
  evaluate: EvaluatePage,
): Promise<boolean> {
  const changeCount = async () => {
    const state = await evaluate<PageSettleState | PageNavigated>({ action: 'settle' })
    return 'navigated' in state ? Number.POSITIVE_INFINITY : state.mutations
  }
  const earlier = await changeCount()
  const { taken } = await evaluate<{ taken: boolean }>({ action: 'paste', ref, text })
  if (!taken) return false
  for (const end = Date.now() + PASTE_LIMIT_MS; (await changeCount()) === earlier; await sleep(POLL_MS)) {
    requireActive(driven, STOPPED_HALFWAY)
    if (Date.now() > end) return false
  }
  return true
}

/** Editors put a text in themselves, and take line breaks only as keys. */
async function typeLines(
  driven: DrivenPage,
  lines: readonly string[],
  beforePart: () => Promise<unknown>,
): Promise<void> {
  const inputs = lines.map((text, index): PageInput[] => [
    ...(index > 0 ? inputOf(LINE_BREAK) : []),
    ...(text === '' ? [] : [['Input.insertText', { text }] as const]),
  ])
  for (const part of partsOf(inputs, LINES_AT_ONCE)) {
    requireActive(driven, STOPPED_HALFWAY)
    await beforePart()
    const events = part.flat()
    if (events.length > 0) await pageTools(driven.page).input(...events)
  }
}

function press({ page }: DrivenPage, events: readonly BrowserKeyEvent[]): Promise<void> {
  return pageTools(page).input(...inputOf(events))
}

function inputOf(events: readonly BrowserKeyEvent[]): PageInput[] {
  return events.map(event => ['Input.dispatchKeyEvent', { ...event }])
}

function partsOf<Item>(items: readonly Item[], length: number): Item[][] {
  return Array.from({ length: Math.ceil(items.length / length) }, (_, index) =>
    items.slice(index * length, (index + 1) * length),
  )
}
