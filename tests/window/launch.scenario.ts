/*
 * Drives the app through one window that its three tests share, with small scripts in place of the
 * agents. The setup builds a repository with five linked worktrees and opens it as a workspace.
 * The tests must run in order: the first installs both scripts and leaves an agent titled
 * "Scripted title", which the second looks for in the workspace's card, and the third starts the
 * `codex` script that the first has installed.
 */
import { execFileSync } from 'node:child_process'
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeAll, expect, test } from 'vitest'
import { writeTranscript } from '../../src/service/agent-history/testing/write-transcript'
import { installProgram } from '../../src/service/testing/install-program'
import type { DrivenApp } from '../driver'
import { connectedWindow } from '../driver/connected-window'
import type { DrivenWindow } from '../driver/driven-window'
import { launchApp } from '../launch-app'

let app: DrivenApp
let window: DrivenWindow
let project: string

beforeAll(async () => {
  app = await launchApp({
    prepare: home => writeFileSync(join(home, '.profile'), 'PATH=~/tools:~/.stand-ins'),
  })
  project = join(app.home, 'shop')
  mkdirSync(project)
  // Words are split at single spaces without a shell, so no argument may hold a space or rely on
  // quotes.
  const git = (words: string) => execFileSync('git', words.split(' '), { cwd: project, stdio: 'pipe' })
  git('init -b main')
  // A worktree needs a commit to check out, so an empty one will do. The identity comes with the
  // command, since the machine may have none set.
  git('-c user.name=a -c user.email=a commit --allow-empty -m a')
  // The five worktrees lie beside the project. The card names a, b and c, which leaves 5 - 3 = 2
  // for its "+2 more worktrees".
  for (const name of 'abcde') git(`worktree add ../${name}`)
  window = await connectedWindow(app)
  await window.evaluate(`quilfen.createWorkspace(${JSON.stringify(project)}, 'Shop')`)
  await window.waitFor('.terminal-webgl-canvas')
})

const textsOf = (selector: string) =>
  window.evaluate(`Array.from(document.querySelectorAll('${selector}'), ({ textContent }) => textContent)`)

test('an agent from the menu gets the title of its conversation, or the name that it was given before', async () => {
  // The script below starts in the project, so `../.claude` is in the app's home. It makes
  // `sessions` without `recursive`: `.claude` must be there before, and a second start in the same
  // home would throw.
  const { sessionId } = writeTranscript(app.home, 'claude', project)
  // Tells its conversation at the first line that is typed.
  installProgram(
    app.home,
    'claude',
    `#!/usr/bin/env node
     const fs = require('fs')
     fs.mkdirSync('../.claude/sessions')
     process.stdout.write('\\x1b]7501;state=idle:app=claude-code\\x1b\\\\')
     process.stdin.on('data', () => {
       fs.writeFileSync('../.claude/sessions/' + process.pid + '.json', '{"sessionId":"${sessionId}"}')
       process.stdout.write('\\x1b]7501;state=working:app=claude-code\\x1b\\\\')
     })`,
  )
  // Each run adds its arguments as a line to `~/codex-runs` and prints the option `--no-daemon`.
  // The last test reads that file to see which runs there were, and in what order.
  installProgram(app.home, 'codex', '#!/bin/sh\necho "$*" >> ~/codex-runs; echo --no-daemon')
  await window.rightClick('.new-tab-button')
  await expect.poll(() => textsOf('.new-tab-kind-menu strong')).not.toContain('Pi')
  expect(await textsOf('.new-tab-kind-menu strong')).toEqual(expect.arrayContaining(['Claude Code', 'Codex']))
  await window.click('[role=menuitem]', 'Claude Code')
  await window.waitFor('.workspace-agent-row', 'Untitled')
  await window.rightClick('.workspace-agent-row')
  await window.click('[role=menuitem]', 'Rename')
  await window.waitFor('dialog input:focus')
  await window.type('Checkout\n')
  await window.waitFor('.terminal-native-input:focus')
  // This is the first input that the script reads, so now it writes the session file. From here on
  // a conversation title is to be had, yet the row must keep "Checkout" until the menu gives the
  // name up.
  await window.press('Enter')

  await window.hover('.workspace-agent-row')
  await window.waitFor('.agent-preview-card', 'The tool has run.')
  expect(await textsOf('.workspace-agent-title')).toEqual(['Checkout'])
  await window.rightClick('.workspace-agent-row')
  await window.waitForGone('.agent-preview-card')
  await window.click('[role=menuitem]', 'Use conversation title')
  await window.waitFor('.workspace-agent-row', 'Scripted title')
})

test("a workspace's card tells of its worktrees and agents", async () => {
  // An untracked file is enough to count as the one change of the main worktree.
  writeFileSync(join(project, 'new'), 'line\n')
  await window.hover('.workspace-row')
  await window.waitFor('.workspace-preview-card .is-main', '1 changed')
  expect(await textsOf('.workspace-preview-card .is-linked > span')).toEqual(['a', 'b', 'c'])
  await window.waitFor('.workspace-preview-card', '+2 more worktrees')
  await window.waitFor('.workspace-preview-agent', 'Scripted title')

  await window.evaluate(`document.querySelector('.workspace-disclosure').focus()`)
  await window.press('Tab')
  await window.waitFor('.workspace-select:focus')
  // The card must also be tied to the focused control as its description, so that a screen reader
  // gets what hovering shows.
  await window.waitUntil(
    `document.activeElement.ariaDescribedByElements?.[0].textContent.includes('Scripted title')`,
  )
  await window.press('Escape')
  await window.waitForGone('.workspace-preview-card')
})

test('Codex starts without its daemon once the user has agreed', async () => {
  await window.rightClick('.new-tab-button')
  await window.click('[role=menuitem]', 'Codex')
  await window.waitFor('.primary-button:focus', 'Add and start')
  await window.press('Enter')
  // Two lines mean two runs: one that asks for the help, which names the option, and one that
  // starts with it.
  await expect.poll(() => readFileSync(join(app.home, 'codex-runs'), 'utf8')).toBe('--help\n--no-daemon\n')
  expect(await window.evaluate('quilfen.getAgentSettings()')).toMatchObject({
    codexResumeCommand: 'codex --no-daemon',
  })
})
