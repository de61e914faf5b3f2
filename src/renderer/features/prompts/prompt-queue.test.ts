/*
 * Runs the prompt queue in an opened page against an agent in a real pane, and compares two
 * things: the statuses in the store and the exact characters that the agent heard. A test moves
 * the agent by letting it report a state, waits until the snapshot shows it, and then expects the
 * queue to have followed. Since typing goes on in the background, most results are polled for. The
 * queue is shared by the whole module, so its subscriptions have to end with each test.
 */
import { expect, onTestFinished, test } from 'vitest'
import type { AgentState } from '../../../domain/agents/agent'
import { findPaneInSnapshot } from '../../../domain/workspaces/snapshot-lookups'
import { typeIntoPane } from '../../model/leases/tab-control'
import { shell } from '../../model/state/shell-store'
import { openPage } from '../../testing/open-page'
import { submitNewWorkspace } from '../workspaces/new-workspace'
import {
  keepPromptQueue,
  proceedWithPrompts,
  promptQueue,
  queuePromptForAgent,
  sendQueuedPrompt,
} from './prompt-queue'

/**
 * The keys are the states that the snapshot shows, the values what the agent says to get there.
 * `becomes` reports the one and waits for the other, so a pair that does not match lets its poll
 * run out.
 */
const REPORTS = {
  WORKING: 'working',
  IDLE: 'idle',
  NEEDS_ACTION: 'blocked:kind=permission',
}

async function openPageWithAgent(kind?: string) {
  const page = await openPage()
  // keepPromptQueue returns the function that ends its subscriptions. Left running, they would
  // type prompts in the next test too. The callback answers true, so a prompt given back would
  // leave the queue.
  onTestFinished(keepPromptQueue(async () => true))
  await submitNewWorkspace('app', page.home)
  const { selectedSessionTabId: tabId, selectedPaneId: paneId } = shell.getState()
  const agent = await page.startAgent(tabId!, paneId!, kind)
  // Waits for the snapshot in the store, because that is what the queue acts upon, not the agent's
  // own word.
  const reaches = (state: AgentState) =>
    expect.poll(() => findPaneInSnapshot(shell.getState().snapshot, paneId!)?.pane.agent?.state).toBe(state)
  return {
    ...page,
    paneId: paneId!,
    agent,
    reaches,
    async becomes(state: keyof typeof REPORTS) {
      agent.say(`\x1b]7501;state=${REPORTS[state]}\x1b\\`)
      await reaches(state)
    },
  }
}

const PNG =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='

const statuses = () => promptQueue.getState().items.map(({ status }) => status)
/**
 * A bracketed paste and the Enter behind it. A text without the final `\r` has been pasted but not
 * sent.
 */
const pasted = (text: string) => `\x1b[200~${text}\x1b[201~\r`

test('an agent gets one prompt for each of its turns, whole and as plain text', async () => {
  const { paneId, agent, becomes } = await openPageWithAgent()
  await becomes('WORKING')
  // Each `ü` takes two bytes in UTF-8, so this makes 320,000 bytes of 160,000 characters. A cut
  // inside a character would show in the comparison at the end.
  const long = 'ü'.repeat(160_000)
  queuePromptForAgent(paneId, 'one\x1b[201~\r\n\x03two')
  queuePromptForAgent(paneId, long)
  expect([statuses(), agent.heard()]).toEqual([['queued', 'queued'], ''])

  await becomes('IDLE')
  // The escape character and `\x03` are gone and `\r\n` has become `\n`. What is left of the end
  // mark is plain text, so the prompt can neither close its own paste nor press a key.
  const first = pasted('one[201~\ntwo')
  await expect.poll(agent.heard).toBe(first)
  await expect.poll(statuses).toEqual(['awaiting-agent', 'queued'])
  await becomes('WORKING')
  expect(statuses()).toEqual(['processing', 'queued'])
  await becomes('IDLE')
  // The length tells when everything has come: 160,000 characters, twice 6 for the paste marks and
  // 1 for Enter, behind the first prompt. Only then is the text itself compared.
  await expect.poll(() => agent.heard().length).toBe(first.length + pasted(long).length)
  expect(agent.heard()).toBe(first + pasted(long))
})

