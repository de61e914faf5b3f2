/*
 * Opens an HTML file of a workspace in the browser view, restarts the application and expects the
 * same page again without a further click.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { connectedWindow } from '../driver/connected-window'
import { launchApp } from '../launch-app'

// A request for the icon would fail.
const PAGE = '<link rel="icon" href="data:,"><p>Welcome</p>'

test('a tab shows its HTML file again after a restart', async () => {
  const app = await launchApp({ prepare: home => writeFileSync(join(home, 'site.html'), PAGE) })
  const window = await connectedWindow(app)
  await window.evaluate(`quilfen.createWorkspace(${JSON.stringify(app.home)}, 'Shop')`)
  await window.click('.workspace-row', 'Shop')
  await window.click('.file-row', 'site.html')
  await window.click('[aria-label="View in Browser"]')
  // Looks the page up anew on each try, so one that is still missing or empty only costs another
  // try.
  const expectSite = () =>
    vi.waitFor(async () => {
      const site = await app.embedded('webview', 'site.html')
      expect(await site.evaluate('document.body.innerText')).toBe('Welcome')
    })
  await expectSite()
  await (await app.restart()).waitFor('.browser-profile')
  await expectSite()
})
