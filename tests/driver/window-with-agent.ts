/*
 * Brings a window to the point where a replayed agent works in the terminal of a new project, and
 * hands back the means to steer it. The project is made on disk, opened as a workspace, and its
 * terminal starts the agent. The variables of that terminal are saved on the way, so that commands
 * run from a test count as coming from the same pane.
 */
import { execFile } from 'node:child_process'
import { mkdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { report, writeReplayedAgent } from '../../src/service/agents/testing/replayed-agent'
import { testEnvironment } from '../../src/service/testing/test-environment'
import { launchApp } from '../launch-app'
import { connectedWindow } from './connected-window'
import type { DrivenWindow } from './driven-window'

/** A window with an agent at work in a project. */
export async function windowWithAgent(fill?: (project: string) => void) {
  const app = await launchApp()
  const window = await connectedWindow(app)
  return { app, window, ...(await startAgent(window, app.home, fill)) }
}

/** On the machine that the window shows, in its `home`. `quilfen` runs as the agent's own commands do. */
export async function startAgent(
  window: DrivenWindow,
  home: string,
  fill: (project: string) => void = () => {},
) {
  const project = join(home, 'project')
  mkdirSync(project)
  fill(project)
  await window.evaluate(`quilfen.createWorkspace(${JSON.stringify(project)}, 'Project')`)
  await window.click('.workspace-row', 'Project')
  await window.click('.terminal-webgl-canvas')
  await window.waitFor('.terminal-native-input:focus')

  const { path, started } = writeReplayedAgent(home, 'codex')
  // The shell writes its variables before it starts the agent, so the file is complete once the
  // agent has started. It lands in `home`, one above the project.
  await window.enter(`env > ../environment; ${process.execPath} ${path}`)
  await window.press('Enter')
  const agent = await started
  agent.say(report('state=working:app=codex'))
  await window.waitFor('.agent-status-indicator.working')
  const variables = readFileSync(join(home, 'environment'), 'utf8').match(/^QUILFEN_PANE_\w+=.*$/gm)!
  const env = { ...testEnvironment(home), ...Object.fromEntries(variables.map(line => line.split('='))) }
  // Rejects when the command fails, and otherwise gives its `stdout` and `stderr`.
  const quilfen = (...words: string[]) =>
    promisify(execFile)(join(home, '.local/bin/quilfen'), words, { env, cwd: project })
  return { project, agent, quilfen }
}
