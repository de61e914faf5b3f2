/*
 * Checks what surrounds the views: toasts, menus, dialogs, the tab bar, the workspace rail, and
 * windows that come back or restart. All tests share one app and one window, and later ones need
 * what earlier ones leave, such as the terminal opened in the first. Toasts are sent as events in
 * the page, the way `send` does it, and tests that open a second window or cause page errors clear
 * them away again.
 */
import { beforeAll, expect, test } from 'vitest'
import type { DrivenApp } from '../driver'
import { connectedWindow } from '../driver/connected-window'
import type { DrivenWindow } from '../driver/driven-window'
import { launchApp } from '../launch-app'

let app: DrivenApp
let window: DrivenWindow

beforeAll(async () => {
  app = await launchApp()
  window = await connectedWindow(app)
})

const textsOf = (selector: string, from = window) =>
  from.evaluate<string[]>(`[...document.querySelectorAll('${selector}')].map(element => element.textContent)`)

test('an empty stage leads to a terminal by mouse alone', async () => {
  await window.click('.start-state button', 'Temporary Terminal')
  await window.waitFor('.session-row.is-active')
  await window.waitForGone('.start-state')
})

test('a message that repeats is one toast with its full time, of many the newest four stay, and the keyboard holds one', async () => {
  // Takes anything that can be iterated: a list of titles, or a string whose letters each become a
  // title.
  await window.evaluate(`globalThis.send = (titles, durationMs) => {
    for (const title of titles) {
      dispatchEvent(new CustomEvent('quilfen:system-toast', { detail: { tone: 'error', title, durationMs } }))
    }
  }`)
  // Keeps the pointer off the toasts, as one under the pointer would not run out.
  await window.hover('.workbench-header')

  // The page's own timers keep their order, however busy the machine is.
  const shown = await window.evaluate(`(async () => {
    send(['Broken', 'Other', undefined], 1000)
    await new Promise(resolve => setTimeout(resolve, 500))
    send(['Broken', 'Broken'], 60_000)
    await Promise.resolve()
    return [...document.querySelectorAll('.system-toast strong')].map(title => title.textContent)
  })()`)
  // The repeats join the first Broken, move it behind Other and give it a new time of 60 seconds.
  // The message without a title is not shown.
  expect(shown).toEqual(['Other', 'Broken ×3'])
  // Both began with one second. Other goes when it is over, while Broken stays because its time
  // was renewed.
  await window.waitForGone('.system-toast', 'Other')
  expect(await textsOf('.system-toast strong')).toEqual(['Broken ×3'])

  // Five messages arrive and four may stay, so `a` and the older Broken are pushed out. The
  // pointer event on the last toast holds `e` at once, before its 500 ms can run out.
  const newest = await window.evaluate(`(async () => {
    send('abcde', 500)
    await Promise.resolve()
    const toasts = [...document.querySelectorAll('.system-toast')]
    toasts.at(-1).dispatchEvent(new PointerEvent('pointerover', { bubbles: true }))
    return toasts.map(toast => toast.textContent)
  })()`)
  expect(newest).toEqual(['b', 'c', 'd', 'e'])
  await window.waitForGone('.system-toast', 'd')
  // The real pointer takes over the hold here, and moving it away on the next line lets the toast
  // go.
  await window.hover('.system-toast.is-held', 'e')
  await window.hover('.workbench-header')
  await window.waitForGone('.system-toast')

  // The toast would end after 300 ms, but focus on its button holds it. After 600 ms it must still
  // be there with the keyboard in it.
  const read = await window.evaluate(`(async () => {
    send(['Read'], 300)
    await Promise.resolve()
    document.querySelector('.system-toast button').focus()
    await new Promise(resolve => setTimeout(resolve, 600))
    return document.activeElement.closest('.system-toast').textContent
  })()`)
  expect(read).toBe('Read')
  // Moves the focus out of the toast, which ends the hold.
  await window.press('Shift+Tab')
  await window.waitForGone('.system-toast')
})

test('a toast can be used above a dialog, which keeps what was typed and the keyboard', async () => {
  await window.press('Meta+KeyN')
  await window.click('dialog input')
  await window.type('half a name')
  await window.evaluate(`{
    const action = { label: 'Undo', run: () => { globalThis.isUndone = true } }
    const detail = { tone: 'info', title: 'Done', action, durationMs: 60_000 }
    dispatchEvent(new CustomEvent('quilfen:system-toast', { detail }))
  }`)
  // The click must reach the toast although a dialog is open. It runs the action and closes the
  // toast, but may not take the focus from the field.
  await window.click('.system-toast button', 'Undo')
  await window.waitForGone('.system-toast')
  expect(await window.evaluate('[isUndone, document.activeElement.value]')).toEqual([
    true,
    expect.stringContaining('half a name'),
  ])
  await window.press('Escape')
  await window.waitForGone('dialog')
})

