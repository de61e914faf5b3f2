/*
 * Runs the built command lines in real shells, to prove that a question arrives as one argument
 * whatever quotes, dashes or line breaks it holds.
 */
import { execFileSync, spawnSync } from 'node:child_process'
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
])('%s gets a question as one argument', (agent, flag) => {
  const questions = [`"don't" $(date) \`date\` \\ !x`, '-rf *', 'two\n\tlines\x03']
  // Here printf stands in for the agent and prints each argument on its own line, which shows the
  // flag and the question apart.
  const lines = questions.map(question => launchCommand(`printf '%s\\n'`, question, agent))
  const printed = execFileSync('/bin/bash', ['-c', lines.join('\n')], { encoding: 'utf8' })
  expect(printed.trimEnd().split('\n')).toEqual([flag, questions[0], flag, questions[1], flag, 'two lines'])
})

test('Pi gets "--" only before a question that would be an option', () => {
  expect(launchCommand('pi', 'why', 'pi')).toBe("pi 'why'")
  // The question is trimmed before its first character is tested, so the leading space does not
  // hide the dash.
  expect(launchCommand('pi', ' -v', 'pi')).toBe("pi -- '-v'")
})

test.for(['bash', 'zsh', 'fish'])('no question leaves its word in %s', (shell, { skip }) => {
  skip(spawnSync(shell, ['--version']).status !== 0, `This machine has no ${shell}.`)
  // The last question has 6,000 characters and is cut into 30 pieces of 200.
  const questions = [`'; echo out; '`, `\\'; echo out; #`, '\\\\ "$(date)" \\', "한'".repeat(3000)]
  const lines = questions.map(question => launchCommand(`printf '%s\\n'`, question, 'pi'))
  expect(
    lines
      .join('\n')
      .split('\n')
      .filter(line => Buffer.byteLength(line) >= 1024),
  ).toEqual([])
  // Were the pieces not joined into one word, printf would print each on a line of its own.
  expect(execFileSync(shell, ['-c', lines.join('\n')], { encoding: 'utf8' })).toBe(
    `${questions.join('\n')}\n`,
  )
})

test('without a question the command stays as it is', () => {
  expect(launchCommand('pi --fast ', ' \n ', 'pi')).toBe('pi --fast ')
})
