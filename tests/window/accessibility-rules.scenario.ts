/*
 * Walks one window from first start through files, changes, browser, settings, notifications and
 * workflows, and lets axe judge what shows at each stop. It is a single long test because every
 * step begins in the state that the step before left behind. The inner helper waits for a part,
 * judges it in both themes and records faults without stopping, so one run reports on the whole
 * walk.
 */
import { readFileSync } from 'node:fs'
import { createServer } from 'node:http'
import { createRequire } from 'node:module'
import type { AddressInfo } from 'node:net'
import { expect, onTestFinished, test } from 'vitest'
import { SETTINGS_TABS } from '../../src/domain/settings/settings-pages'
import { t } from '../../src/locales/i18n'
import { shell, writeTree } from '../../src/service/testing/files'
import { startAgent } from '../driver/window-with-agent'
import { launchApp } from '../launch-app'

/**
 * Read as text, because axe has to run inside the page and not in this process.
 */
const AXE = readFileSync(createRequire(import.meta.url).resolve('axe-core/axe.min.js'), 'utf8')
const WINDOW = '.app-shell, .shell-site'
/**
 * Written over the commit that the project starts with: "two" becomes "three" in notes.txt, which
 * gives the Changes tab a line to show, while the other files are new to git.
 */
const FILES = {
  'notes.txt': 'one\nthree\n',
  'table.csv': 'name,value\nAnn,1\n',
  'data.json': '{ "id": null }',
  'tasks.md': '# Tasks\n\n- [ ] One\n- [x] Two\n',
}

test('axe finds nothing wrong in what the window shows, in both themes', async () => {
  // Port 0 lets the system pick a free one, which is read back when the address is typed.
  const server = createServer((_, response) => response.end('A page')).listen(0, '127.0.0.1')
  onTestFinished(() => void server.close())
  // A colour that is still changing would be judged halfway.
  const app = await launchApp({ chromiumFlags: ['--force-prefers-reduced-motion'] })
  const window = await app.mainWindow()
  // This defines the global that each check calls. A reload would lose it, and the style sheet
  // below too.
  await window.evaluate(AXE)
  // Axe would take what is fixed in the body for cut off, and dialogs for covered: it does not know the top layer, and
  // what stands above them there is empty.
  await window.evaluate(`{
    const help = new CSSStyleSheet()
    help.insertRule('body { height: 100vh }')
    help.insertRule('dialog { z-index: 1000 }')
    help.insertRule('dialog > :is(shell-front, .above-dialogs) { display: none }')
    document.adoptedStyleSheets.push(help)
  }`)

  const check = async (part: string, text?: string) => {
    await window.waitFor(part, text)
    // The light theme has no rule list, so axe applies its defaults; the dark one repeats only the
    // contrast rule. A pass for contrast is demanded as well, since a part without text would
    // otherwise count as faultless. The selector lands between single quotes, so it must not
    // contain any.
    const faults = await window.evaluate(`(async () => {
      const { dataset } = document.documentElement
      const faults = []
      for (const [theme, runOnly] of [['light'], ['dark', 'color-contrast']]) {
        dataset.theme = theme
        const { violations, passes } = await axe.run('${part}', { runOnly, resultTypes: ['violations'] })
        if (!passes.some(({ id }) => id === 'color-contrast')) faults.push([theme, 'No text was judged.'])
        for (const { id, nodes } of violations)
          for (const { html, failureSummary } of nodes) faults.push([theme, id, html, failureSummary])
      }
      return faults
    })()`)
    // A soft expectation fails the test but lets the later stops still be judged.
    expect.soft(faults, `${part}: ${text}`).toEqual([])
  }

  await check('dialog', 'Choose your language')
  await window.press('Enter')
  await check('dialog', 'Install service')
  await window.click('button', 'Install service')
  await window.waitFor('.connection-dot.connected')

  const { quilfen } = await startAgent(window, app.home, project => {
    writeTree(project, { 'notes.txt': 'one\ntwo\n' })
    shell(project, 'git init -q; git add .; git commit -qm Start')
    writeTree(project, FILES)
  })
  await window.press('Meta+KeyD')
  await window.waitFor('.pane-header')
  await check(WINDOW, 'notes.txt')

  await window.evaluate(`quilfen.setAppPreferences({ documentViewMode: 'preview' })`)
  // Each text occurs in its own file alone, so finding it proves that the canvas has left the file
  // before.
  for (const [name, text] of Object.entries({
    'notes.txt': 'three',
    'table.csv': 'Ann',
    'data.json': 'null',
    'tasks.md': 'Two',
  })) {
    await window.click('.file-row', name)
    await check('.canvas', text)
  }
  await window.click('.file-sidebar [role=tab]', 'Changes')
  await window.click('.diff-row', 'notes.txt')
  await window.waitFor('.diff-editor', 'three')
  await check(WINDOW)

  await window.rightClick('.new-tab-button')
  await check('dialog', 'Open homepage')
  await window.click('.row', 'Browser')
  await window.click('dialog input[type="text"]')
  // Selects what the field holds, so that the address replaces it.
  await window.press('Control+KeyA')
  await window.enter(`http://localhost:${(server.address() as AddressInfo).port}`)
  await check('dialog', 'Start browsing')
  await window.click('.primary-button')
  await window.waitFor('.shell-site')
  await check(WINDOW)

  await window.click('[data-guide="settings"]')
  // Going by the product's own list, a tab added there is judged here without a change.
  for (const tab of SETTINGS_TABS) {
    await window.click('.dialog-tabs button', t(`settings.tabs.${tab}`))
    await check('dialog')
  }
  await window.press('Escape')
  await window.waitForGone('dialog')

  await quilfen('notify', 'Built')
  await window.click('.notification-history-button')
  await check('dialog', 'Built')
  await window.press('Escape')
  await window.waitForGone('dialog')

  await window.click('.rail-nav-item', 'Workflows')
  await check('dialog', 'Create workflow')
  await window.click('.new-workflow .word-choice label', 'YAML')
  await window.click('.new-workflow input[type="text"]')
  await window.enter('nightly')
  await window.click('button:not(:disabled)', 'Create workflow')
  await check('dialog', 'Run now')
  await window.click('button:not(:disabled)', 'Run now')
  // The run is expected to fail; what matters is that a finished run with its status is on show
  // when axe looks.
  await window.waitFor('.workflow-run-status', 'Failed')
  await check('dialog')
}, 120_000)
