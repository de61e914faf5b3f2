/*
 * Checks where the keyboard is after menus, dialogs, closing panes and failures, and which place
 * gets what is typed while something opens or closes. Focus is read from the page, and text is
 * followed by letting terminals write what they get into files, whose exact content shows both
 * lost and stray keys. The tests share one window and depend on their order: tabs and running
 * commands of one are used by the next. Requests to the machine can be held back until an Enter,
 * which puts the typing before the answer without relying on time.
 */
import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import * as fc from 'fast-check'
import { beforeAll, expect, onTestFinished, test } from 'vitest'
import { sampleProfile } from '../../src/domain/machines/testing/sample-profile'
import { servicePaths } from '../../src/service/service-paths'
import type { DrivenApp } from '../driver'
import type { DrivenWindow } from '../driver/driven-window'
import { processesWith } from '../driver/processes'
import { launchApp } from '../launch-app'
import { terminalWindow } from '../terminals/terminal-window'

let app: DrivenApp
let window: DrivenWindow

const SERVER = sampleProfile(crypto.randomUUID(), { displayName: 'Far away' })

beforeAll(async () => {
  app = await launchApp({ prepare: home => writeFileSync(join(home, 'notes.txt'), 'words') })
  window = await terminalWindow(app)
  // Gives the list of servers an entry, whose menu and whose failing connection are used further
  // down.
  await window.evaluate(`quilfen.saveConnectionProfile(${JSON.stringify(SERVER)})`)
})

/**
 * Each entry has a name for the title, the selector of what opens, and the way to open it.
 */
const openers: [string, string, () => Promise<void>][] = [
  ['the menu of the plus', '.new-tab-kind-menu', () => window.rightClick('.new-tab-button')],
  ['a tab’s menu', '.placed-menu', () => window.rightClick('.view-tab')],
  ['the servers', '.server-switcher-menu', () => window.click('.server-switcher-trigger')],
  ['the notifications', '.notification-history', () => window.click('.notification-history-button')],
]

test.each(openers)('%s holds the keyboard until Escape', async (_, opened, open) => {
  await open()
  await window.waitFor(opened)
  // The place is checked after every single press, so a focus that leaves and comes back is
  // noticed as well.
  for (let press = 0; press < 9; press++) {
    await window.press('Tab')
    expect(await window.evaluate(`document.activeElement.closest('${opened}') !== null`)).toBe(true)
  }
  await window.press('Escape')
  await window.waitForGone(opened)
  await window.waitFor('.terminal-native-input:focus')
})

test('a menu within a menu gives the keyboard back to it', async () => {
  await window.click('.server-switcher-trigger')
  await window.click('.machine-menu-button')
  await window.waitFor('.machine-menu')
  await window.press('Escape')
  await window.waitForGone('.machine-menu')
  // This key moves to the last row only if the outer menu has the keyboard again, which makes it
  // the proof of that.
  await window.press('End')
  await window.waitFor('.add-server-row:focus')
  await window.press('Escape')
  await window.waitFor('.terminal-native-input:focus')
})

test('a menu goes on being used when the item with the keyboard vanishes', async () => {
  await window.rightClick('.view-tab')
  await window.press('ArrowDown')
  // A browser drops the focus when its element is removed. The menu has to take it itself, or
  // Escape would no longer reach it.
  await window.evaluate(`document.querySelector('.placed-menu :focus').remove()`)
  await window.waitFor('.placed-menu:focus')
  await window.press('Escape')
  await window.waitFor('.terminal-native-input:focus')
})

test('what comes in front behind a question has the keyboard after it', async () => {
  // The split gives the tab a second pane, whose close button a timer presses later, when the
  // question is already in front.
  await window.press('Meta+KeyD')
  await window.waitFor('.pane-header')
  await window.waitFor('.is-focused .terminal-native-input:focus')
  await window.evaluate(
    `void setTimeout(() => document.querySelector('.is-focused .pane-close').click(), 2000)`,
  )
  await window.click('.menu-bar button', 'File')
  await window.click('.menu-item', 'Open File or Folder')
  await window.waitFor('.path-chooser')
  // The pane must be gone before the question is answered, or its neighbour would not come to the
  // front behind it.
  await window.waitForGone('.pane-header')
  await window.press('Escape')
  await window.waitForGone('.path-chooser')
  await window.waitFor('.terminal-native-input:focus')
})

test('a dialog that has waited behind a question leaves the keyboard to the terminal, too', async () => {
  await window.click('.menu-bar button', 'File')
  await window.click('.menu-item', 'Open File or Folder')
  await window.waitFor('.path-chooser')
  // Pressed by script while the question is in front, so that the settings open behind it. The
  // first Escape then belongs to the question, and the second to the settings.
  await window.evaluate(`document.querySelector('[aria-label="Open settings"]').click()`)
  await window.press('Escape')
  await window.waitForGone('.path-chooser')
  await window.waitFor('.settings-content')
  await window.press('Escape')
  await window.waitForGone('.settings-content')
  await window.waitFor('.terminal-native-input:focus')
})

