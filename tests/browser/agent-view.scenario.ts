/*
 * Drives a test app that shows a site in an embedded view and checks what an agent gets to read,
 * press and see there. A local server answers for made-up hosts, and each test puts its markup
 * there through show. The tests send actions to the main window with evaluate or look, and change
 * the page behind the agent's back with site.evaluate. The usual course is overview or inspect for
 * the refs, arm to check a ref and set the point of comparison, a change in the page, then diff.
 * App, window, site and page table are shared, so the tests must run one after another.
 */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { PNG } from 'pngjs'
import { afterAll, beforeAll, expect, test } from 'vitest'
import {
  browserChanges,
  formatBrowserChanges,
  formatBrowserObservation,
} from '../../src/domain/browser-automation/browser-observation-format'
import { FRAME_WORLD } from '../../src/domain/browser-automation/page-names'
import type {
  BrowserPageDiff,
  BrowserPageObservation,
} from '../../src/domain/browser-automation/page-observation'
import type { BrowserPicture } from '../../src/main/browser-automation/browser-look'
import type { DrivenApp } from '../driver'
import type { DrivenWindow } from '../driver/driven-window'
import { openLocalTunnel } from '../shell/local-tunnel'
import { call, launchTestApp } from '../shell/test-app'

/** Everything has a place that does not depend on the fonts of the computer. */
const STYLE = `<style>
  * { margin: 0; padding: 0; border: 0; box-sizing: border-box; font: 10px/20px monospace }
  body *:not(b, i, br, script, option, dialog) { display: block; width: 200px; height: 20px; overflow: hidden }
  form, nav, dialog { height: auto !important; overflow: visible !important }
  input, textarea { background: red }
  iframe { height: 100px !important }
</style>`
const SECRET = 'hunter2'
/**
 * Keyed by host and path without a scheme, such as 'shop.test/' or 'pay.test/low'. An entry stays
 * from test to test until a later one writes the same key.
 */
const pages: Record<string, string> = {}
const server = createServer(({ headers, url }, response) => {
  response.setHeader('content-type', 'text/html')
  response.end(`<!doctype html>${STYLE}${pages[`${headers.host}${url}`] ?? ''}`)
})
let app: DrivenApp
let window: DrivenWindow
/**
 * Replaced by each show, whereas id stays the same for the whole run.
 */
let site: DrivenWindow
let id: number

/**
 * window and id are read at the call, since beforeAll fills them later. The result is taken for an
 * observation unless the caller asks for another type, as for diff.
 */
const evaluate = <Value = BrowserPageObservation>(action: string, fields = {}) =>
  call<Value>(window, 'evaluate', id, { action, ...fields })
const look = (fields = {}) => call<BrowserPicture>(window, 'look', id, fields)
/** What an agent reads, without the names that change from document to document. */
const read = async (action: string, fields = {}) =>
  formatBrowserObservation(await evaluate(action, fields)).replace(
    /\b(?:(f)[a-z0-9]{6}|[a-z0-9]{3}):([er])/g,
    '$1$2',
  )

// The order follows from what each step needs: the port is known only once the server listens, the
// tunnel needs that port, and the site must be open before it can be routed, placed and shown.
// Port 0 lets the system pick a free one. Vitest runs the returned function after the tests, which
// closes the tunnel.
beforeAll(async () => {
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
  const tunnel = await openLocalTunnel((server.address() as AddressInfo).port)
  app = await launchTestApp()
  window = await app.mainWindow()
  id = await call<number>(window, 'openSite', 'persist:agent')
  await call(window, 'route', 'persist:agent', 'everything', tunnel.port)
  // 800 by 600 is the viewport that the overviews report. Places told to the agent count from the
  // corner of the site, so the 60 above it does not appear in them.
  await call(window, 'site', id, 'place', { x: 0, y: 60, width: 800, height: 600 })
  await call(window, 'site', id, 'show', true)
  return () => tunnel.close()
})
afterAll(() => void server.close())

/**
 * Loads markup as shop.test and returns only when all frames are there, as a late one would be
 * missing from the first reading. Splitting on '<iframe' gives one piece more than there are
 * frames, which accounts for the top document: two frames in the markup and one in pay.test make
 * 4.
 */
async function show(markup: string, frames: Record<string, string> = {}): Promise<void> {
  Object.assign(pages, frames, { 'shop.test/': markup })
  await call(window, 'site', id, 'load', 'http://shop.test/')
  site = await app.embedded('webview', 'shop.test')
  await expect
    .poll(async () => (await call<unknown[]>(window, 'toolsOf', id, 'frames')).length)
    .toBe([markup, ...Object.values(frames)].join().split('<iframe').length)
}

