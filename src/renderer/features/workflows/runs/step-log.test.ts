/*
 * Checks the way of a log from raw output to steps: control sequences are stripped, lines are
 * summed up, and pages are appended to a log of bounded length. The first tests call the small
 * functions by themselves. The last one feeds many pages through `appendToLog` and then reads the
 * stretches with `readableAgentLog`, so it also covers what a stretch remembers of the lines
 * dropped before it.
 */
import { expect, test } from 'vitest'
import { compactJson, summarizeAgentLogLine, toolResultText } from './agent-log-line'
import { readableAgentLog } from './readable-agent-log'
import { appendToLog, isBeginningGone, type StepLog } from './step-log'
import { stripAnsi } from './strip-ansi'

const claude = (type: string, ...content: object[]) => ({ type, message: { content } })
const tool = (state: string) => ({ event: 'step_update', step_type: 'tool', state, tool_name: 'view' })

test.each<[event: object, step: string | undefined]>([
  [
    claude('assistant', { type: 'text', text: ' Hi ' }, { type: 'tool_use', name: 'Read', input: { a: 1 } }),
    'message Hi\nRead {"a":1}',
  ],
  [claude('user', { type: 'tool_result', content: 'fine' }), undefined],
  [
    claude('user', { type: 'tool_result', is_error: true, content: [{ text: 'no' }, {}] }),
    'error Tool failed: no ',
  ],
  [{ type: 'result', result: 'Done' }, 'result Done'],
  [{ type: 'result', is_error: true, result: '', subtype: 'error_max_turns' }, 'error error_max_turns'],
  [{ type: 'item.started', item: { type: 'command_execution', command: 'ls' } }, 'tool $ ls'],
  [{ type: 'item.completed', item: { type: 'command_execution', command: 'ls' } }, undefined],
  [{ type: 'item.completed', item: { type: 'agent_message', text: 'Hi' } }, 'message Hi'],
  [{ type: 'item.completed', item: { type: 'file_change', changes: ['a'] } }, 'tool Edited ["a"]'],
  [{ type: 'item.completed', item: { type: 'mcp_tool_call', server: 's', tool: 't' } }, 'tool s.t'],
  [{ type: 'turn.failed', error: { message: 'Quota' } }, 'error Quota'],
  [{ type: 'error' }, 'error Agent failed'],
  [tool('ACTIVE'), 'tool view'],
  [tool('DONE'), undefined],
  [{ event: 'result', result: { status: 'SUCCESS', response: 'Done' } }, 'result Done'],
  [{ event: 'result', result: { status: 'FAILED', error: ' no ' } }, 'error no'],
  [{ type: 'system' }, undefined],
])('%j reads %j', (event, expected) => {
  // Kind and text are joined to one string to keep the table short. An undefined step passes
  // through `&&` as it is and matches an expected undefined.
  const step = summarizeAgentLogLine(JSON.stringify(event))
  expect(step && `${step.kind} ${step.text}`).toBe(expected)
})

test('details are cut to one length', () => {
  // The two quotes count: 158 letters make 160 characters and fit, while 159 make 161 and are cut.
  expect(compactJson('a'.repeat(158))).toHaveLength(160)
  expect(compactJson('a'.repeat(159))).toBe(`"${'a'.repeat(158)}…`)
  expect(toolResultText('a'.repeat(300))).toHaveLength(200)
})

test('control sequences go, a lone Escape stays', () => {
  // In turn these are two colour codes, a title ended by \x07, a link ended by Escape and a
  // backslash, and an Escape that begins no sequence and is therefore kept.
  expect(stripAnsi('\x1b[1;31mred\x1b[0m \x1b]0;title\x07\x1b]8;;a\x1b\\link\x1b')).toBe('red link\x1b')
})

/**
 * It ends in a line break, so repeating it gives whole lines.
 */
const EVENT = `${JSON.stringify({ type: 'item.started', item: { type: 'command_execution', command: 'ls' } })}\n`

test('only what an agent reports is summed up', () => {
  // The blank lines vanish. The first event is a tool step, but the same event after the attempt
  // line is plain text, because that line ends the events until the next marker.
  const log = `The prompt\n\n[quillfen] events:\n${EVENT}\nplain\n[quillfen] claude · attempt 2 of 3\n${EVENT}`
  expect(readableAgentLog(log).map(({ kind }) => kind)).toEqual([
    'text',
    'text',
    'tool',
    'text',
    'text',
    'text',
  ])
})

test('a log whose beginning was dropped still knows its events', () => {
  let log: StepLog = appendToLog([], '[quillfen] claude · attempt 1\n[quillfen] events:\n')
  expect(isBeginningGone(log)).toBe(false)
  // `repeat` drops the fraction of its count, so a page is a little under 250,000 characters.
  // Twenty of them come near 5,000,000, far over the limit of 2,000,000.
  for (let page = 0; page < 20; page++) log = appendToLog(log, EVENT.repeat(250_000 / EVENT.length))
  const steps = log.flatMap(({ text, beginsInEvents }) => readableAgentLog(text, beginsInEvents))
  // The marker itself is long gone by now. A single stretch that had forgotten that it begins
  // among events would add a "text" entry to this set.
  expect(new Set(steps.map(({ kind, text }) => `${kind} ${text}`))).toEqual(new Set(['tool $ ls']))
  const length = log.reduce((sum, { text }) => sum + text.length, 0)
  expect(length).toBeLessThanOrEqual(2_000_000)
  // The front is cut after a line's end, so no more than part of a line is lost beyond the limit.
  expect(length).toBeGreaterThan(1_999_000)
  // The numbers serve as React keys where stretches are drawn, so two stretches must not share
  // one.
  expect(new Set(log.map(({ number }) => number)).size).toBe(log.length)
  expect(isBeginningGone(log)).toBe(true)
})
