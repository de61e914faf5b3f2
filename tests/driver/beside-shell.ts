import type { DrivenWindow } from './driven-window'

/** Drags the tab in front over that of the terminal, and beside it as soon as the window shows that one. */
export async function standBesideShell(window: DrivenWindow): Promise<void> {
  const shell = await middleOf(window, '.view-tab:not(.is-active)')
  await window.pointer('mousePressed', await middleOf(window, '.view-tab.is-active'))
  await window.pointer('mouseMoved', { x: shell.x + 20, y: shell.y }, 'left')
  await window.pointer('mouseMoved', shell, 'left')
  await window.waitFor('.view-tab.is-active', 'shell')
  const beside = { x: 1000, y: 400 }
  await window.pointer('mouseMoved', beside, 'left')
  await window.waitFor('.browser-dock-preview')
  await window.pointer('mouseReleased', beside)
  await window.waitFor('.browser-viewport')
}

export function middleOf(window: DrivenWindow, selector: string): Promise<{ x: number; y: number }> {
  return window.evaluate(`(() => {
    const { x, y, width, height } = document.querySelector('${selector}').getBoundingClientRect()
    return { x: x + width / 2, y: y + height / 2 }
  })()`)
}
