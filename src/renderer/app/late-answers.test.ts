/*
 * Runs user actions against a test page and changes the active machine right after the first,
 * second, third or fourth answer that an action gets. A proxy in place of the global `quilfen`
 * counts the answers, makes the switch and notes each changing request that is begun afterwards.
 * The runs follow one another on one page and one store, so each has to put back what the next
 * relies on. The test passes when no such request was noted.
 */
import { writeFileSync } from 'node:fs'
import { expect, test, vi } from 'vitest'
import { perLaunchAgent } from '../../domain/agents/launch-agents'
import { launchAgentForBrowser } from '../features/agents/connect/launch-review-agent'
import { startAgentInNewTab } from '../features/agents/launch/start-agent'
import { addressOf, changeDocument } from '../features/documents/documents-store'
import { openDocument } from '../features/documents/open-document'
import { saveDocument } from '../features/documents/save-document'
import { commitInlineName } from '../features/files/actions/inline-name'
import { planTransfer } from '../features/files/actions/transfer-entries'
import { explorer } from '../features/files/explorer/explorer-store'
import { saveDefinition } from '../features/workflows/workflow/save-definition'
import { closeTabsOfPanes } from '../features/workspaces/close-terminals'
import { submitNewWorkspace } from '../features/workspaces/new-workspace'
import { changeMachinePreferences } from '../model/preferences/page-preferences'
import { tabsInScope } from '../model/state/selectors'
import { shell } from '../model/state/shell-store'
import { refreshSnapshot } from '../model/state/snapshot'
import { openPage } from '../testing/open-page'
import { commandActions } from './commands/command-actions'

/**
 * Limits the runs for each action; a switch after a fifth answer is not tried.
 */
const MOST_ANSWERS = 4
/**
 * Requests that change something on the machine. Reading from the next machine is allowed, so
 * `workflow list` does not match while `workflow save` does.
 */
const CHANGES =
  /^(createSessionTab|sendInput|closeSessionTab|setAgentSettings|runFileOperations|saveFile|workflow save)$/

test('whichever answer of a machine is late, nothing that was begun there goes on on the next one', async () => {
  const { quilfen, home } = await openPage()
  await submitNewWorkspace('app', home)
  const workspaceId = shell.getState().selectedWorkspaceId!
  const agentResumeCommands = perLaunchAgent(() => 'true')
  await changeMachinePreferences(() => ({ agentResumeCommands }))
  const nameEdit = { kind: 'create-file', directory: home, value: 'folder/file' } as const
  writeFileSync(`${home}/moved`, '')
  const moved = addressOf(`${home}/moved`)

  /** Whatever the user begins, and asks the machine more than once for. */
  const begin: Record<string, () => Promise<unknown>> = {
    agent: () => startAgentInNewTab('pi'),
    agentOfPage: () => launchAgentForBrowser(workspaceId, 'agy'),
    // Reads the tabs when the run begins, as earlier runs may have opened or closed some.
    closing: () => closeTabsOfPanes(tabsInScope(shell.getState()).map(({ panes }) => panes[0]!.id)),
    // The second waits for its turn.
    closingTwice: async () => {
      await Promise.all([commandActions['close-tab'](), commandActions['close-tab']()])
    },
    commands: () => {
      // Every run starts without settings, whatever an earlier one has left in the store.
      shell.setState({ agentSettings: null })
      return changeMachinePreferences(() => ({ agentResumeCommands }))
    },
    // A break has taken the answer to the last save.
    document: async () => {
      await openDocument(moved.path)
      changeDocument(moved, { text: 'typed', dirty: true, sentContents: [new Uint8Array(1)] })
      await saveDocument(moved)
    },
    file: () => {
      // Put back for every run, since the store outlives it.
      explorer.setState({ nameEdit })
      return commitInlineName()
    },
    move: () => planTransfer('move', [`${home}/moved`], '/tmp'),
    workflow: () => saveDefinition('nightly', { source: 'nodes: {}', baseRevision: 'r' }, 'place'),
  }
  // These two are answered here, so no run moves a file or saves a workflow. Each workflow action
  // except the listing fails.
  Object.assign(quilfen, {
    runFileOperations: async () => [],
    workflow: async (action: string) => {
      if (action === 'list') return { workflows: [] }
      throw new Error('It has been deleted.')
    },
  })

  // Collected over all runs, so that a failure names every action and request concerned, such as
  // `agent: createSessionTab`.
  const goneOn: string[] = []
  /** False when the machine is not asked that often. */
  const leavesAfter = async (answer: number, name: string): Promise<boolean> => {
    let count = 0
    let isOver = false
    const get = (_: object, member: string) => {
      const ask = Reflect.get(quilfen, member) as (...words: unknown[]) => Promise<unknown>
      return async (...words: unknown[]) => {
        const request = member === 'workflow' ? `workflow ${words[0]}` : member
        // Judged as a request begins. With `answer` 2, the first two pass, the second answer
        // switches the machine, and a third request is noted if it is a change. One already under
        // way at the switch is not.
        if (!isOver && count >= answer && CHANGES.test(request)) goneOn.push(`${name}: ${request}`)
        try {
          // The `await` matters: without it, `finally` would run before the answer is there. As it
          // is, the switch comes before the caller goes on, and a failed request counts as an
          // answer too.
          return await ask(...words)
        } finally {
          // The next one is a copy, whose terminals have the same ids.
          if (!isOver && ++count === answer) shell.setState({ activeConnectionId: 'next' })
        }
      }
    }
    vi.stubGlobal('quilfen', new Proxy({}, { get }))
    // An action may well fail once its machine has gone; only its requests are judged.
    await begin[name]!().catch(() => {})
    // Requests that the action left running must neither be noted nor switch the machine during a
    // later run.
    isOver = true
    vi.stubGlobal('quilfen', quilfen)
    // Undoes the switch, then reads afresh what this run has changed.
    shell.setState({ activeConnectionId: null })
    await refreshSnapshot()
    return count >= answer
  }
  for (const name in begin) {
    // Moves the switch one answer later until the action asks too seldom. One with two requests
    // runs three times: after answers 1 and 2, then once with no switch, which ends the loop.
    for (let answer = 1; answer <= MOST_ANSWERS && (await leavesAfter(answer, name)); ) answer++
  }
  expect(goneOn).toEqual([])
})
