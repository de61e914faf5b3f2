import type { DrivenApp } from '../driver'
import { connectedWindow } from '../driver/connected-window'
import type { DrivenWindow } from '../driver/driven-window'

/** The window of a first start with one terminal, which has the keyboard. */
export async function terminalWindow(app: DrivenApp): Promise<DrivenWindow> {
  const window = await connectedWindow(app)
  await window.click('.rail-nav-item', 'New terminal')
  await window.waitFor('.terminal-native-input:focus')
  return window
}

/** The middle of a cell of that terminal on the page. */
export function cellAt(window: DrivenWindow, column: number, row: number): Promise<{ x: number; y: number }> {
  return window.evaluate(`quilfen.getSnapshot().then(({ temporaryTabs: [{ panes: [{ columns, rows }] }] }) => {
    const { left, top, width, height } = document.querySelector('.terminal-webgl-canvas').getBoundingClientRect()
    return { x: left + (width * (${column} + 0.5)) / columns, y: top + (height * (${row} + 0.5)) / rows }
  })`)
}
