/*
 * Drives the app with a replayed agent to see how what an agent shows meets a user who is busy:
 * commenting on a page, typing in a terminal, or writing in the page itself. Each test sets up its
 * own page server and its own window with an agent, so none relies on another. Commands given
 * through `quilfen` stand for what the agent does, reports passed to `agent.say` set its state,
 * and `agent.heard` tells what has reached it. The handle of the embedded page comes from
 * `siteOf`, which has to wait until the app has made one.
 */
import { writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { expect, onTestFinished, test } from 'vitest'
import { TYPING_PAUSE_MS } from '../../src/domain/typing-pause'
import { UNSEEN_MS } from '../../src/domain/unseen'
import { report } from '../../src/service/agents/testing/replayed-agent'
import type { DrivenApp } from '../driver'
import type { DrivenWindow } from '../driver/driven-window'
import { windowWithAgent } from '../driver/window-with-agent'

/**
 * Play and Pause lie on the same spot, and Later is far from the areas dragged over below. The
 * script makes the page's own querySelector and getBoundingClientRect useless, so highlights and
 * selectors must come out right without relying on them.
 */
const PAGE = `<!doctype html><title>Shop</title>
<style>
  body { height: 3000px; margin: 0; font: 16px sans-serif }
  button { position: absolute; left: 40px; width: 200px; height: 40px }
</style>
<script>document.querySelector = () => null; Element.prototype.getBoundingClientRect = () => new DOMRect()</script>
<button style="top: 40px">Play</button>
<button style="top: 40px">Pause</button>
<button id="buy" style="top: 120px">Buy</button>
<button style="top: 300px" role="link">Later</button>`

/** The same page at every address. */
async function serve(page: string): Promise<string> {
  const server = createServer(({ url }, response) => {
    response.setHeader('content-type', 'text/html')
    // The slow page takes a second, during which a command that did not wait would still find the
    // page before it.
    setTimeout(() => response.end(page), url === '/slow' ? 1000 : 0)
  })
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
  // Registers with the running test, so this may only be called from within one.
  onTestFinished(() => void server.close())
  return `http://localhost:${(server.address() as AddressInfo).port}/`
}

async function siteOf(app: DrivenApp, address: string): Promise<DrivenWindow> {
  // The lookup rejects as long as there is no such page, and the catch turns that into another
  // round of polling. The poll gives no value back, hence the second lookup.
  await expect.poll(() => app.embedded('webview', address).catch(() => undefined)).toBeDefined()
  return app.embedded('webview', address)
}

test('comments on a page that an agent has opened reach it as one prompt with its pictures', async () => {
  const address = await serve(PAGE)
  const { app, window, agent, quilfen } = await windowWithAgent()
  // The agent's next command finds the page itself, and not the one before.
  for (const url of [`${address}other`, `${address}slow`, address]) {
    await quilfen('review', 'browser', url)
    const { stdout } = await quilfen('browser', 'overview')
    // The first line has to name the exact address. The s flag lets the dots cross line breaks, so
    // "Buy" may come anywhere after it.
    expect(stdout).toMatch(new RegExp(`^page: "Shop" +"${url}"\n.*"Buy"`, 's'))
  }

  await window.waitFor('.browser-agent.is-connected', 'Codex')
  const site = await siteOf(app, address)
  // The window's scale and the page's zoom both change here, so that marks which ignore either of
  // them would miss their elements.
  await window.evaluate(
    'quilfen.getAppPreferences().then(all => quilfen.setAppPreferences({ ...all, appScale: 1.25 }))',
  )
  await site.waitUntil('document.hasFocus()')
  await window.press('Control+Equal')
  await site.waitUntil('devicePixelRatio > 1.1')
  await window.click('.browser-comment')
  await window.hover('.browser-review-layer')
  const { x, y } = await window.evaluate<{ x: number; y: number }>(
    `(({ x, y }) => ({ x, y }))(document.querySelector('.browser-review-layer').getBoundingClientRect())`,
  )
  // Both points count from the corner of the review layer. With equal points, this is a plain
  // press, as for Buy below.
  const drag = async (from: [number, number], to: [number, number]) => {
    await window.pointer('mouseMoved', { x: x + from[0], y: y + from[1] })
    await window.pointer('mousePressed', { x: x + from[0], y: y + from[1] })
    await window.pointer('mouseMoved', { x: x + to[0], y: y + to[1] }, 'left')
    await window.pointer('mouseReleased', { x: x + to[0], y: y + to[1] })
  }
  const highlights = () =>
    window.evaluate<number>(`document.querySelectorAll('.browser-review-target-highlight').length`)
  await drag([20, 30], [420, 130])
  await expect.poll(highlights).toBe(2)
  // The comment is typed in three pieces, "Make ", "it " and "green", with a failure, a new state
  // and a new target in between. The draft has to read "Make it green" in the end.
  await window.enter('Make ')
  // A request that has failed ends neither the agent nor the comment.
  agent.say(report('state=error:app=codex'))
  await window.waitFor('.agent-status-indicator.failed')
  await window.type('it ')
  agent.say(report('state=working:app=codex'))
  await window.waitFor('.agent-status-indicator.working')
  // Picks a single element in place of the two that were dragged over, while the text already
  // typed stays.
  await drag([100, 170], [100, 170])
  await window.waitFor('.browser-review-composer', 'Buy')
  expect(await highlights()).toBe(1)
  await window.type('green')
  await window.press('Control+Enter')
  await window.waitFor('.browser-review-drafts', 'Make it green')
  // The layer covers the page, so the wheel has to be passed on for the page to scroll.
  await window.wheel('.browser-review-layer', 200)
  await site.waitUntil('scrollY > 100')
  await window.click('.browser-review-tools button', 'Capture area')
  // The area is 260 - 30 = 230 wide and 210 - 150 = 60 high, which the prompt gives as 230x60.
  await drag([30, 150], [260, 210])
  await window.waitFor('.browser-review-composer img')
  await window.enter('Remove it')
  // A look at the living page loses nothing.
  await window.click('.browser-comment')
  await window.waitForGone('.browser-review-composer')
  await window.click('.browser-comment')
  await window.waitFor('.browser-review-drafts', 'Remove it')
  await window.click('.browser-review-drafts > .primary-button')
  await window.enter('Thanks')
  await window.press('Control+Enter')
  // The agent is still working, so the review has to wait until it reports that it is idle.
  await window.waitFor('.review-queue', 'Waiting in queue')
  // The value of the block is its last expression: no more text than fits, even when the queue is
  // only 138 pixels wide.
  const isWhole = `{
    document.querySelector('.review-queue').style.width = '138px'
    const { scrollWidth, clientWidth } = document.querySelector('.review-queue-text')
    scrollWidth <= clientWidth
  }`
  expect(await window.evaluate(isWhole)).toBe(true)
  // Enter would answer the question.
  agent.say(report('state=blocked:app=codex'))
  await window.waitFor('.agent-status-indicator[aria-label="Needs attention"]')
  await window.waitFor('.review-queue button:disabled', 'Send now')
  agent.say(report('state=idle:app=codex'))
  // The carriage return is the Enter that submits the prompt, so by then the whole text has
  // arrived.
  await expect.poll(agent.heard).toContain('\r')
  // The pictures come first, then the note for the whole review, then the comments in the order in
  // which they were made. Buy is named by its id.
  expect(agent.heard()).toMatch(
    /^\S*Screenshot 1: .*\.png .*Reviewer note: Thanks\n\n1\. Make it green\n.* "#buy"\n.*2\. Remove it\n.*\(230x60\)/s,
  )

  await window.click('.view-tab', 'localhost')
  await window.hover('.browser-review-layer')
  await drag([30, 150], [260, 210])
  await window.waitFor('.browser-review-composer img')
  await window.type('Written ')
  // The agent ends in the middle of a comment. The field has to keep its text and the keyboard, so
  // that "Written " and "on" join up.
  agent.exit()
  await window.waitForGone('.browser-agent.is-connected')
  await window.type('on')
  expect(await window.evaluate(`document.querySelector('.browser-review-composer textarea').value`)).toBe(
    'Written on',
  )
  await window.press('Control+Enter')
  await window.waitFor('.browser-agent-lost')
})

test('who presses a terminal while a page comes in front of it by itself types on there, and presses nothing in the page', async () => {
  const address = await serve(
    '<script>heard = []; onmousedown = onkeydown = ({ type }) => heard.push(type)</script>',
  )
  const { app, window, agent, quilfen } = await windowWithAgent()
  // The page will take the place of the canvas, so a press at its middle is meant for the terminal
  // but falls on the page.
  const spot = await window.evaluate<{ x: number; y: number }>(`{
    const { x, y, width, height } = document.querySelector('.canvas').getBoundingClientRect()
    ;({ x: x + width / 2, y: y + height / 2 })
  }`)
  await window.type('s')
  // A busy computer must not pass for a user who has had the time to look.
  await window.evaluate(`{
    const wait = setTimeout
    setTimeout = (then, ms, ...given) => wait(then, ms === ${UNSEEN_MS} ? 20_000 : ms, ...given)
  }`)
  await quilfen('review', 'browser', address)
  const site = await siteOf(app, address)
  // Also asks for `heard`, so that the page's listeners are known to be in place before the press.
  const isSeen = () => site.waitUntil('document.visibilityState === "visible" && globalThis.heard')
  await isSeen()
  await window.pointer('mousePressed', spot)
  await window.pointer('mouseReleased', spot)
  await window.type('word')
  // The "s" was typed before the page came and the rest after the press, and one terminal has to
  // get it all.
  await expect.poll(agent.heard).toBe('sword')
  await isSeen()
  expect(await site.evaluate('heard')).toEqual([])
})

test('a page that its user has taken over stays theirs over a restart, and what its agent shows next opens beside it', async () => {
  const address = await serve('<textarea></textarea>')
  const { app, window, quilfen } = await windowWithAgent()
  for (const path of ['a', 'b']) await quilfen('review', 'browser', address + path)
  const site = await siteOf(app, `${address}b`)
  await window.waitForGone('[data-canvas-passed-over]')
  // A press in the page takes it over from the agent, which is then paused.
  await site.click('textarea')
  await window.waitFor('.browser-agent.is-paused')
  await window.type('Dear')
  // Comes between two halves of what the user writes. Neither the text nor the page may change for
  // it, and the third page opens beside this one instead.
  await quilfen('review', 'browser', `${address}c`)
  await window.type(' Ann')
  await site.waitUntil(`document.querySelector('textarea').value === 'Dear Ann'`)
  await window.click('.browser-agent', 'Hand back')
  const next = await siteOf(app, `${address}c`)
  expect(await site.evaluate('location.pathname')).toBe('/b')

  await window.waitForGone('[data-canvas-passed-over]')
  await next.click('textarea')
  await window.waitFor('.browser-agent.is-paused')
  // The handles from before the restart belong to the old run, so only the new window is used from
  // here on.
  const later = await app.restart()
  await later.waitFor('.browser-agent.is-paused')
  await expect(quilfen('browser', 'reload')).rejects.toThrow('The user is controlling this page.')
  await later.click('.browser-agent', 'Hand back')
  await later.waitForGone('.browser-agent.is-paused')
  expect((await quilfen('browser', 'overview')).stdout).toContain(address)
})

test('a file comes in front by itself only when its user has left the text that they are writing', async () => {
  const address = await serve('<textarea></textarea><p>End')
  const { app, window, quilfen } = await windowWithAgent(project => writeFileSync(join(project, 'a.ts'), ''))
  await quilfen('review', 'browser', address)
  const site = await siteOf(app, address)
  await window.waitForGone('[data-canvas-passed-over]')
  await site.click('textarea')
  await quilfen('open', 'a.ts')
  // Rests longer than the typing pause and the unseen time together, so that time alone is shown
  // not to bring the file in front.
  const typeAfterRest = async (letter: string) => {
    await sleep(TYPING_PAUSE_MS + UNSEEN_MS)
    await window.type(letter)
  }
  await typeAfterRest('a')
  await site.waitUntil('document.activeElement.value === "a"')
  await window.click('.browser-address input')
  await typeAfterRest('b')
  expect(await window.evaluate('document.activeElement.value')).toBe('b')
  // The paragraph is no field to write in, so this press ends the writing, and the file's editor
  // may come with the keyboard.
  await site.click('p')
  await window.waitFor('.cm-content:focus')
})
