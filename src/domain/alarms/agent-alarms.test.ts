import { expect, test } from 'vitest'
import type { AgentState } from '../agents/agent'
import type { AgentHistoryListing } from '../agents/agent-history'
import { AgentAlarmState } from './agent-alarm-state'
import { agentAlarmBody } from './agent-alarm-texts'

/** Each step is a state, with a session and a kind behind it where they matter. A "!" marks those that ring. */
test.each([
  'COMPLETED_UNREAD COMPLETED_UNREAD EXITED',
  'NEEDS_ACTION FAILED! FAILED UNKNOWN NEEDS_ACTION!',
  'WORKING COMPLETED_UNREAD! COMPLETED_UNREAD WORKING NEEDS_ACTION! COMPLETED_UNREAD',
  'WORKING COMPLETED_UNREAD! IDLE WORKING COMPLETED_UNREAD! STARTING EXITED!',
  'WORKING::codex COMPLETED_UNREAD::claude',
  'WORKING NEEDS_ACTION:a! WORKING COMPLETED_UNREAD:b',
  'WORKING gone COMPLETED_UNREAD',
])('%s', steps => {
  const alarms = new AgentAlarmState()
  const heard = steps.split(' ').map(marked => {
    const step = marked.replace('!', '')
    alarms.retain(new Set(step === 'gone' ? [] : ['id']))
    if (step === 'gone') return step
    const [state, sessionId = '', kind = 'claude'] = step.split(':')
    const { completion, attention } = alarms.observe({
      id: 'id',
      kind,
      sessionId,
      state: state as AgentState,
    })
    return completion || attention ? `${step}!` : step
  })
  expect(heard.join(' ')).toBe(steps)
})

test.each([
  ['claude', ' Fix\n login ', 'Claude Code · Fix login'],
  ['claude', ' ', 'Claude Code'],
  ['claude', null, 'Claude Code'],
  ['gemini', 'Fix login', 'Gemini CLI'],
  ['', 'Fix login', 'Agent'],
  ['codex', 'x'.repeat(400), `Codex · ${'x'.repeat(291)}…`],
])('an alarm of "%s" about %j', async (kind, title, body) => {
  const history = async () => {
    if (title === null) throw new Error('The history cannot be read.')
    return { entries: [{ provider: kind, sessionId: 's', title }] } as AgentHistoryListing
  }
  expect(await agentAlarmBody({ kind, displayName: '', sessionId: 's' }, history, 'Agent')).toBe(body)
})