const TERMINAL = '.terminal-native-input:focus'
const DOCUMENT = '.cm-content:focus'
const FILES = '.file-tree:focus'

/** What the user does, and where that leads the keyboard; and what leaves it where it is. */
const steps: Record<string, [act: () => Promise<unknown>, place?: string]> = {
  'a command leads to the terminal': [() => window.press('Meta+Digit1'), TERMINAL],
  'a press on a tab leads to the document': [() => window.click('.view-tab', 'notes.txt'), DOCUMENT],
  'a press in the files shows the document': [() => window.click('.file-row', 'notes.txt'), FILES],
  'an empty spot is pressed': [() => window.click('.git-status-bar')],
  'a menu opens and closes': [
    async () => {
      await window.rightClick('.view-tab')
      // Without this wait Escape could come before the menu and land in the place below it.
      await window.waitFor('.placed-menu')
      await window.press('Escape')
      await window.waitForGone('.placed-menu')
    },
  ],
  'a dialog opens and closes': [
    async () => {
      await window.press('Meta+Comma')
      await window.waitFor('.settings-content')
      await window.press('Escape')
      await window.waitForGone('.settings-content')
    },
  ],
  'the shell asks something': [
    async () => {
      await window.click('.menu-bar button', 'File')
      await window.click('.menu-item', 'Open File or Folder')
      await window.waitFor('.path-chooser')
      await window.press('Escape')
      await window.waitForGone('.path-chooser')
    },
  ],
  'another window opens a terminal and closes it': [
    () =>
      window.evaluate(`quilfen.createTemporaryTab().then(async ({ id, layoutVersion }) => {
        const { token } = await quilfen.prepareCloseSessionTab(id, layoutVersion)
        await quilfen.closeSessionTab(id, layoutVersion, token)
      })`),
  ],
}

async function endService(): Promise<void> {
  // It writes changes together that follow one another closely. A tab whose end is not written comes back.
  const layout = join(servicePaths(app.home).state, 'layout.json')
  // One tab is left when every terminal tab that the steps opened has been closed and written
  // down.
  await expect.poll(() => JSON.parse(readFileSync(layout, 'utf8')).tabs).toHaveLength(1)
  const isService = ({ command }: { command: string }) => command.includes('quilfen-service.js')
  // This signal cannot be caught, so the service gets no chance to write anything at its end.
  // Looking for the home of this launch spares the services of other ones.
  process.kill(processesWith(`HOME=${app.home}`).find(isService)!.pid, 'SIGKILL')
  // The card has to appear first. Waiting only for its absence would succeed before the window has
  // noticed the loss.
  await window.waitFor('.connection-card')
  await window.waitForGone('.connection-card')
}

test('whatever happens, the place has the keyboard that the user went to last', async () => {
  // The first click shows the document but leaves the keyboard with the files. The click on its
  // tab then takes it to the text, where the series starts.
  await window.click('.file-row', 'notes.txt')
  await window.click('.view-tab.is-preview', 'notes.txt')
  await window.waitFor(DOCUMENT)
  const series = fc.array(fc.constantFrom(...Object.keys(steps)), { minLength: 30, maxLength: 30 })
  const follow = async (names: string[]) => {
    // Holds the place that the user went to last. After a press in the files, a dialog that opens
    // and closes still expects the files, and only a step with a place of its own, such as the
    // command for the terminal, changes that.
    let expected = DOCUMENT
    for (const [index, name] of names.entries()) {
      // It would take longer and longer to come back.
      if (index === names.length / 2) await endService()
      // A step without a place falls back to the one expected so far, which is how it is held to
      // leave the keyboard alone.
      const [act, place = expected] = steps[name]!
      await act()
      await window.waitFor(place)
      expected = place
    }
  }
  // One run of thirty random steps, with the service ended before the sixteenth. A failure is not
  // shrunk, since each further try would go on in the same, already changed window.
  await fc.assert(fc.asyncProperty(series, follow), { numRuns: 1, endOnFailure: true })
}, 120_000)

/** The machine answers the next request of this kind only when the user has typed a line. */
async function answerAtEnter(member: string, failure = ''): Promise<void> {
  // Replaces the request for one call and puts the real one back as soon as that comes. The
  // listener starts at once and in the capture phase, so an Enter before the request lets it
  // through without delay. Without a failure the real request follows. The failure is set between
  // single quotes, so it must not contain one.
  await window.evaluate(`{
    const request = quilfen.${member}
    const typed = new Promise(resolve => addEventListener('keydown', ({ key }) => key === 'Enter' && resolve(), true))
    quilfen.${member} = async (...words) => {
      quilfen.${member} = request
      await typed
      if ('${failure}') throw new Error('${failure}')
      return request(...words)
    }
  }`)
}

