/*
 * Checks how usage is shown, first in the status bar and then in agent management. Both tests
 * share one app, whose home is given a transcript for each of two agents before it starts. The
 * first test saves a choice in the settings, so the status bar reads differently afterwards.
 */
import { join } from 'node:path'
import { beforeAll, expect, test } from 'vitest'
import { writeTranscriptOfNow } from '../../src/service/agent-history/testing/write-transcript'
import type { DrivenApp } from '../driver'
import { connectedWindow } from '../driver/connected-window'
import type { DrivenWindow } from '../driver/driven-window'
import { launchApp } from '../launch-app'

let app: DrivenApp
let window: DrivenWindow

beforeAll(async () => {
  app = await launchApp({
    prepare(home) {
      writeTranscriptOfNow(home, 'claude', join(home, 'storefront'))
      writeTranscriptOfNow(home, 'codex', join(home, 'ledger-api'))
    },
  })
  window = await connectedWindow(app)
})

/**
 * Runs of white space become one space, so line breaks in the layout do not matter to the
 * comparison.
 */
const textOf = (selector: string) =>
  window.evaluate<string>(
    `document.querySelector(${JSON.stringify(selector)}).innerText.replace(/\\s+/g, ' ')`,
  )

test('the status bar tells the limits as the user has chosen', async () => {
  await window.waitFor('.quota-chip', '34%')
  expect(await textOf('.quota-indicator')).toBe('5h 12% 2h 0m 1w 34% 2h 0m')
  await window.click('.quota-indicator')
  await window.waitFor('.quota-window', '65% under pace · At this pace: ~34% used by reset')
  expect(await window.unnamedControls()).toEqual([])
  await window.press('Escape')

  await window.click('[data-guide="settings"]')
  await window.click('[role="tab"]', 'Customization')
  await window.click('.quota-periods label', '5 hours')
  // With five hours switched off, one period is left, and it can no longer be switched off.
  await window.waitFor('.quota-periods input:disabled')
  await window.click('[data-setting-id="customization.quota-value"] button')
  await window.click('[role="option"]', 'Remaining')
  await window.waitFor('.quota-preview', '66%')
  await window.click('.primary-button', 'Save')
  await window.waitForGone('dialog')
  // The same limit told the other way round: 34% used is 66% remaining, and the five-hour part is
  // gone.
  expect(await textOf('.quota-indicator')).toBe('1w 66% 2h 0m')
})

test('agent management shows where the tokens went', async () => {
  await window.click('[data-guide="agent-management"]')
  await window.waitFor('.usage-stats', '729')
  expect(await textOf('.usage-providers')).toContain('Claude Code')
  await window.click('.word-tabs button', 'Claude Code')
  await window.waitFor('.usage-breakdown', 'storefront')
  expect(await window.unnamedControls()).toEqual([])
  await window.press('Escape')
  await window.waitForGone('dialog')
})
