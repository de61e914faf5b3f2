import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { PROJECT, REAL_AGENTS } from './agent-home'
import { openAgentWindow } from './agent-window'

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