test('a page reads as a few lines, whatever it is made of', async () => {
  await show(`<title>Shop</title><h1>Wel<b>come</b></h1>
    <nav aria-label="Main"><a href="/a">Fruit</a><a href="/b?c=1"></a></nav>
    <form><h2>Order</h2><label>Name <input value="x"></label><input type="checkbox" aria-label="Gift" checked>
      <select title="Size"><option>Small</option></select><input type="file" accept=".pdf" style="display:none">
      <button disabled>Send</button></form>
    <div style="cursor: pointer"><a href="/c">Card</a></div><div tabindex="0">Drawn button</div>
    <div id="heard">Heard</div><script>heard.addEventListener('click', () => {})</script>
    <div id="host"></div><script>host.attachShadow({ mode: 'open' }).innerHTML =
      '<button style="display: block; width: 200px; height: 20px">Inside</button>'</script>
    <div role="alert">No <i>mo&shy;re</i><br>pears</div>`)
  // A link without text is called by its path and a field by its label, and the soft hyphen in the
  // alert is dropped. Of the pointer div and the link within it only the link is listed. The file
  // input that is not displayed stays in the list, marked hidden and offscreen.
  expect(await read('overview')).toMatchInlineSnapshot(`
    "page: "Shop"  "http://shop.test/"
    viewport 800x600 · scroll 0/600 · focus: none
    attention:
      ! alert "No more pears"
    elements:
    e4 h1 "Welcome" @100,10 (r1)
    e5 a "Fruit" @100,30 (r2)
    e6 a "/b?c=1" @100,50 (r2)
    e7 h2 "Order" @100,70 (r3)
    e8 label "Name" @100,90 (r3)
    e9 input "Name" value length=1 @100,110 (r3)
    e10 input[checkbox] "Gift" checked=true @100,110 (r3)
    e11 select "Size" @100,130 (r3)
    e12 input[file] hidden accept=".pdf" offscreen @0,0 (r3)
    e13 button "Send" disabled @100,150 (r3)
    e14 a "Card" @100,170 (r1)
    e15 div[clickable] "Drawn button" @100,190 (r1)
    e16 div[clickable] "Heard" @100,210 (r1)
    e17 button "Inside" @100,230 (r1)
    e18 div[alert] "No more pears" @100,250 (r1)"
  `)
  expect(await read('inspect', { query: 'fru' })).toMatchInlineSnapshot(`"e5 a "Fruit" @100,30 (r2)"`)
  // The dialog goes in closed and before arm, so only its opening counts as the change. The style
  // leaves dialogs out of its display rule; otherwise a closed one would show.
  await site.evaluate(
    `document.body.insertAdjacentHTML('beforeend', '<dialog aria-label="Sure?"><button>Yes</button></dialog>')`,
  )
  await evaluate('arm')
  // showModal moves the focus to the button in the dialog, hence the focus line in the report. The
  // first button of the document is still Send, as the dialog was put at the end.
  await site.evaluate(
    `{ document.querySelector('dialog').showModal(); document.querySelector('button').disabled = false }`,
  )
  const diff = await evaluate<BrowserPageDiff>('diff')
  expect(
    formatBrowserChanges('clicked', browserChanges(diff)).replace(/\b[a-z0-9]{3}:([er])/g, '$1'),
  ).toMatchInlineSnapshot(`
    "clicked
    changes:
      + dialog "Sure?" r19 (1 control: "Yes")
      ~ e13 button "Send" enabled
      + 1 control in document: e20 button "Yes" @100,10
      focus → e20 button "Yes""
  `)
  // With the modal dialog open, only its controls are listed and the rest shrinks to a line per
  // region. Elements and regions share one counter: r1 to r3 came first, then e4 to e18, so the
  // dialog is r19 and its button e20. The 7 controls of the form are e7 to e13, heading and label
  // included.
  expect(await read('overview')).toMatchInlineSnapshot(`
    "page: "Shop"  "http://shop.test/"
    viewport 800x600 · scroll 0/600 · focus: e20 button "Yes" focused @100,10 (r19)
    attention:
      ! dialog "Sure?" r19 (expanded below)
      ! alert "No more pears"
    regions:
      r1 page in view left · 6 controls · "Drawn button", "Heard", "Inside"
      r2 nav "Main" in view left · 2 controls
      r3 form "Order" in view left · 7 controls, 4 fields, 1 file input · "Name", "Gift", "Size"
      r19 dialog "Sure?" in view left · 1 control · "Yes"
    dialog r19:
    e20 button "Yes" focused @100,10 (r19)"
  `)
})