test('a line that breaks between a prompt and its Enter leaves only Enter to be sent', async () => {
  const { paneId, agent, becomes, cutLineBehindInput, connect } = await openPageWithAgent()
  await becomes('IDLE')
  cutLineBehindInput()
  queuePromptForAgent(paneId, 'once')
  await expect.poll(statuses).toEqual(['queued'])
  await connect()
  // The whole of what was heard is one paste and one Enter, so the second attempt did not paste
  // the text again.
  await expect.poll(agent.heard).toBe(pasted('once'))
  await expect.poll(statuses).toEqual(['awaiting-agent'])
})

test('no prompt is typed behind what the user is writing, until that is sent or the user wants it', async () => {
  const { paneId, agent, becomes } = await openPageWithAgent()
  const { selectedSessionTabId: tabId } = shell.getState()
  const type = (text: string) => typeIntoPane(tabId!, paneId, text)
  await becomes('WORKING')
  for (const prompt of ['review', 'another']) queuePromptForAgent(paneId, prompt)
  await type('do NOT delete the')
  await becomes('IDLE')
  // The agent is idle by now, yet the unsent draft holds both prompts back, and the rest of it
  // arrives unbroken.
  await type(' file')
  await expect.poll(agent.heard).toBe('do NOT delete the file')
  expect(statuses()).toEqual(['queued', 'queued'])
  await type('\r')
  await expect.poll(agent.heard).toBe(`do NOT delete the file\r${pasted('review')}`)

  await becomes('WORKING')
  await type('more')
  await becomes('IDLE')
  await expect.poll(statuses).toEqual(['queued'])
  const { id } = promptQueue.getState().items[0]!
  await sendQueuedPrompt(id)
  // It has shown nothing of the prompt, as where it shows an old conversation.
  expect(statuses()).toEqual(['failed'])
  expect(agent.heard()).not.toContain(pasted('another'))
  // Not awaited yet, because the agent has to show the text while the sending is still under way.
  const sent = sendQueuedPrompt(id)
  // A dot matches no `\r`, so this also proves that no Enter came between the two pastes.
  await expect.poll(agent.heard).toMatch(/another.*another/)
  agent.say('another')
  await sent
  await expect.poll(agent.heard).toContain(pasted('another'))
  expect(statuses()).toEqual(['awaiting-agent'])
})

test('what the user types while an agent gets a prompt comes behind it', async () => {
  const { paneId, agent, becomes } = await openPageWithAgent()
  const { selectedSessionTabId: tabId } = shell.getState()
  await becomes('IDLE')
  queuePromptForAgent(paneId, 'review')
  // The text may be there before its Enter. What is typed from here on must still land behind that
  // Enter, not within the prompt.
  await expect.poll(agent.heard).toContain('review')
  await typeIntoPane(tabId!, paneId, 'No')
  await typeIntoPane(tabId!, paneId, ', wait')
  await expect.poll(agent.heard).toBe(`${pasted('review')}No, wait`)
})

test('a prompt waits while another window types one into the same pane', async () => {
  const { paneId, agent, becomes, quilfen, count } = await openPageWithAgent()
  await becomes('IDLE')
  const { takePromptTurn } = quilfen
  quilfen.takePromptTurn = async () => false
  queuePromptForAgent(paneId, 'second')
  await expect.poll(statuses).toEqual(['queued'])
  expect(agent.heard()).toBe('')
  quilfen.takePromptTurn = takePromptTurn
  // The refusal made the queue remember the pane as taken by another window. Without this call it
  // would not try there again by itself.
  proceedWithPrompts()
  await expect.poll(agent.heard).toBe(pasted('second'))
  await becomes('WORKING')
  // The first turn ends when the refused prompt goes from sending back to queued, the second when
  // the agent takes the prompt up. Going from sending to awaiting-agent ends none.
  await expect.poll(() => count('endPromptTurn')).toBe(2)
})

