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
import { pageTools } from '../../shell/browser-pages'
import type { PageInput } from '../../shell/page-tools'
import { moveBrowserAgentCursor, showBrowserAgentCursor } from './browser-agent-cursor'
import type { EvaluatePage } from './browser-page-evaluator'
import { type DrivenPage, requireActive } from './driven-page'

/** The user's keyboard is lent for as many, and then free for a moment. */
const KEYS_AT_ONCE = 10
const LINES_AT_ONCE = 20
const TYPE_KEYS_DELAY_MS = 25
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
    if (text === '') await press(driven, browserKeyEvents('Delete'))
    await typeLines(driven, lines, STOPPED_HALFWAY, async () => {})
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
    if (!done) await typeLines(driven, lines, CONTROL_STOPPED, findField)
    return
  }
  for (const characters of partsOf([...text], KEYS_AT_ONCE)) {
    requireActive(driven, CONTROL_STOPPED)
    await findField()
    const events = characters.map(character =>
      character === '\n' ? LINE_BREAK : browserCharacterEvents(character),
    )
    await press(driven, events.flat())
    await sleep(TYPE_KEYS_DELAY_MS)
  }
}

/** Editors put a text in themselves, and take line breaks only as keys. */
async function typeLines(
  driven: DrivenPage,
  lines: readonly string[],
  stopped: string,
  beforePart: () => Promise<unknown>,
): Promise<void> {
  const inputs = lines.map((text, index): PageInput[] => [
    ...(index > 0 ? inputOf(LINE_BREAK) : []),
    ...(text === '' ? [] : [['Input.insertText', { text }] as const]),
  ])
  for (const part of partsOf(inputs, LINES_AT_ONCE)) {
    requireActive(driven, stopped)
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
