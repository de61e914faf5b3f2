import { writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { expect, onTestFinished, test } from 'vitest'
import { UNSEEN_MS } from '../../src/domain/unseen'
import { PROJECT, REAL_AGENTS } from './agent-home'
import { openAgentWindow } from './agent-window'
import { PAGE_PORT } from './scripted-model'

test.each(['claude', 'codex'] as const)(
  '%s has its changes reviewed, and gets the comments when it is free',
  async kind => {
    const { app, window, model, pane } = await openAgentWindow()
    writeFileSync(join(app.home, PROJECT, 'greeting.txt'), 'One\nHello\nworld\nEnd\n')
    await window.evaluate('quilfen.installAllAgentIntegrations()')
    await pane.send(REAL_AGENTS[kind].start)
    await pane.untilState('IDLE')
    await pane.send('DO:review')
    while (!(await window.evaluate('document.querySelector(".change-review")?.ariaLabel'))) {
      if ((await pane.agent())?.state === 'NEEDS_ACTION') await pane.answer('Enter')
    }
    await expect.poll(pane.screen).toContain('The tool has run.')
    for (const line of ['Hello', 'world']) {
      await window.click('.cm-line', line)
      await window.press('Shift+Home')
      await window.click('.leave-review')
      await window.enter(`Not ${line},\n\x1b[201~but DO:hello`)
      await window.press('Control+Enter')
    }

    await window.click('.view-tab:not(.is-active) .view-tab-select')
    await pane.send('DO:slow')
    await pane.untilState('WORKING')
    await window.click('.view-tab:not(.is-active) .view-tab-select')
    await window.click('.change-review > footer > .primary-button')
    await window.press('Control+Enter')
    await window.waitFor('.review-queue', 'Waiting in queue')
    const withReview = () =>
      model.requests.filter(request => JSON.stringify([request]).includes('Quillfen change review\\n'))
    const answers = model.answeredAt.length
    await expect.poll(() => model.answeredAt.length, { timeout: 40_000 }).toBeGreaterThan(answers)
    expect(withReview()).toEqual([])
    await expect.poll(withReview).not.toEqual([])
    const [asked] = withReview()
    expect(JSON.stringify(asked)).toMatch(
      /1\. Not Hello,\\n\[201~but DO:hello\\n.* 2:1-2:6\\n.*2\. Not world,\\n\[201~but DO:hello\\n.* 3:1-3:6\\n/,
    )
    await window.waitForGone('.review-queue')
  },
)

test.each(['claude', 'codex'] as const)(
  '%s shows a page, and gets the comments on it with their picture',
  async kind => {
    const server = createServer((_request, response) => {
      response.setHeader('content-type', 'text/html')
      response.end('<title>Shop</title><button id="buy" style="position: fixed; inset: 0">Buy</button>')
    })
    server.listen(PAGE_PORT)
    onTestFinished(() => {
      server.close()
      server.closeAllConnections()
    })
    const { window, model, pane } = await openAgentWindow()
    await window.evaluate('quilfen.installAllAgentIntegrations()')
    await pane.send(REAL_AGENTS[kind].start)
    await pane.untilState('IDLE')
    await pane.send('DO:page')
    while (!(await window.evaluate('document.querySelector(".browser-comment") !== null'))) {
      if ((await pane.agent())?.state === 'NEEDS_ACTION') await pane.answer('Enter')
    }
    await expect.poll(pane.screen).toContain('The tool has run.')
    await window.waitFor('.shell-site.is-shown')
    // Whoever presses earlier means what was there before.
    await sleep(UNSEEN_MS)
    await window.click('.browser-comment')
    await window.click('.browser-review-layer')
    await window.waitFor('.browser-review-composer', 'Buy')
    await window.enter('Greener, and DO:hello')
    await window.press('Control+Enter')
    await window.click('.browser-review-tools button', 'Capture area')
    await window.drag('.browser-review-notice, .browser-review-layer', '.browser-review-drafts')
    await window.waitFor('.browser-review-composer img')
    await window.enter('Flatter')
    await window.press('Control+Enter')
    await window.click('.browser-review-drafts > .primary-button')
    await window.press('Control+Enter')
    const asked = () =>
      model.requests
        .map(request => JSON.stringify([request]))
        .find(text => text.includes('Quillfen browser review\\n'))
    await expect.poll(asked).toBeDefined()
    expect(asked()).toMatch(
      /1\. Greener, and DO:hello.*Selector: [\\"]+#buy[\\"]+.*2\. Flatter.*Screenshot 1: attached image/,
    )
    expect(asked()).toMatch(/image\/png/)
  },
)