test('whatever a person can press or drag has a name, and a place where it is not covered', async () => {
  await show(`<ul onclick="1" style="height: auto"><li style="cursor: pointer">One</li><li style="cursor: pointer">Two</li></ul>
    <div onclick="1" style="height: auto">Card<div onclick="1">Edit</div><div onclick="1">Remove</div></div>
    <div style="cursor: pointer">Whole <div>card</div></div>
    <ol style="height: auto"><li draggable="true">First</li><li style="touch-action: none">Second</li></ol>
    <ul id="menu" style="height: auto"><li>Open</li><li>Save</li></ul>
    <div id="sorted" style="height: auto"><div>Upper</div><div>Lower</div></div>
    <div id="moved" style="height: auto"><div>Left</div><div>Right</div></div>
    <div id="days" style="height: auto"><div style="height: auto"><div class="day" data-day="1">1 May</div>
      <div class="day chosen" data-day="2">2 May</div></div>
      <div><div class="day" data-day="3">1 June</div></div></div>
    <div id="card" style="height: auto"><div class="name" data-text="name">Ann</div><div class="town" data-text="town">
      <b class="word" data-word="1">New</b> <b class="word" data-word="2">York</b></div></div>
    <div id="slides" style="height: auto"><div class="slide" data-slide="1" role="group">Summer</div>
      <div class="slide" data-slide="2" aria-hidden="true">Winter</div></div>
    <script>
      for (const whole of [menu, days, card, slides]) whole.addEventListener('click', () => {})
      for (const type of ['pointerdown', 'dragover']) sorted.addEventListener(type, () => {})
      for (const type of ['mousedown', 'selectstart']) moved.addEventListener(type, () => {})
    </script>
    <div>Volume <span tabindex="0" style="display: block; width: 20px; height: 20px"></span></div>
    <input type="submit" value="Search">
    <p style="width: 100px; height: auto">aaaaaaaaaaaa <a href="/a" style="display: inline">bb ccc</a></p>
    <label style="position: relative"><input type="checkbox" style="position: absolute; opacity: 0">
      <b style="position: absolute; inset: 0; background: white">Agree</b></label>
    <label style="position: relative"><button style="position: absolute; opacity: 0">Fruit</button>
      <b style="position: absolute; inset: 0; background: white"></b></label>
    <label><input type="checkbox" checked style="display: none">Insure</label>
    <own-button>Own</own-button><own-button><i>Part</i></own-button>
    <script>customElements.define('own-button', class extends HTMLElement {
      shadow = this.attachShadow({ mode: 'open' }).innerHTML = '<button><slot></slot></button>'
    })</script>
    <label>State <input style="position: absolute; left: -9999px"></label>
    <details><summary>More</summary><button>Folded away</button></details>`)
  const { elements } = await evaluate('overview')
  // Card gives way to Edit and Remove inside it, while "Whole card" is one entry. The days are
  // listed one by one, but name and town are parts of a single card. The empty name is the
  // focusable span beside Volume. A label and its control both appear, so Agree comes twice, but
  // Insure once, because its checkbox is not displayed. "Folded away" is missing since its details
  // are closed.
  expect(elements.map(({ name }) => name)).toEqual([
    'One',
    'Two',
    'Edit',
    'Remove',
    'Whole card',
    'First',
    'Second',
    'Open',
    'Save',
    'Upper',
    'Lower',
    'Left',
    'Right',
    '1 May',
    '2 May',
    '1 June',
    'Ann New York',
    'Summer Winter',
    '',
    'Search',
    'bb ccc',
    'Agree',
    'Agree',
    'Fruit',
    'Fruit',
    'Insure',
    'Own',
    'Part',
    'State',
    'State',
    'More',
  ])
  expect(elements.find(({ name }) => name === 'Insure')).toMatchObject({ tag: 'label', checked: 'true' })
  // A rejection ends the test, so every listed element must have a point to move to, even the
  // transparent checkbox under its white label text and the input placed at left -9999px.
  for (const { ref } of elements) await evaluate('hover', { ref })
  // The first label is Agree, whose checkbox is not checked. Asked through the label, the state
  // must be that of the control in it.
  const label = elements.find(({ tag }) => tag === 'label')!
  expect(await evaluate('check-state', { ref: label.ref })).toBe(false)
})

