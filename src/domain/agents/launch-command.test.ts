import { execFileSync } from 'node:child_process'
import { expect, test } from 'vitest'
import type { LaunchAgent } from './launch-agents'
import { launchCommand } from './launch-command'

test.each<[LaunchAgent, flag: string]>([
  ['claude-code', '--'],
  ['codex', '--'],
  ['agy', '-i'],
  ['gemini', '-i'],
  ['cursor-agent', '--'],
  ['opencode', '--prompt'],
  ['pi', '--'],
])('%s gets a question as one argument', (agent, flag) => {
  const questions = [`"don't" $(date) \`date\` \\ !x`, '-rf *', 'two\n\tlines\x03']
  const lines = questions.map(question => launchCommand(`printf '%s\\n'`, question, agent))
  const printed = execFileSync('/bin/bash', ['-c', lines.join('\n')], { encoding: 'utf8' })
  expect(printed.trimEnd().split('\n')).toEqual([flag, questions[0], flag, questions[1], flag, 'two lines'])
})

test('without a question the command stays as it is', () => {
  expect(launchCommand('pi --fast ', ' \n ', 'pi')).toBe('pi --fast ')
})
