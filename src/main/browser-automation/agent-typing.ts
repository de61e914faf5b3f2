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

const TYPE_KEY_DELAY_MS = 25
const LINE_BREAK = 'Shift+Enter'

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
  const { done } = await evaluate<{ done?: boolean }>({ action: 'fill', ref, text })
  if (!done) {
    if (text === '') await press(driven, browserKeyEvents('Delete'))
    await insertLines(driven, lines, STOPPED_HALFWAY, async () => {})
    if (text !== '' && !(await evaluate<boolean>({ action: 'filled', ref }))) {
      throw new Error('This field cannot be filled.')
    }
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
  const findField = () => evaluate<{ multiline: boolean }>({ action: 'type-target' })
  const lines = requireTypedText(command, (await findField()).multiline)
  if (!command.keys) {
    await insertLines(driven, lines, CONTROL_STOPPED, findField)
    return
  }
  for (const character of lines.join('\n')) {
    requireActive(driven, CONTROL_STOPPED)
    await findField()
    await press(
      driven,
      character === '\n' ? browserComboEvents(LINE_BREAK) : browserCharacterEvents(character),
    )
    await sleep(TYPE_KEY_DELAY_MS)
  }
}

async function insertLines(
  driven: DrivenPage,
  lines: readonly string[],
  stopped: string,
  beforeLine: () => Promise<unknown>,
): Promise<void> {
  for (const [index, text] of lines.entries()) {
    requireActive(driven, stopped)
    await beforeLine()
    if (index > 0) await press(driven, browserComboEvents(LINE_BREAK))
    if (text !== '') await pageTools(driven.page).input(['Input.insertText', { text }])
  }
}

function press({ page }: DrivenPage, events: readonly BrowserKeyEvent[]): Promise<void> {
  return pageTools(page).input(...events.map((event): PageInput => ['Input.dispatchKeyEvent', { ...event }]))
}