test('pictures go ahead of their text, all or none', async () => {
  const { paneId, agent, becomes } = await openPageWithAgent()
  await becomes('IDLE')
  // The second picture has the right prefix and is refused only by validateReviewImage. All
  // pictures are converted before the turn is taken, so the valid first one is not pasted either.
  queuePromptForAgent(paneId, 'Look', [PNG, 'data:image/png;base64,AAAA'])
  await expect
    .poll(() => promptQueue.getState().items)
    .toMatchObject([{ status: 'failed', error: 'Capture must be a PNG image.' }])
  promptQueue.setState({ items: [] })
  queuePromptForAgent(paneId, 'Look', [PNG, PNG])
  await expect.poll(agent.heard).toContain('\r')
  const picture = (number: number) =>
    `\\[200~Screenshot ${number}: \x1b\\[201~[^\x1b]*\\S+\\.png \x1b\\[200~\n\x1b\\[201~`
  // Anchored at the start, so anything pasted by the failed attempt before would break the match.
  expect(agent.heard()).toMatch(
    new RegExp(`^\x1b${picture(1)}\x1b${picture(2)}\x1b\\[200~Look\x1b\\[201~\r$`),
  )
})

test('a prompt waits for its own machine, also while another one shows the same pane', async () => {
  const { paneId, agent, becomes, quilfen } = await openPageWithAgent()
  await becomes('WORKING')
  queuePromptForAgent(paneId, 'for another')
  const [item] = promptQueue.getState().items
  promptQueue.setState({ items: [{ ...item!, machineId: 'another' }] })
  queuePromptForAgent(paneId, 'own')
  await becomes('IDLE')
  await expect.poll(agent.heard).toBe(pasted('own'))
  // Does nothing, as only prompts of the shown machine are looked up by their id.
  await sendQueuedPrompt(item!.id)
  await expect.poll(statuses).toEqual(['queued', 'awaiting-agent'])
  expect(agent.heard()).toBe(pasted('own'))

  await becomes('WORKING')
  await becomes('IDLE')
  const { takePromptTurn } = quilfen
  // Changes the connection between sending and typing. The prompt then finds its machine no longer
  // shown and goes back to the queue, where another failure would have marked it failed.
  quilfen.takePromptTurn = async (...words) => {
    shell.setState({ activeConnectionId: 'next' })
    return takePromptTurn(...words)
  }
  queuePromptForAgent(paneId, 'late')
  await expect.poll(statuses).toEqual(['queued', 'queued'])
  expect(agent.heard()).toBe(pasted('own'))
})

test('a prompt answers only a question that takes a text, and none reaches the shell of an ended agent', async () => {
  const { paneId, agent, becomes, reaches, quilfen } = await openPageWithAgent('claude')
  await becomes('NEEDS_ACTION')
  queuePromptForAgent(paneId, 'touch answered')
  queuePromptForAgent(paneId, 'touch later')
  const sendFirst = () => sendQueuedPrompt(promptQueue.getState().items[0]!.id)
  await sendFirst()
  expect([statuses(), agent.heard()]).toEqual([['queued', 'queued'], ''])
  // Clears the screen and draws a choice with an entry for free text. The state stays the same;
  // only `hasAnswerField` changes, and that lets the prompt through.
  agent.say('\x1b[2J\x1b[H❯ 1. Red\r\n  2. Type something else\r\n\r\n enter to select · esc to cancel')
  await expect
    .poll(() => findPaneInSnapshot(shell.getState().snapshot, paneId)?.pane.agent?.hasAnswerField)
    .toBe(true)
  await sendFirst()
  await expect.poll(agent.heard).toBe(pasted('touch answered'))

  agent.exit()
  await reaches('EXITED')
  // The prompt that was already typed fails with its agent, while the one never typed stays
  // queued.
  expect(statuses()).toEqual(['failed', 'queued'])
  for (const { id } of promptQueue.getState().items) await sendQueuedPrompt(id)
  expect(() => queuePromptForAgent(paneId, 'touch never')).toThrow('no longer available')
  // The pane outlives the agent, so a prompt sent there now would be typed into its shell and be
  // seen in these lines.
  const { grid } = (await quilfen.subscribeTerminal(paneId))!
  expect(grid.lines.flatMap(({ runs }) => runs.map(({ text }) => text)).join('')).not.toContain('touch')
})
