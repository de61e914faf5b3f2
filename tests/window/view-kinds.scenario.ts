/*
 * Checks that the workbench handles views other than terminals, using views made up for the
 * purpose. The setup builds a script of page modules, starts the app, and loads the page again
 * with that script in place of its own, so tests can call into the page through `page`. The tests
 * build on each other: the note opened in the first is still docked in the second, and is restored
 * and closed in the third.
 */
import { beforeAll, expect, test } from 'vitest'
import { connectedWindow } from '../driver/connected-window'
import type { DrivenWindow } from '../driver/driven-window'
import { scriptOf } from '../driver/page-modules'
import { launchApp } from '../launch-app'

let window: DrivenWindow
let script: string

beforeAll(async () => {
  // Not awaited yet, so the script is built while the app starts.
  const building = scriptOf([
    'renderer/testing/made-up-views',
    'renderer/model/workbench/group-moves',
    'renderer/model/state/shell-store',
    'renderer/model/workbench/view-drag',
  ])
  window = await connectedWindow(await launchApp())
  script = await building
  // Gives the terminal a fixed name that the expected tab texts can rely on.
  await window.evaluate(
    `quilfen.createTemporaryTab().then(({ id }) => quilfen.renameSessionTab(id, 'shell'))`,
  )
  await loadWithMadeUpViews()
})

async function loadWithMadeUpViews(): Promise<void> {
  await window.reload('without scripts')
  await window.evaluate(`${script}; page.startWithMadeUpViews()`)
  await window.waitFor('.app-shell:not([inert])')
}

/** The tabs in order, the active one in capitals. */
const shows = (tabs: string) =>
  expect
    .poll(() =>
      window.evaluate(`[...document.querySelectorAll('.view-tab')]
        .map(tab => tab.matches('.is-active') ? tab.textContent.toUpperCase() : tab.textContent)
        .join(', ')`),
    )
    .toBe(tabs)

/**
 * The layout is JSON inside JSON, so it is parsed twice. The text starts with the number of
 * groups, followed by the kind of each item: `2 terminal terminal browser` is two groups with
 * three items.
 */
const storedItems = () =>
  window.evaluate(`quilfen.getSnapshot().then(({ workbenchViewsJson: [view] }) => {
    const { groups, items } = JSON.parse(JSON.parse(view).layoutJson)
    return [groups.length, ...items.map(({ kind }) => kind)].join(' ')
  })`)

test('a leaf of another kind is opened, cycled to, docked and focused, and keeps its element', async () => {
  await window.evaluate('page.openNote("note")')
  await shows('shell, NOTE')
  await window.waitFor('.note:focus')
  await window.type('kept')
  // Keeps the element itself for a comparison at the end. The closing 0 is what evaluate returns,
  // in place of an element.
  await window.evaluate('globalThis.first = document.querySelector(".note"); 0')
  await window.press('Meta+Shift+BracketRight')
  await window.waitFor('.terminal-native-input:focus')
  await window.waitForGone('.note')
  await window.press('Meta+Digit2')
  await window.waitFor('.note:focus')

  // Docks the note 20 times, on each side in turn. Ids are read anew in each step because a drop
  // changes the layout, and the frame in between lets the page draw it.
  await window.evaluate(`(async () => {
    for (let round = 0; round < 5; round++) {
      for (const placement of ['UP', 'LEFT', 'DOWN', 'RIGHT']) {
        const { groups, items } = page.shell.getState().workbenchLayout
        page.startPaneDrag('note')
        await page.dropViewOnGroup(groups[0].id, items[0].id, placement)
        await new Promise(requestAnimationFrame)
      }
    }
  })()`)
  // Both leaves now share one active tab, whose text ends with their number, 2.
  await shows('SHELL · NOTE2')
  await window.waitFor('.note:focus')
  await window.press('Meta+Alt+ArrowLeft')
  await window.waitFor('.is-focused .terminal-native-input:focus')
  await window.press('Meta+Alt+ArrowRight')
  await window.waitFor('.is-keyboard-focused > .note:focus')
  await window.waitForGone('.terminal-pane.is-focused')

  await window.evaluate('page.shell.setState({ connectionState: "connecting" })')
  await window.waitForGone('.note')
  // Pressed while the connection is away. The terminal must have the keyboard once the connection
  // is back.
  await window.press('Meta+Alt+ArrowLeft')
  await window.evaluate('page.shell.setState({ connectionState: "connected" })')
  await window.waitFor('.is-focused .terminal-native-input:focus')
  await window.press('Meta+Alt+ArrowRight')
  await window.waitFor('.note:focus')
  // Gives false if the element was made anew, so this proves both that it is the same one and that
  // its text was kept.
  expect(await window.evaluate('first === document.querySelector(".note") && first.value')).toBe('kept')
})

test('a covering view has a tab among the others, and gives way to what was in front', async () => {
  await window.evaluate('page.openPoster()')
  await shows('shell · note2, POSTER')
  await window.waitForGone('.note')
  await window.waitFor('.covering-view:focus')
  await window.press('Meta+Shift+BracketLeft')
  await shows('SHELL · NOTE2, poster')
  await window.click('.view-tab-select', 'poster')
  await window.waitFor('.poster')
  // Closing the view in front brings back the tab that was there before, with the keyboard in the
  // note.
  await window.click('[title="Close poster"]')
  await shows('SHELL · NOTE2')
  await window.waitFor('.note:focus')
})

test('the leaf comes back after a reload, and closes with its group', async () => {
  await window.press('Meta+KeyT')
  // Storing happens after the key press, so the reload has to wait until the new tab is in the
  // stored layout.
  await expect.poll(storedItems).toBe('2 terminal terminal browser')
  await loadWithMadeUpViews()
  await window.click('.view-tab-select', 'note')
  await window.waitFor('.note')
  // Closes the whole group, shell and note together, which leaves the terminal of the new tab.
  await window.press('Meta+Shift+KeyW')
  await expect.poll(storedItems).toBe('1 terminal')
  await window.waitFor('.terminal-native-input:focus')
})