test('a row of a long list is pressed where it stands, and never another one that scrolling has put there', async () => {
  // The list has only 8 row elements and renumbers them as it scrolls, by scrollTop / 20 rounded
  // down plus the index. At 200 they are rows 10 to 17, in the same elements that were 0 to 7.
  await show(`<div id="list" style="height: 100px; overflow: auto"><div style="height: 9000px; position: relative">
    ${'<p style="position: absolute"><button>Remove</button></p>'.repeat(8)}</div></div><script>
      const rows = [...document.querySelectorAll('p')]
      const draw = () => rows.forEach((row, index) => {
        const number = Math.floor(list.scrollTop / 20) + index
        row.style.top = number * 20 + 'px'
        row.dataset.number = row.firstChild.title = number
        if (row.childNodes.length < 2) row.append('')
        row.lastChild.data = ' row ' + number
      })
      list.addEventListener('scroll', draw)
      draw()
    </script>`)
  await site.evaluate('list.scrollTop = 200')
  // The scroll event comes later than the assignment, so the rows must have been renumbered before
  // they are read.
  await site.waitUntil('rows[0].dataset.number > 0')
  const { elements } = await evaluate('inspect', { all: true })
  const [, second, , , , , seventh] = elements.map(({ ref }) => ref)
  // The second row is number 11, at 220 - 200 = 20 in a list 100 high, so hovering needs no
  // scrolling. The seventh is number 16, at 320 - 200 = 120 and thus below the edge: reaching it
  // scrolls the list, and draw gives its element another number.
  await evaluate('hover', { ref: second })
  expect(await site.evaluate('list.scrollTop')).toBe(200)
  await evaluate('hover', { ref: seventh })
  await site.waitUntil('rows[0].dataset.number > 10')
  await expect(evaluate('hover', { ref: seventh })).rejects.toThrow('Something else stands there')
  // A new reading takes in the rows as they stand now, after which a ref to a reused element is
  // accepted again.
  await evaluate('inspect', { all: true })
  await evaluate('hover', { ref: second })
  // What scrolls may also stand in the region.
  await show(
    `<main><div style="height: 90px; overflow: auto"><p style="height: 900px"><a href="/">In</a></p></div></main>`,
  )
  const { regions } = await evaluate('arm')
  // The region is main, yet what scrolls is the box within it: 900 pixels of content in 90 leave
  // 810 to go, so 300 is reached in full. main itself could move by 70 at most.
  expect(await evaluate('scroll', { region: regions[0]!.ref, y: 300 })).toEqual({ x: 0, y: 300 })
})

test('what an agent has read in a list is not mistaken for what stands in the same elements now', async () => {
  const order = (number: number, name: string, state = 'new') => [`#${number}`, name, state]
  const orders = [order(104, 'Ann Lee'), order(103, 'Bo'), order(102, 'Bo'), order(101, 'Dan')]
  const [ann, bo, alsoBo, dan] = orders
  const prices = (gold: string, tin: string) => [
    ['Gold', gold, '+1%'],
    ['Tin', tin, `+${tin}%`],
  ]
  const rooms = (...guests: string[]) => guests.map((count, room) => [`Room ${room + 1}`, 'Guests', count])
  // Each case gives the rows read, the rows drawn afterwards, and whether the second row is still
  // the same entry. The number of equal cells does not decide it: when #103 goes, #102 moves up
  // with the same name and state and is another, while Tin changes two of its three cells and
  // stays itself.
  const cases: [string, string[][], string[][], boolean][] = [
    ['one that has come', orders, [order(105, 'Eve'), ...orders], false],
    ['one that has gone', orders, [ann!, alsoBo!, dan!], false],
    ['the next page', orders, [order(93, 'Flo'), order(92, 'Gus'), order(91, 'Hal')], false],
    ['a new state', orders, [ann!, order(103, 'Bo', 'sent'), alsoBo!, dan!], true],
    ['a new neighbour', orders, [order(105, 'Eve'), bo!, alsoBo!], true],
    ['new prices', prices('70', '3'), prices('71', '4'), true],
    ['one more guest', rooms('2', '1', '1'), rooms('2', '2', '1'), true],
  ]
  for (const [box, cell, shown] of [
    ['tr', 'td', 'textContent'],
    ['div', 'span', 'textContent'],
    ['div', 'img', 'alt'],
    ['div', 'input', 'value'],
  ]) {
    // draw reuses the row elements and adds or removes them only at the end, so the second Cancel
    // button is the same element before and after. Only the contents beside it can tell that the
    // entry is another.
    await show(`${box === 'tr' ? '<table><tbody id="list"></table>' : '<div id="list"></div>'}<script>
      const draw = orders => {
        while (list.children.length > orders.length) list.lastChild.remove()
        while (list.children.length < orders.length) {
          const row = list.appendChild(document.createElement('${box}'))
          row.className = 'row' + list.children.length % 2
          row.innerHTML = '${`<${cell}></${cell}>`.repeat(3)}<${box === 'tr' ? 'td' : 'p'}><button>Cancel</button>'
        }
        orders.forEach((order, row) => order.forEach((text, cell) => {
          list.children[row].children[cell].${shown} = text
        }))
      }
    </script>`)
    for (const [name, earlier, present, isSame] of cases) {
      await site.evaluate(`draw(${JSON.stringify(earlier)})`)
      const { elements } = await evaluate('inspect', { query: 'Cancel' })
      await site.evaluate(`draw(${JSON.stringify(present)})`)
      // There must be no new inspect between the redraw and this arm, as it would bring the
      // agent's knowledge up to date. false stands only for a refusal with this very message.
      const pressed = evaluate('arm', { ref: elements[1]!.ref }).then(
        () => true,
        error => !String(error).includes('Something else stands there now'),
      )
      expect(await pressed, `${cell}: ${name}`).toBe(isSame)
    }
  }
})

