/*
 * Tests dragging with real pointer events on a small page of its own: a free drag with its ghost,
 * the reordering of a list, and the resizing of the left rail. The page is built anew before each
 * test, with elements at fixed places, so the coordinates in the tests can be worked out from its
 * styles. Handlers write what happens into one log in the page, and reading the log empties it, so
 * each expectation covers what came since the last reading.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest'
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
    'renderer/kit/drags/pointer-drag',
    'renderer/kit/drags/list-reorder-drag',
    'renderer/app/window/sidebar-resize',
    'renderer/model/state/shell-store',
  )
})

/** What has happened since the last call. A drag ends one turn after its release. */
const log = () =>
  window.evaluate<string[]>('new Promise(resolve => setTimeout(() => resolve(log.splice(0))))')

/** Presses at the first point, goes to the others, and keeps the button down. */
async function pressAndMove(...points: [x: number, y: number][]): Promise<void> {
  // A single point gives a press without a move. The moves name the left button, as it is still
  // held down.
  for (const [index, [x, y]] of points.entries()) {
    if (index === 0) await window.pointer('mousePressed', { x, y })
    else await window.pointer('mouseMoved', { x, y }, 'left')
  }
}
const release = (x: number, y: number) => window.pointer('mouseReleased', { x, y })

// The rows of the list are 30 pixels high with 10 between them, so a starts at 100, b at 140, c at
// 180, and so on. The eight rows need more than the 200 pixels of the list, which can therefore
// scroll. Handlers on the document are assigned and not added, so repeated setups do not log a
// click twice.
beforeEach(async () => {
  await window.evaluate(`{
    globalThis.log = []
    document.body.innerHTML = \`
      <style>
        * { box-sizing: border-box }
        body { margin: 0 }
        #source, #target { position: absolute; left: 0; top: 100px; width: 300px; height: 40px }
        #target { top: 300px }
        #list { position: absolute; left: 400px; top: 100px; width: 100px; height: 200px; overflow: auto }
        #list > div { height: 30px; margin-bottom: 10px }
        #edge { position: absolute; left: 600px; top: 0; width: 8px; height: 600px }
      </style>
      <div id="source">Source<b data-drag-ghost-exclude>×</b></div>
      <div id="target">Target</div>
      <input id="field">
      <div id="list">\${[...'abcdefgh'].map(id => '<div id="' + id + '">' + id + '</div>').join('')}</div>
      <div id="edge"></div>\`
    const find = id => document.getElementById(id)
    document.onclick = () => log.push('click')
    find('source').onpointerdown = event => page.startPointerDrag(event, {
      start: () => log.push('start'),
      end: outcome => log.push(Object.keys(outcome).filter(name => outcome[name]).join() || 'missed'),
    })
    find('target').onpointerup = () => page.markPointerDropHandled()
    find('list').onpointerdown = event => page.startListReorderDrag(event, {
      list: find('list'),
      itemSelector: ':scope > div',
      sourceId: event.target.id,
      idOf: row => row.id,
      onStart: () => log.push('start'),
      onDrop: (source, target, before) => {
        log.push(source + (before ? ' before ' : ' after ') + target)
        find(target)[before ? 'before' : 'after'](find(source))
      },
      onEnd: () => log.push('end'),
    })
    find('edge').onpointerdown = event => page.startLeftRailResize(event)
  }`)
})

test('a small move stays a click, and after a drag only later clicks count', async () => {
  // A move of 3 pixels does not begin a drag, so the browser's click goes through.
  await pressAndMove([50, 120], [53, 120])
  await release(53, 120)
  expect(await log()).toEqual(['click'])

  await pressAndMove([50, 120], [50, 124], [50, 320])
  await release(50, 320)
  // After a press on one element and a release on another, the browser sends a click to an
  // ancestor of both. It would reach the document's handler, so its absence here shows that the
  // drag has held it back.
  expect(await log()).toEqual(['start', 'handled'])
  await window.click('#target')
  expect(await log()).toEqual(['click'])

  await pressAndMove([50, 120], [200, 500])
  await release(200, 500)
  expect(await log()).toEqual(['start', 'missed'])
})

test('Escape and a window that loses the focus cancel a drag, even one that was claimed', async () => {
  await pressAndMove([50, 120], [50, 200])
  await window.evaluate('document.getElementById("field").focus()')
  await window.evaluate('document.getElementById("field").blur()')
  // The log joins the names of all outcomes that hold. A plain 'cancelled' therefore means that
  // the claim made here no longer counts.
  await window.evaluate('page.markPointerDropHandled()')
  await window.press('Escape')
  await release(50, 200)
  expect(await log()).toEqual(['start', 'cancelled'])

  // The pointer returns to where it began, and the drag must not turn into a click because of
  // that.
  await pressAndMove([50, 120], [50, 200], [50, 120])
  await window.evaluate('dispatchEvent(new Event("blur"))')
  await release(50, 120)
  expect(await log()).toEqual(['start', 'cancelled'])
  expect(await window.evaluate('document.querySelector(".pointer-drag-ghost, .is-pointer-dragging")')).toBe(
    null,
  )
  await window.click('#source')
  expect(await log()).toEqual(['click'])
})