test('a menu lies above a toast, which can be used beside it', async () => {
  // A toast that the pointer leaves goes.
  await window.hover('.workbench-header')
  await window.evaluate(`{
    const action = { label: 'Redo', run: () => {} }
    const detail = { tone: 'info', title: 'Undone', action, durationMs: 60_000 }
    dispatchEvent(new CustomEvent('quilfen:system-toast', { detail }))
  }`)
  // Turned into a plain object in the page, so that its numbers can be handed over.
  const { right, top } = await window.evaluate<{ right: number; top: number }>(
    'document.querySelector(".system-toast").getBoundingClientRect().toJSON()',
  )
  // Below it there is too little room for the menu.
  const place = { x: right - 100, y: top - 20 }
  await window.pointer('mousePressed', place, 'right')
  await window.pointer('mouseReleased', place, 'right')
  // Hovering works only where the menu lies on top, and the click that follows shows that the
  // toast still takes the pointer while the menu is open.
  await window.hover('[role="menuitem"]', 'Collapse Folders')
  await window.click('.system-toast button', 'Redo')
  await window.waitForGone('.system-toast')
  await window.press('Escape')
  await window.waitForGone('dialog')
})

test('a shortcut opens no dialog above another', async () => {
  await window.rightClick('.view-tab-select')
  await window.click('[role="menuitem"]', 'Rename')
  await window.type('half a name')
  // This shortcut opens a dialog elsewhere in these tests. Here the name field must keep both the
  // keyboard and its text.
  await window.press('Meta+KeyN')
  await window.waitUntil('document.activeElement.value === "half a name"')
  await window.press('Escape')
  await window.waitForGone('dialog')
})

test('a right click on the button after the tabs offers the kinds of tab', async () => {
  await window.rightClick('.new-tab-button')
  await window.click('.new-tab-kind-menu button', 'Terminal')
  await window.waitFor('.view-tab:nth-child(2).is-active')
  await window.waitForGone('.new-tab-kind-menu')
})

test('the page asks no other address for an image or anything else', async () => {
  // Listens before it asks, so neither refusal is missed. The list is sorted because the two may
  // come in either order. Both requests point at the own machine, so nothing would leave it even
  // if they were let through.
  const refused = await window.evaluate(`new Promise(resolve => {
    const directives = []
    addEventListener('securitypolicyviolation', ({ effectiveDirective }) => {
      if (directives.push(effectiveDirective) === 2) resolve(directives.sort())
    })
    new Image().src = 'https://127.0.0.1:1/pixel.png'
    fetch('https://127.0.0.1:1/').catch(() => {})
  })`)
  expect(refused).toEqual(['connect-src', 'img-src'])
  // The refused requests are expected to leave three page errors. They are then cleared, so that
  // they do not count against what follows.
  await expect.poll(() => app.pageErrors).toHaveLength(3)
  app.pageErrors.length = 0
})

test('a workspace dragged in the rail has its new place in every window', async () => {
  await (await launchApp({ home: app.home, words: ['--new-window'] })).exited
  const [, other] = await app.windows(2)
  // Each workspace is awaited before the next, which fixes the order as one, two, three. Dragging
  // the third onto the first then gives three, one, two.
  await window.evaluate(`(async () => {
    for (const label of ['one', 'two', 'three']) await quilfen.createWorkspace(${JSON.stringify(app.home)}, label)
  })()`)
  await window.waitFor('.workspace-group', 'three')
  await window.drag(
    '.workspace-group:nth-child(3) .workspace-row',
    '.workspace-group:nth-child(1) .workspace-row',
  )
  await other!.waitFor('.workspace-group:first-child', 'three')
  expect(await textsOf('.workspace-name')).toEqual(['three', 'one', 'two'])
  // Closes the window a moment later, so that evaluate can still answer. The next test counts on a
  // single window.
  await other!.evaluate('void setTimeout(() => window.close())')
})

test('what the desktop opens in our browser brings the window back instead of another one', async () => {
  await window.minimise()
  await app.openFromOutside(await window.evaluate('location.origin'))
  await window.waitUntil('document.visibilityState === "visible"')
  // The page's own address was opened from outside, which must show the minimised window again and
  // not add a second one.
  expect(await app.windows()).toHaveLength(1)
})

test('changes made while the first one is being saved survive a restart', async () => {
  // Makes each save take at least half a second, so that the clicks and the key press below can
  // come while the first one is still under way.
  await window.evaluate(`{
    const { setAppPreferences } = quilfen
    quilfen.setAppPreferences = async record => {
      await new Promise(resolve => setTimeout(resolve, 500))
      return setAppPreferences(record)
    }
  }`)
  await window.click('.rail-close-button')
  await window.click('[aria-label="Show left sidebar"]')
  // In the frame after a click the terminal takes the keyboard back.
  await window.evaluate('new Promise(requestAnimationFrame)')
  await window.evaluate('document.querySelector(".left-rail-resizer").focus()')
  await window.press('ArrowRight')
  await window.click('.workspace-disclosure')
  // Waits until the new width has been stored; restarting earlier could cut the saving short.
  await window.waitUntil(
    'quilfen.getAppPreferences().then(({ leftSidebarWidth }) => leftSidebarWidth === 296)',
  )

  const next = await app.restart()
  await next.waitFor('.workspace-tabs-toggle')
  // Measures the rail as drawn after the restart, so the width has been read back and applied.
  expect(await next.evaluate('document.querySelector(".left-rail").offsetWidth')).toBe(296)
  await next.waitForGone('.launch-screen')
})