test('an entry may have no other name than its control, and what an agent names or writes anew is meant', async () => {
  await show(`${'<a href="/">More</a>'.repeat(61)}<dialog open><div role="listbox" style="height: auto">
    ${'<p role="option"></p>'.repeat(3)}</div><p>Guest<input></p><p>Guest<input></p></dialog><script>
      const draw = names => document.querySelectorAll('p').forEach((place, index) => {
        if (place.role) place.textContent = names[index]
        else place.lastChild.value = names[index]
      })
      draw(['Ann', 'Bo', 'Cleo', 'Dan', 'Eve'])
    </script>`)
  const { dialogElements } = await evaluate('overview')
  // In order these are the listbox, its options Ann, Bo and Cleo, and the inputs that hold Dan and
  // Eve.
  const [list, , bo, , dan, eve] = Object.values(dialogElements)[0]!.map(({ ref }) => ref)
  // The place of Bo now reads Cleo and that of Eve reads Gus, so both refs are refused. Dan has
  // kept place and name and is used further down.
  await site.evaluate(`draw(['Ann', 'Cleo', 'Fay', 'Dan', 'Gus'])`)
  for (const ref of [bo, eve])
    await expect(evaluate('arm', { ref })).rejects.toThrow('Something else stands there')
  await evaluate('overview')
  // The second place was Cleo at the last overview and is Fay now. Because the option is named
  // afresh, the ref that comes back stands for Fay and can be hovered without another reading.
  await site.evaluate(`draw(['Bo', 'Fay', 'Cleo', 'Dan', 'Gus'])`)
  const { ref } = await evaluate<{ ref: string }>('select-option', { ref: list, option: 'Fay' })
  await evaluate('hover', { ref })
  await evaluate('arm', { ref: dan })
  await evaluate('fill', { ref: dan, text: 'Dora' })
  await evaluate('diff')
  await evaluate('arm', { ref: dan })
})

test.each(['<b></b><button>Remove</button>', '<own-entry></own-entry>'])(
  'another entry is known in a list made of %s',
  async entry => {
    // In the first form name and button are bare siblings with no row around them. In the second
    // they sit in a shadow tree, which document.querySelectorAll does not enter, so draw goes
    // through shadowRoot to the name.
    await show(`${entry.repeat(4)}<script>
      customElements.define('own-entry', class extends HTMLElement {
        shadow = this.attachShadow({ mode: 'open' }).innerHTML = '<b></b><button>Remove</button>'
      })
      const places = [...document.querySelectorAll('b, own-entry')]
      const draw = names => places.forEach((place, index) => {
        ;(place.shadowRoot?.firstChild ?? place).textContent = names[index]
      })
      draw(['Ann', 'Bo', 'Cleo', 'Dan'])
    </script>`)
    const [ann, , cleo] = (await evaluate('inspect', { all: true })).elements
    // Bo leaves and the others move up: the first place still reads Ann, the third goes from Cleo
    // to Dan, and the last is left empty.
    await site.evaluate(`draw(['Ann', 'Cleo', 'Dan', ''])`)
    await evaluate('arm', { ref: ann!.ref })
    await expect(evaluate('arm', { ref: cleo!.ref })).rejects.toThrow('Something else stands there')
  },
)

test('an agent that leads an entry on itself can go on there', async () => {
  await show('<div><b>May</b><button>Next</button></div><div><b>June</b><button>Next</button></div>')
  const { ref } = (await evaluate('inspect', { all: true })).elements[0]!
  // A name that changes between arm and diff counts as the outcome of the agent's own step, so the
  // ref goes on working, twice in a row. The change to Other comes after the last diff and is
  // refused.
  for (const month of ['July', 'August']) {
    await evaluate('arm', { ref })
    await site.evaluate(`document.querySelector('b').textContent = '${month}'`)
    await evaluate('diff')
  }
  await site.evaluate(`document.querySelector('b').textContent = 'Other'`)
  await expect(evaluate('arm', { ref })).rejects.toThrow('Something else stands there')
})

test.each([
  [
    'a button that alone has another name',
    '<button>Load more</button><button>Filter</button>',
    'button:first-child',
  ],
  ['a new count', '<p>Ann<button>6 likes</button></p><p>Bo<button>9 likes</button></p>', 'button'],
  [
    'what stands above and below a list',
    '<p>1<button>Next</button></p><ul>A</ul><p>1<button>Next</button></p>',
    'p',
  ],
  [
    'a number with its name beside it',
    '<b>Adults</b><p>1<button>+</button></p><b>Babies</b><p>0<button>+</button></p>',
    'p',
  ],
])('%s is no other entry', async (_, markup, changed) => {
  await show(markup)
  const { elements } = await evaluate('inspect', { all: true })
  // The first text in each place found becomes 2, and something else is left to know the entry by,
  // such as Filter beside the button, Ann beside her likes or Adults above the number.
  await site.evaluate(
    `for (const { firstChild } of document.querySelectorAll('${changed}')) firstChild.data = '2'`,
  )
  await evaluate('arm', { ref: elements[0]!.ref })
})