test('a press or Escape that comes before the timers of the last release has nothing to do with that', async () => {
  // Timers are collected instead of run. Since log() itself waits for a timer, it would not return
  // before runLateTimers has put the original setTimeout back.
  await window.evaluate(`{
    const { setTimeout } = globalThis
    globalThis.late = []
    globalThis.setTimeout = run => late.push(run)
    globalThis.runLateTimers = () => {
      globalThis.setTimeout = setTimeout
      for (const run of late) run()
    }
  }`)
  await pressAndMove([50, 120], [50, 320])
  await release(50, 320)
  await pressAndMove([50, 120])
  await release(50, 120)
  const press = `new KeyboardEvent('keydown', { key: 'Escape', cancelable: true })`
  // dispatchEvent gives true when nobody prevented the event: the finished drag must not swallow
  // an Escape meant for something else.
  expect(await window.evaluate(`dispatchEvent(${press})`)).toBe(true)
  await pressAndMove([50, 120], [50, 200])
  await window.evaluate('runLateTimers()')
  // 'handled' stands before 'click', so the next press had already ended the first drag, without
  // waiting for its timers.
  expect(await log()).toEqual(['start', 'handled', 'click', 'start'])
  await release(50, 320)
  // The late timers belonged to the first drag, and the second one must live through them and end
  // at its own release.
  expect(await log()).toEqual(['handled'])
})

test('the ghost follows the pointer, also in a magnified window', async () => {
  const ghost = () =>
    window.evaluate(`{
      const ghost = document.querySelector('.pointer-drag-ghost')
      const { x, y, width } = ghost.getBoundingClientRect()
      ;[x, y, width, ghost.id, ghost.textContent]
    }`)
  await pressAndMove([50, 120], [50.4, 200])
  // The ghost stands 12 pixels right of the pointer and 10 below it, at whole pixels: 50.4 + 12
  // gives 62. It is 260 wide although its source has 300, and it carries neither the id nor the
  // excluded ×.
  expect(await ghost()).toEqual([62, 210, 260, '', 'Source'])
  await release(50, 200)
  await log()

  await window.evaluate('document.documentElement.style.zoom = 1.25')
  // Magnified, the source begins at 100 × 1.25 = 125, so the press has to be lower than before.
  await pressAndMove([50, 140], [100, 200])
  // The distances grow with the zoom: 100 + 12 × 1.25 = 115, 200 + 10 × 1.25 = 212.5, and a width
  // of 260 × 1.25 = 325.
  expect(await ghost()).toEqual([115, 212.5, 325, '', 'Source'])
  await release(100, 200)
  await log()
  // The zoom sits on the root element, which the setup before each test does not rebuild.
  await window.evaluate('document.documentElement.style.zoom = ""')
})

test('a row of a list changes its place, and the others make room', async () => {
  // Sorted by place on the screen and not by document order, since a dragged row is drawn
  // elsewhere before it is really moved.
  const rows = () =>
    window.evaluate<string>(`{
      const top = row => row.getBoundingClientRect().top
      const rows = [...document.getElementById('list').children].sort((a, b) => top(a) - top(b))
      rows.slice(0, 4).map(row => row.id + Math.round(top(row))).join(' ')
    }`)
  const atRest = () => window.waitUntil('document.getAnimations().length === 0')
  await pressAndMove([450, 155], [450, 160], [450, 196])
  await atRest()
  // The pointer has gone from 155 to 196, so b is drawn 41 lower, at 181, while c has moved up
  // into its place. After the drop b rests at 180.
  expect(await rows()).toBe('a100 c140 b181 d220')
  await release(450, 196)
  expect(await log()).toEqual(['start', 'b after c', 'end'])
  await atRest()
  expect(await rows()).toBe('a100 c140 b180 d220')

  // The first row cannot go higher: it stays at 100, and the release ends the drag without a drop.
  await pressAndMove([450, 110], [450, 0])
  expect(await rows()).toBe('a100 c140 b180 d220')
  await release(450, 0)
  expect(await log()).toEqual(['start', 'end'])

  await pressAndMove([450, 195], [450, 100])
  await window.press('Escape')
  await release(450, 100)
  expect(await log()).toEqual(['start', 'end'])
  await atRest()
  expect(await rows()).toBe('a100 c140 b180 d220')

  // The row at 155 is now c. Near the lower edge the list scrolls by 20, so c has moved 281 - 155
  // + 20 = 146 within the list, from 40 to 186. That is past e at 160 and short of f at 200.
  await pressAndMove([450, 155], [450, 280], [450, 281])
  expect(await window.evaluate('document.getElementById("list").scrollTop')).toBe(20)
  await release(450, 281)
  expect(await log()).toEqual(['start', 'c after e', 'end'])
})

test('the left rail follows its edge as far as there is room, and is saved once', async () => {
  // Each save is logged with both widths, so a second save would show as a further entry.
  await window.evaluate(`{
    let stored = page.shell.getState().preferences
    globalThis.quilfen = {
      getAppPreferences: async () => stored,
      setAppPreferences: async changed => {
        stored = { ...stored, ...changed }
        log.push([stored.leftSidebarWidth, stored.fileSidebarWidth].join())
        return stored
      },
    }
    page.shell.setState({ windowWidth: 1000 })
  }`)
  // A press on the edge without a move logs just a click and saves nothing.
  await pressAndMove([604, 50])
  await release(604, 50)
  await pressAndMove([604, 50], [614, 60], [5000, 60])
  await release(5000, 60)
  // Saving is asynchronous, so the test waits for the third entry before it reads the log.
  await window.waitUntil('log.length > 2')
  // The pointer went far beyond the window, but the rail stops at 380, which with the 300 of the
  // file sidebar leaves 320 of the 1000 pixels.
  expect(await log()).toEqual(['click', '380,300', 'click'])
})
