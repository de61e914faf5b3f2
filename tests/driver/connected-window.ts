import type { DrivenApp } from '../driver'
import type { DrivenWindow } from './driven-window'

/** The window of a first start when its user has chosen the language and allowed the service. */
export async function connectedWindow(app: DrivenApp): Promise<DrivenWindow> {
  const window = await app.mainWindow()
  await window.waitFor('dialog')
  await window.press('Enter')
  await window.click('button', 'Install service')
  await window.waitFor('.connection-dot.connected')
  return window
}