test('an option is chosen by its name, not by the value of another, and by its group where several have the same', async () => {
  const day = (name: string) => `<optgroup label="${name}"><option>9:00<option>10:00</optgroup>`
  await show(`<select><option value="38">36<option value="40">38</select>
    <select>${day('Monday')}${day('Tuesday')}</select>`)
  const [size, time] = (await evaluate('inspect', { all: true })).elements
  // 38 is the value of the first option and the text of the second. The name decides, so index 1
  // is chosen.
  await evaluate('select-option', { ref: size!.ref, option: '38' })
  await expect(evaluate('select-option', { ref: time!.ref, option: '10:00' })).rejects.toThrow(
    'Several options are called so. Name one as "Monday 10:00", "Tuesday 10:00"',
  )
  // Indexes run on through the groups: Monday has 0 and 1, Tuesday 2 and 3, so this is index 3.
  await evaluate('select-option', { ref: time!.ref, option: 'Tuesday 10:00' })
  expect(
    await site.evaluate(`[...document.querySelectorAll('select')].map(list => list.selectedIndex)`),
  ).toEqual([1, 3])
})

test('what has changed is told, also where it is no control', async () => {
  await show(`<div id="saved"></div><select aria-label="Size"><option>A</option><option>B</option></select>
    <div contenteditable aria-label="Letter">${SECRET}</div><div id="more">Shown</div>`)
  // The changes build on one another in one page, and the arm in each round keeps the earlier ones
  // out of the report. Moving the saved text behind Shown adds and removes nothing, so only the
  // order is told. For the select and the editable field the report says that the value changed,
  // not what it is.
  for (const [change, lines] of [
    [`saved.textContent = 'Saved 2'`, ['changes:', 'text: "Saved 2"']],
    [`more.after(saved)`, ['changes:', 'texts stand in another order']],
    [`document.querySelector('select').selectedIndex = 1`, ['changes:', '~ select "Size" value changed']],
    [
      `document.querySelector('[contenteditable]').textContent += '!'`,
      ['changes:', '~ div "Letter" value changed'],
    ],
  ] as const) {
    await evaluate('arm')
    await site.evaluate(change)
    const report = formatBrowserChanges('did', browserChanges(await evaluate('diff')))
    expect(
      report
        .split('\n')
        .slice(1)
        .map(line => line.trim().replace(/\w+:e\d+ /, '')),
    ).toEqual(lines)
  }
})

test('controls are listed up to 60, and keep their names as long as their document lives', async () => {
  const buttons = (count: number) => '<button>Go</button>'.repeat(count)
  await show(buttons(60))
  const { elements, inline } = await evaluate('overview')
  expect([elements.length, inline]).toEqual([60, true])
  await evaluate('arm', { ref: elements.at(-1)!.ref })
  await site.evaluate(`document.body.insertAdjacentHTML('beforeend', '<button>Last</button>')`)
  // Its region ends elsewhere now.
  expect(await evaluate('diff')).toMatchObject({ removed: 0 })
  // With 61 controls the elements are left out and regions stand in for them. The buttons are
  // split into two parts, 31 and 30.
  expect(await evaluate('overview')).toMatchObject({
    inline: false,
    elements: [],
    regions: [
      { name: 'part (1/2)', controls: 31 },
      { name: 'part (2/2)', controls: 30 },
    ],
  })
  const [first] = (await evaluate('inspect', { all: true })).elements
  expect(first!.ref).toBe(elements[0]!.ref)

  const gone = elements[1]!.ref
  await site.evaluate(`document.querySelectorAll('button')[1].remove()`)
  const expired = 'Element reference expired. Run overview or inspect again.'
  await expect(evaluate('inspect', { ref: gone })).rejects.toThrow(expired)
  await expect(evaluate('arm', { ref: gone })).rejects.toThrow(expired)
  // allowGone lets arm accept a ref that has expired, so that one can still wait for its element
  // to be gone, as the next step does.
  await evaluate('arm', { ref: gone, allowGone: true })
  expect(await evaluate('wait-condition', { for: 'gone', ref: gone })).toBe(true)
  // The new page has a button just like the old one, but in a new document. diff then tells of the
  // navigation alone, and the old refs expire.
  await show(buttons(1))
  expect(await evaluate('diff')).toEqual({ navigated: true })
  await expect(evaluate('inspect', { ref: first!.ref })).rejects.toThrow(expired)
})

/**
 * Counted from the top of the form, the centres are at 10 for the password, 30 for the plain
 * input, 50 for the card number and 70 for the textarea. The card field has a section prefix and
 * capitals in its autocomplete and must be recognised all the same.
 */
const FIELDS = `<form aria-label="Fields"><input type="password" value="${SECRET}"><input value="${SECRET}">
  <input autocomplete="section-a CC-Number" value="${SECRET}"><textarea>${SECRET}</textarea>
  <select><option>${SECRET}</option></select><div contenteditable><b>${SECRET}</b></div><button>Send</button></form>`

