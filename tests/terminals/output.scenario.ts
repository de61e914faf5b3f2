/*
 * Prints a large amount in a pane and checks that a page which draws it ends with the same screen
 * as the service. Frames go from the service through a client in the test into the page as JSON,
 * while the page's own requests for a snapshot wait in its asked queue until the test answers
 * them. The test replaces the launched page with a bare canvas and puts the drawing classes
 * together itself.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import type { ServiceEvent } from '../../src/domain/service/service-event'
import { screenOf, startTestService } from '../../src/service/testing/test-service'
import type { DrivenApp } from '../driver'
import type { DrivenWindow } from '../driver/driven-window'
import { windowWithModules } from '../driver/page-modules'
import { launchTestApp } from '../shell/test-app'

let app: DrivenApp
let window: DrivenWindow

beforeAll(async () => {
  app = await launchTestApp()
  window = await windowWithModules(
    app,
    'domain/preferences/app-preferences',
    'domain/terminals/cells',
    'domain/terminals/terminal-themes',
    'renderer/features/terminals/drawing/terminal-renderer',
    'renderer/features/terminals/frames/terminal-frame-presenter',
    'renderer/features/terminals/frames/terminal-view',
  )
})

test('what a terminal prints is drawn as it stands there, however much it is', async () => {
  const service = await startTestService()
  const client = await service.connect('page')
  const tab = await client.createTemporaryTab()
  const paneId = tab.panes[0]!.id
  const { epoch } = await client.acquireControl(tab.id, false)
  const type = (text: string) => client.sendInput(paneId, epoch, Buffer.from(text))
  // The names are assigned without a declaration, which makes them globals of the page that the
  // later evaluate calls can reach.
  await window.evaluate(`
    document.body.innerHTML = '<canvas></canvas>'
    renderer = new page.TerminalRenderer(document.querySelector('canvas'), {
      preferences: page.DEFAULT_APP_PREFERENCES, theme: page.TERMINAL_THEMES.dark, onMetricsChange() {}, onCanvasLost() {} })
    draws = animationFrames = 0
    const count = () => { animationFrames++; requestAnimationFrame(count) }
    count()
    presenter = new page.TerminalFramePresenter(frame => { draws++; renderer.render(frame.grid); renderer.flush() })
    asked = []
    const subscribeTerminal = () => new Promise(resolve => asked.push(resolve))
    view = new page.TerminalView('pane', { subscribeTerminal }, presenter, error => { throw error })
    view.resubscribe().then(() => 0)
    rows = () => presenter.newest.grid.lines.map((_, row) =>
      page.rowCells(presenter.newest.grid, row).map(cell => cell.text).join('').trimEnd())`)
  // Takes a new snapshot for each request and looks again afterwards, since a request can be added
  // while the snapshot is fetched.
  const answerPage = async () => {
    while (await window.evaluate('asked.length > 0')) {
      const snapshot = await client.subscribeTerminal(paneId)
      // Another change may have brought the answer by now.
      await window.evaluate(`asked.shift()?.(${JSON.stringify(snapshot)})`)
    }
  }
  // Listens before the first snapshot is fetched, so a frame that comes between the two is still
  // passed on.
  client.on('event', async (event: ServiceEvent) => {
    if (event.kind !== 'terminalFrame') return
    await window.evaluate(`view.receive(${JSON.stringify(event)})`)
    await answerPage()
  })
  await answerPage()

  await type('seq 1 200000; printf "한😀"; read\n')
  await vi.waitFor(async () => expect(await window.evaluate('rows()')).toContain('한😀'), 20_000)
  const rows = await window.evaluate<string[]>('rows()')
  expect(rows.join('\n').trimEnd()).toBe(await screenOf(service, paneId))
  expect(rows).toContain('200000')
  // Both characters are two cells wide, so the cursor stands at 2 + 2 = 4, and read keeps a new
  // prompt from moving it.
  expect(await window.evaluate('presenter.newest.grid.cursor.column')).toBe(4)
  const { draws, animationFrames } = await window.evaluate<Record<string, number>>(
    '({ draws, animationFrames })',
  )
  // More than three draws show that the output was drawn on its way, and the upper bound that
  // frames are gathered into at most one draw per animation frame.
  expect(draws).toBeGreaterThan(3)
  expect(draws).toBeLessThanOrEqual(animationFrames!)
})
