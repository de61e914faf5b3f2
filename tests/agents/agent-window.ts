import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { expect, onTestFinished } from 'vitest'
import type { AgentState } from '../../src/domain/agents/agent'
import { connectClient } from '../../src/infrastructure/testing/connect-client'
import { servicePaths } from '../../src/service/service-paths'
import type { AppOptions } from '../driver'
import { connectedWindow } from '../driver/connected-window'
import { launchApp } from '../launch-app'
import { textOf } from '../service/installed-service'
import { PROJECT, prepareAgentHome } from './agent-home'
import { startScriptedModel } from './scripted-model'

/** Agents take an Enter that follows faster for a part of a paste. */
const HUMAN_PAUSE_MS = 300
/** They ignore keys in a question that nobody can have read yet. */
const READING_MS = 1500

/** For the running test: the real window on a workspace whose terminal has the keyboard and knows the real agents. */
export async function openAgentWindow(options: AppOptions = {}) {
  const model = await startScriptedModel()
  onTestFinished(() => model.close())
  const app = await launchApp({ ...options, prepare: home => prepareAgentHome(home, model.url) })
  const window = await connectedWindow(app)
  const project = join(app.home, PROJECT)
  /** Another computer's client, which only looks on. */
  const client = await connectClient(servicePaths(app.home).socket, 'onlooker')
  const workspace = await client.createWorkspace(project, 'Project')
  await window.click('.terminal-webgl-canvas')
  await window.waitFor('.terminal-native-input:focus')

  /** Drives the agent in a pane that has the keyboard. */
  function paneOf(paneId: string) {
    const screen = async () => textOf(await client.subscribeTerminal(paneId))
    const agent = async () => {
      const tabs = (await client.getSnapshot()).workspaces.flatMap(({ sessionTabs }) => sessionTabs)
      return tabs.flatMap(({ panes }) => panes).find(({ id }) => id === paneId)?.agent
    }
    // A narrow pane may break the text anywhere.
    const timesShown = async (text: string) =>
      (await screen()).replace(/\s/g, '').split(text.replace(/\s/g, '')).length - 1
    return {
      paneId,
      screen,
      agent,
      async send(line: string) {
        const before = await timesShown(line)
        await window.type(line)
        await expect.poll(() => timesShown(line)).toBeGreaterThan(before)
        await sleep(HUMAN_PAUSE_MS)
        await window.press('Enter')
      },
      async answer(key: string) {
        await sleep(READING_MS)
        await window.press(key)
      },
      async untilState(state: AgentState) {
        const look = async () => {
          const found = (await agent())?.state
          return found === state ? found : `${found}, on this screen:\n${await screen()}`
        }
        await expect.poll(look, { interval: 10 }).toBe(state)
      },
    }
  }

  const pane = paneOf(workspace.sessionTabs[0]!.panes[0]!.id)
  return { app, window, client, model, project, workspace, pane, paneOf }
}