test('what stands in fields is in no text and no picture', async () => {
  // The form takes 7 rows, so the first frame begins at 140, and the fields of the bank form
  // nested in it come out at 150, 170 and 190. The second frame begins at 240. Its 19 pixels, set
  // inline to override the style, are less than the height of the field in it, which is sampled at
  // 250.
  await show(
    `${FIELDS}<iframe src="http://pay.test/"></iframe><iframe src="http://pay.test/low" scrolling="no" style="height: 19px !important"></iframe>`,
    {
      'pay.test/': `<iframe src="http://bank.test/"></iframe>`,
      'pay.test/low': `<input autocomplete="cc-csc" value="${SECRET}">`,
      'bank.test/': FIELDS,
    },
  )
  // The user looks at the password, which makes plain text of it.
  await site.evaluate(`document.querySelector('[type=password]').type = 'text'`)
  const texts = [await read('overview'), await read('inspect', { all: true })]
  const { elements, regions } = await evaluate('overview')
  for (const { ref } of elements) texts.push(await read('inspect', { ref }))
  for (const { ref } of regions) texts.push(await read('inspect', { region: ref }))
  await evaluate('arm')
  // The secret has 7 characters, so each input of the top document now holds 14. The report may
  // give that length but not the text.
  await site.evaluate(`for (const field of document.querySelectorAll('input')) field.value += '${SECRET}'`)
  texts.push(formatBrowserChanges('typed', browserChanges(await evaluate('diff'))))
  expect(texts.at(-1)).toContain('value length=14')

  const [white, red] = ['ffffff', 'ff0000']
  // The last sensitive field is the card number in the innermost frame, at 140 + 50 = 190.
  const card = elements.findLast(({ sensitive }) => sensitive)!
  const inFrame = { 150: white, 170: red, 190: white }
  // White is expected where a field is covered, red where the background of an ordinary field
  // shows. With a ref, only the row of that control is sampled.
  for (const [fields, expected] of [
    [{}, { 10: white, 30: red, 50: white, 70: red, 250: white, ...inFrame }],
    [{ marks: false }, { 10: white, 30: red, 50: white, 70: red, 250: white, ...inFrame }],
    [{ ref: card.ref }, { 190: white }],
    [{ ref: elements[0]!.ref }, { 10: white }],
  ] as const) {
    const { image, observation } = await look(fields)
    texts.push(observation)
    // The second control has its badge above it, over the first.
    if (!('ref' in fields)) {
      // marks is in fields only where it is false, so its presence means that there is no badge
      // and the white over the password shows.
      expect(coloursAt(2, [14], image, observation)).toEqual(['marks' in fields ? white : '5b78e0'])
    }
    expect(coloursAt(150, Object.keys(expected).map(Number), image, observation)).toEqual(
      Object.values(expected),
    )
  }
  expect(texts.filter(text => text.includes(SECRET))).toEqual([])
  // Nothing of it stays in the page.
  expect(await site.evaluate(`document.documentElement.children.length`)).toBe(2)
})

test('a page cannot bring its secrets to light', async () => {
  await show('')
  // document.write replaces the contents after loading, and inputs named firstElementChild and
  // matches take the place of those members on the form, so code that walks the tree through them
  // gets an input. The zoom of 1.5 turns rows of 20 pixels into 30, with centres at 15, 45, 75 and
  // 105.
  await site.evaluate(`document.open()
    document.write(${JSON.stringify(`${STYLE}<style>html { zoom: 1.5 }</style><form><input type="password">
      <div contenteditable><input autocomplete="One-Time-Code webauthn"></div><div id="host"></div>
      <input name="firstElementChild"><input name="matches"></form>`)})
    document.close()
    host.attachShadow({ mode: 'open' }).innerHTML = '<input type="password" style="display: block; width: 200px">'`)
  // A point in the third row, from 60 to 90, where the password of the shadow tree stands. It is
  // pressed while still a password and made plain text afterwards.
  const [x, y] = [100, 75]
  for (const type of ['mousePressed', 'mouseReleased']) {
    const press = { type, x, y, button: 'left', clickCount: 1 }
    await call(window, 'toolsOf', id, 'input', ['Input.dispatchMouseEvent', press])
  }
  await site.evaluate(
    `for (const tree of [document, host.shadowRoot]) tree.querySelector('input').type = 'text'`,
  )
  const { image, observation } = await look({ marks: false })
  // The password, the one-time code and the password in the shadow tree must be white. The fourth
  // row is an ordinary input and keeps its red.
  const colours = coloursAt(150, [15, 45, 75, 105], image, observation)
  expect(colours).toEqual(['ffffff', 'ffffff', 'ffffff', 'ff0000'])

  // The page now takes out the first node added directly under its root element. look must then
  // reject instead of returning a picture.
  await site.evaluate(`new MutationObserver(([{ addedNodes }]) => addedNodes[0]?.remove())
    .observe(document.documentElement, { childList: true })`)
  await expect(look()).rejects.toThrow('The page changed while its picture was taken. Look again.')
})