test('what is typed while a terminal opens at a press belongs to it', async () => {
  await window.press('Meta+Digit1')
  await window.waitFor(TERMINAL)
  // This command keeps running and writes each line that the first terminal gets. The file is thus
  // a record of all that reaches it, and the next test goes on with it.
  await window.type('cat > earlier.txt\n')
  await window.click('.rail-nav-item', 'New terminal')
  // Typed without waiting for the new terminal, so the beginning has to be kept for it until it is
  // there.
  await window.type('echo words > later.txt\n')
  await expect.poll(() => existsSync(join(app.home, 'later.txt'))).toBe(true)

  // One that does not open or close after all.
  await window.press('Meta+Digit1')
  await window.waitFor(TERMINAL)
  for (const [member, begin, failure] of [
    ['createTemporaryTab', () => window.press('Meta+Shift+KeyT'), 'The line has broken.'],
    ['prepareClosePane', () => window.press('Meta+KeyW'), 'It has broken once more.'],
    [
      'prepareCloseSessionTab',
      () => window.click('.view-tab.is-active > .view-tab-close'),
      'It has broken for good.',
    ],
  ] as const) {
    await answerAtEnter(member, failure)
    await begin()
    // The Enter at the end releases the held request, which then fails. The words were meant for
    // what did not come about and must not reach the terminal in front.
    await window.type('words\n')
    await window.waitFor('.system-toast', failure)
    // Typed straight after the failure, before anyone could have read of it, so this is dropped as
    // well.
    await window.type('more words\n')
    await window.waitFor(TERMINAL)
  }
  // Nor is it meant for what stands behind the question that tells of a failure.
  await answerAtEnter('connectRemote', 'It is not there.')
  await window.click('.server-switcher-trigger')
  await window.click('.machine-row', 'Far away')
  await window.type('words\n')
  await window.waitFor('dialog', 'It is not there.')
  await window.type('more words\n')
  await window.click('dialog button', 'OK')
  // What is typed after the answer or a pause is not lost, nor when nobody has the keyboard.
  await window.evaluate('document.activeElement.blur()')
  await window.type('end\n')
  // Exactly this one line proves that none of the words typed around the four failures got
  // through.
  await expect.poll(() => readFileSync(join(app.home, 'earlier.txt'), 'utf8')).toBe('end\n')
})

test('whoever turns to another tab while one opens or closes types there, but nothing of before', async () => {
  const broken = 'The line has broken again.'
  // What the test before has left in the file, to which each round adds the lines that the first
  // terminal should get.
  let expected = 'end\n'
  for (const [member, strokes, tabCount, failure] of [
    ['createTemporaryTab', ['Meta+Shift+KeyT'], 4],
    // The second is not meant for the other tab.
    ['prepareClosePane', ['Meta+KeyW', 'Meta+KeyW'], 3],
    ['createTemporaryTab', ['Meta+Shift+KeyT'], 3, broken],
  ] as const) {
    await window.press('Meta+Digit3')
    await answerAtEnter(member, failure)
    for (const stroke of strokes) await window.press(stroke)
    // There is no Enter here, so the request stays open while the user turns to the first tab. The
    // next line typed there releases it.
    await window.type('words')
    await window.click('.view-tab')
    await window.type('turned\n')
    // The number of tabs tells that the request has been carried out: three become four, closing
    // makes them three again, and a failed opening leaves them at that.
    await window.waitUntil(`document.querySelectorAll('.view-tab').length === ${tabCount}`)
    if (failure) await window.waitFor('.system-toast', failure)
    // Typed after the answer, this shows that a tab which has opened or closed late does not pull
    // the keyboard away.
    await window.type('stayed\n')
    expected += 'turned\nstayed\n'
    await expect.poll(() => readFileSync(join(app.home, 'earlier.txt'), 'utf8')).toBe(expected)
  }

  // A stroke may also lead out of the terminal that comes in front.
  await window.press('Meta+Digit3')
  await answerAtEnter('prepareClosePane')
  await window.press('Meta+KeyW')
  await window.press('Control+Tab')
  // The Enter lets the pane close. The words are meant neither for it nor for the terminal that
  // follows, and so they may not show up in the file.
  await window.type('words\n')
  await window.waitFor('.git-status-bar :focus-visible')
  await window.press('Shift+Tab')
  await window.type('back\n')
  expected += 'back\n'
  await expect.poll(() => readFileSync(join(app.home, 'earlier.txt'), 'utf8')).toBe(expected)
})

