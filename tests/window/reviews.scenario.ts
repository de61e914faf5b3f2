/*
 * Follows a review from an agent's request through the user's comments to the text that the
 * agent's terminal receives. A replayed agent says what the test wants and records what it hears,
 * so the tests decide when it is busy or idle and check the exact bytes. The first test puts
 * drafts and a queued review through closed tabs and a crash; the second holds a review back
 * behind a half-typed message while its window closes. Each test starts its own app, and the
 * helpers at the end write a comment, send a review and read the saved drafts.
 */
import { readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { expect, test } from 'vitest'
import { UNSEEN_MS } from '../../src/domain/unseen'
import { codexPrompt, report } from '../../src/service/agents/testing/replayed-agent'
import type { DrivenWindow } from '../driver/driven-window'
import { lastPress } from '../driver/last-press'
import { windowWithAgent } from '../driver/window-with-agent'
import { launchApp } from '../launch-app'
import { dataFolderIn } from '../remote/with-servers'

const LINES = Array.from({ length: 80 }, (_, index) => `const line${index + 1} = ${index + 1}`)

test('comments on the lines of a change reach the agent that has made it, once it is free, and outlast a crash', async () => {
  const { app, window, agent, quilfen } = await windowWithAgent(project =>
    writeFileSync(join(project, 'greeting.ts'), LINES.join('\n')),
  )
  // Two changes, one with a note and a range and one with a single line. They are the "2 changes"
  // that the footer counts later.
  const files = 'greeting.ts:50-52 Greets by name\ngreeting.ts:70'
  await quilfen('review', 'changes', 'Greeting', files)

  await window.waitFor('.cm-change-review-line', LINES[49])
  await window.waitFor('.cm-content:focus')
  // The keys go on from the change.
  await window.press('ArrowDown')
  await window.press('Shift+End')
  await window.waitFor('.leave-review')
  await window.press('Tab')
  await window.press('Enter')
  await window.waitFor('.comment-composer textarea:focus')
  await window.enter('Shorter')
  await window.click('.comment-composer [type=submit]')
  await comment(window, LINES[51]!, 'Half a th')
  const isKept = () =>
    window.waitUntil('document.querySelector(".comment-composer textarea")?.value === "Half a th"')
  await window.click('.view-tab:not(.is-active) .view-tab-select')
  await window.waitFor('.terminal-native-input:focus')
  await window.click('.view-tab:not(.is-active) .view-tab-select')
  await isKept()
  await window.click('.view-tab.is-active .view-tab-close')
  await window.click('.review-button')
  await window.click('.review-menu [role=menuitem]', 'Greeting')
  await isKept()
  await window.click('.comment-composer textarea')
  // The text is entered in two halves, so "Half a thought" comes out only if the first half was
  // kept.
  await window.enter('ought')
  await window.press('Control+Enter')
  await window.waitFor('.review-comment', 'Half a thought')
  await window.waitFor('.review-files', '2 changes · 2 comments')
  // The block's last expression is its value. A text wider than its box would have a `scrollWidth`
  // above its `clientWidth`, so this checks that the summary is not cut off.
  const isWhole = `{
    const { scrollWidth, clientWidth } = document.querySelector('.review-files small')
    scrollWidth <= clientWidth
  }`
  expect(await window.evaluate(isWhole)).toBe(true)

  await sendReview(window)

  await window.click('.review-button')
  await window.click('.review-menu [role=menuitem]', 'Greeting')
  await comment(window, LINES[50]!, 'Half a th')
  // The copy is made when the typing rests.
  await expect.poll(() => unsentTexts(app.home)).toContain('"Half a th"')
  // The crash has to come after the draft is seen on disk, as nothing in the page outlives it. The
  // review that was sent before must still be queued afterwards.
  await window.crash()
  await window.click('.view-tab-select', 'Greeting')
  await isKept()
  await window.click('.view-tab:not(.is-active) .view-tab-select')
  await window.waitFor('.review-queue', 'Waiting in queue')
  expect(agent.heard()).not.toContain('Shorter')
  // An empty prompt and the idle report together tell that the agent is free, and the queued
  // review may go out.
  agent.say(codexPrompt('') + report('state=idle:app=codex'))
  // This sequence ends a bracketed paste, so the whole review has arrived once it is heard.
  await expect.poll(agent.heard).toContain('\x1b[201~')
  // While it is busy, it would take an Enter for a part of the text, however late that comes.
  await sleep(600)
  expect(agent.heard()).not.toContain('\r')
  // The agent now shows the paste in its prompt. That, and not the time gone by, is what lets the
  // Enter follow.
  agent.say(codexPrompt('[Pasted Content 300 chars]'))
  await expect.poll(agent.heard).toContain('\r')
  // The comments come in the order of their lines, inside the paste marks, and the Enter is the
  // last thing heard. The `s` flag lets `.` run across line breaks.
  expect(agent.heard()).toMatch(
    /\[200~Quillfen change review\n.*1\. Shorter\n.* 51:1-51:18\n.*2\. Half a thought\n.* 52:1-52:18\n.*\[201~\r$/s,
  )
  agent.say(report('state=working:app=codex'))
  await window.waitFor('.review-queue', 'Review in progress')
  agent.say(report('state=idle:app=codex'))
  await window.waitForGone('.review-queue')
})

test('a review waits behind the message that its user is writing, and outlasts its window', async () => {
  const { app, window, agent, quilfen } = await windowWithAgent(project =>
    writeFileSync(join(project, 'a.ts'), LINES.join('\n')),
  )
  // A first letter without Enter makes this a message in progress, which the review must neither
  // cut into nor send off.
  await window.type('D')
  // A busy computer must not pass for a user who has had the time to look.
  await window.evaluate(`{
    const wait = setTimeout
    setTimeout = (then, ms, ...given) => wait(then, ms === ${UNSEEN_MS} ? 2000 : ms, ...given)
  }`)
  await quilfen('review', 'changes', 'Change', 'a.ts:1')
  await window.waitUntil('document.activeElement.matches(".awaited-view")')
  // The review's view already has the focus, but the letter still belongs to the message: the
  // agent hears "Do", and the editor takes the keyboard afterwards.
  await window.type('o')
  await expect.poll(agent.heard).toBe('Do')
  await window.waitFor('.cm-content:focus')
  await comment(window, LINES[0]!, 'Shorter')
  await window.press('Control+Enter')
  await window.waitFor('.review-comment', 'Shorter')
  await sendReview(window)

  // The second launch shares the home of the running app. Its own process ends, and the window it
  // asked for turns up among those of the first app.
  await (await launchApp({ home: app.home, words: ['--new-window'] })).exited
  const other = (await app.windows(2))[1]!
  await other.waitFor('.workspace-agent-row')
  await window.click('.terminal-webgl-canvas')
  await window.type(' NOT delete the')
  // Idle alone is not enough here: "Do NOT delete the" still stands unsent in the prompt, and a
  // paste would be added to it.
  agent.say(report('state=idle:app=codex'))
  await window.waitFor('.review-queue', 'Waiting for the message you are writing there')

  await lastPress(window.pressCloseButton())
  await other.click('.workspace-agent-row')
  await other.waitFor('.review-queue', 'Waiting for the message you are writing there')
  await other.click('.terminal-webgl-canvas')
  // The newline sends the message from the other window, and this frees the queue. The agent must
  // hear the full sentence and its Enter before the paste begins.
  await other.type(' file\n')
  await expect
    .poll(agent.heard)
    .toMatch(/^Do NOT delete the file\r\x1b\[200~Quillfen change review\n.*1\. Shorter.*\x1b\[201~\r$/s)
})

/**
 * Leaves the text in the composer without submitting it, so a caller can test a draft or send it
 * with Control+Enter. The selection runs from the click back to the start of the line, and it
 * covers the line only if the click lands behind its text.
 */
async function comment(window: DrivenWindow, line: string, text: string): Promise<void> {
  await window.click('.cm-line', line)
  await window.press('Shift+Home')
  await window.click('.leave-review')
  await window.enter(text)
}

/**
 * Expects the agent to be held up, as it waits for the queue to show. A free agent could get the
 * review before that text is seen.
 */
async function sendReview(window: DrivenWindow): Promise<void> {
  await window.click('.change-review > footer > .primary-button')
  await window.press('Control+Enter')
  await window.waitFor('.review-queue', 'Waiting in queue')
}

/**
 * Joins the raw files, so a caller that searches for a text with its JSON quotes, as `"Half a
 * th"`, finds that whole string and not the start of a longer one.
 */
function unsentTexts(home: string): string {
  const folder = join(dataFolderIn(home), 'unsent')
  return readdirSync(folder)
    .map(name => readFileSync(join(folder, name), 'utf8'))
    .join()
}