/** The colours of a column of the page in a picture of a part of it. */
function coloursAt(x: number, rows: readonly number[], image: string, observation: string): string[] {
  const { width, data } = PNG.sync.read(Buffer.from(image, 'base64'))
  // The observation tells where on the page the picture begins. Without that text the match is
  // null and this throws, which fails the test.
  const [left = 0, top = 0] = /from @(\d+),(\d+)/.exec(observation)!.slice(1).map(Number)
  return rows.map(y => {
    const start = ((y - top) * width + x - left) * 4
    return data.subarray(start, start + 3).toString('hex')
  })
}

/**
 * Goes into a srcdoc attribute in double quotes, hence the single ones. It does not come from the
 * server and so lacks the common style: the default margin of 8 puts its centre at 108, and at 320
 * + 8 + 10 = 338 down the page.
 */
const LETTER = `<button style='display: block; width: 200px; height: 20px'>Letter</button>`

test('frames are part of the page, and bot checks are the user’s alone', async () => {
  await show(
    `<button>Outside</button><iframe src="http://pay.test/"></iframe><iframe src="http://hcaptcha.com/"></iframe>
    <iframe src="http://hcaptcha.com/again"></iframe><iframe sandbox srcdoc="${LETTER}"></iframe>`,
    {
      'pay.test/': `<button>Middle</button><iframe src="http://bank.test/"></iframe>`,
      'bank.test/': `<button>Innermost</button><div role="status">Ready</div>`,
      'hcaptcha.com/': '<button>I am human</button>',
      'hcaptcha.com/again': '<button>I am human</button>',
    },
  )
  // Places in frames count from the top document: bank.test begins at 20 + 20 = 40, so Innermost
  // stands at 50. fe2 occurs three times because read drops the part that tells frames apart. The
  // two challenge frames give one line of attention, and their buttons are not listed.
  expect(await read('overview')).toMatchInlineSnapshot(`
    "page: ""  "http://shop.test/"
    viewport 800x600 · scroll 0/600 · focus: none
    attention:
      ! verification frame "hcaptcha.com" — only the user can complete it
      ! frame "bank.test": status "Ready"
    elements:
    e2 button "Outside" @100,10 (r1)
    e3 iframe @100,70 (r1)
    e4 iframe @100,170 (r1)
    e5 iframe @100,270 (r1)
    e6 iframe @100,370 (r1)
    fe2 button "Middle" @100,30 (fr1)
    fe3 iframe @100,90 (fr1)
    fe2 button "Letter" @108,338 (fr1)
    fe2 button "Innermost" @100,50 (fr1)
    fe3 div[status] "Ready" @100,70 (fr1)"
  `)
  const { elements } = await evaluate('overview')
  const { ref, y } = elements.find(({ name }) => name === 'Innermost')!
  expect(await evaluate('inspect', { ref })).toMatchObject({ elements: [{ name: 'Innermost', x: 100, y }] })
  await evaluate('arm', { ref })
  expect(await evaluate('wait-condition', { for: 'text', text: 'READY' })).toBe(true)
  // The first frame takes the bank frame inside it along, so the armed element is gone and diff
  // has an event for both hosts.
  await site.evaluate(`document.querySelector('iframe').remove()`)
  expect(await evaluate('wait-condition', { for: 'gone', ref })).toBe(true)
  expect(await evaluate('diff')).toMatchObject({
    events: ['frame "pay.test" loaded a new page', 'frame "bank.test" loaded a new page'],
  })
  await expect(evaluate('inspect', { ref })).rejects.toThrow('Element reference expired.')
  await look()

  const frames = await call<{ id: string; url: string }[]>(window, 'toolsOf', id, 'frames')
  const challenges = frames.filter(({ url }) => url.includes('captcha'))
  // Makes sure that the loop below has frames to check. In neither may the function that answers
  // page commands be defined.
  expect(challenges).toHaveLength(2)
  for (const { id: frame } of challenges) {
    const world = { world: FRAME_WORLD, frame }
    expect(await call(window, 'toolsOf', id, 'run', 'typeof answerPageCommand', world)).toBe('undefined')
  }
})

test('a frame that is too busy to hide its secrets is hidden as a whole', async () => {
  await show('<iframe src="http://busy.test/"></iframe><button>Go</button>', {
    'busy.test/': `<input type="password"><div style="background: red">${SECRET}</div>`,
  })
  const frame = await app.embedded('iframe', 'busy.test')
  // The endless loop keeps the frame from answering, so this call must not be awaited. The catch
  // keeps a later rejection from going unhandled.
  void frame.evaluate('for (;;);').catch(() => {})
  const { image, observation } = await look()
  expect(observation).toContain('button "Go"')
  // The second row is no field but a red block with the secret as plain text. White there shows
  // that the whole frame is covered, not just its password.
  expect(coloursAt(150, [10, 30], image, observation)).toEqual(['ffffff', 'ffffff'])
})