test('what is typed in a pane that another window closes reaches no other one', async () => {
  const beside = join(app.home, 'beside.txt')
  await window.press('Meta+Shift+KeyT')
  await window.type('cat > beside.txt\n')
  await expect.poll(() => existsSync(beside)).toBe(true)
  await window.press('Meta+KeyD')
  // A command begun but not sent, so the pane closes in the middle of typing.
  await window.type('rm ')
  await window.waitFor('.pane-close')
  // Closes the second pane of the last tab by direct requests, as another window would, so this
  // window learns of it only afterwards. Closing needs the token that the preparation has given,
  // and both name the version of the layout.
  await window.evaluate(`quilfen.getSnapshot().then(async ({ temporaryTabs }) => {
    const { panes, layoutVersion } = temporaryTabs.at(-1)
    const { token } = await quilfen.prepareClosePane(panes[1].id, layoutVersion)
    await quilfen.closePane(panes[1].id, layoutVersion, token)
  })`)
  await window.waitForGone('.pane-close')
  // The rest of the unfinished command. If it went to the remaining pane, it would stand in the
  // file before the last line.
  await window.type('words\n')
  await window.waitFor(TERMINAL)
  await window.type('end\n')
  await expect.poll(() => readFileSync(beside, 'utf8')).toBe('end\n')

  // Nor does the rest of a name whose file goes meanwhile.
  await window.rightClick('.file-row', 'notes.txt')
  await window.click('[role="menuitem"]', 'Rename')
  await window.waitFor('.inline-name input:focus')
  await window.type('better')
  // Takes the file away while its new name is half typed, which ends the input field without any
  // act of the user.
  rmSync(join(app.home, 'notes.txt'))
  await window.waitForGone('.inline-name')
  await window.type(' name\n')
  // Whoever has paused has seen it.
  await window.waitFor(TERMINAL)
  await window.type('more\n')
  await expect.poll(() => readFileSync(beside, 'utf8')).toBe('end\nmore\n')
})

test('a site in front gets nothing that is typed for a terminal, but has the keyboard again if none opens', async () => {
  const server = createServer((_, response) => {
    response.setHeader('content-type', 'text/html')
    response.end('<input>')
  })
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
  onTestFinished(() => void server.close())
  // Without the scheme, as this text is also what the tab shows and what the embedded page is
  // found by.
  const address = `localhost:${(server.address() as AddressInfo).port}`
  const searchFor = async (text: string) => {
    await window.press('Meta+Shift+KeyP')
    await window.waitFor('.search-palette input:focus')
    await window.type(text)
    await window.waitFor('.search-result')
  }
  await searchFor(`http://${address}`)
  await window.press('Enter')
  await window.waitFor('.view-tab.is-active', address)
  await expect.poll(() => app.embedded('webview', address).catch(() => undefined)).toBeDefined()
  const site = await app.embedded('webview', address)
  const press = () => window.click('.rail-nav-item', 'New terminal')
  const openers: [string, () => Promise<void>, failure?: string][] = [
    ['press', press],
    ['stroke', () => window.press('Meta+KeyT')],
    [
      'menu',
      async () => {
        await window.rightClick('.new-tab-button')
        await window.click('.new-tab-kind-menu .row', 'Terminal')
      },
    ],
    [
      'search',
      async () => {
        await searchFor('new tab')
        await window.press('Enter')
      },
    ],
    ['failure', press, 'The line has broken for good.'],
  ]
  // Each way starts with the site holding the keyboard, so that keys going astray would end up in
  // its input.
  for (const [name, open, failure] of openers) {
    await window.click('.view-tab', address)
    await site.click('input')
    await site.waitUntil('document.hasFocus()')
    await answerAtEnter('createTemporaryTab', failure)
    await open()
    // The Enter also releases the held request. The file has the name of the way, so it appears
    // only if the new terminal got the whole line.
    await window.type(`touch ${name}\n`)
    if (!failure) await expect.poll(() => existsSync(join(app.home, name))).toBe(true)
  }
  // The last way has failed to open a terminal, so the site must have the keyboard again.
  await site.waitUntil('document.hasFocus()')
  await window.type('end')
  // The input holds this word alone, so nothing of the five commands typed before has leaked into
  // the site.
  await site.waitUntil(`document.querySelector('input').value === 'end'`)

  // When it closes itself, the terminal that comes in front gets nothing of what is typed on.
  await site.evaluate('void setTimeout(close)')
  // The page closes by a timer, so the call that starts it can still return.
  await window.waitForGone('.view-tab', address)
  await window.type('touch unseen\n')
  await window.waitFor(TERMINAL)
  await window.type('touch seen\n')
  // This file is awaited first. It is typed later than the other one, so once it exists, the
  // absence of the other is certain and not just early.
  await expect.poll(() => existsSync(join(app.home, 'seen'))).toBe(true)
  expect(existsSync(join(app.home, 'unseen'))).toBe(false)
})
