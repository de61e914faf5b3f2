/*
 * Tests how the app opens what a command line names, and how its search palette finds, opens and
 * asks things. All tests share one window, and files written by shell commands or by the agent
 * scripts show where typed keys ended up. A recurring rule is that keys typed ahead must reach the
 * thing that was chosen, or nothing at all. The order counts: the first test checks the workspaces
 * `shop` and `notes` that later ones click, and the third replaces functions of the page that
 * nothing here puts back.
 */
import { execFileSync } from 'node:child_process'
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeAll, expect, test } from 'vitest'
import { LOOKS_UP_AFTER_MS } from '../../src/domain/typing-pause'
import type { DrivenApp } from '../driver'
import { answerOnceTyped } from '../driver/answer-once-typed'
import { connectedWindow } from '../driver/connected-window'
import type { DrivenWindow } from '../driver/driven-window'
import { launchApp } from '../launch-app'

let app: DrivenApp
let window: DrivenWindow
/**
 * Reads `app` at each call, since it has no value until the setup has run.
 */
const at = (path: string) => join(app.home, path)

beforeAll(async () => {
  app = await launchApp({
    words: ['shop/src/pricing.ts', 'notes'],
    prepare: home => {
      mkdirSync(join(home, 'shop/src'), { recursive: true })
      mkdirSync(join(home, 'notes'))
      mkdirSync(join(home, 'tools'))
      writeFileSync(join(home, 'shop/src/pricing.ts'), 'export const price = 7\n')
      for (const name of ['retry-policy.md', 'retry-plan.txt'])
        writeFileSync(join(home, 'shop', name), '# Retry\n')
      // Makes `shop` the root of a repository. The start names a file two levels below it, and the
      // workspace is expected at `shop`, not at `shop/src`.
      execFileSync('git', ['init', '-q'], { cwd: join(home, 'shop') })
      for (const agent of ['claude', 'pi']) {
        // The script writes its name and arguments to `~/asked` and the first line typed to it to
        // `~/told`. The last `read` keeps it running, so its row stays in the workspace.
        writeFileSync(
          join(home, 'tools', agent),
          `#!/bin/sh\necho ${agent} "$@" > ~/asked\nread more\necho $more > ~/told\nread end\n`,
          {
            mode: 0o755,
          },
        )
      }
      writeFileSync(join(home, '.profile'), 'PATH=~/tools:~/.stand-ins')
    },
  })
  window = await connectedWindow(app)
  // No test asks the real search engine.
  await window.evaluate('quilfen.getBrowserSearchSuggestions = async () => []')
})

/**
 * The palette must be closed before, because the same keys close an open one.
 */
const search = async (query: string) => {
  await window.press('Meta+Shift+KeyP')
  await window.type(query)
}
const titles = () =>
  window.evaluate<string[]>(
    `Array.from(document.querySelectorAll('.search-result .search-title'), title => title.textContent)`,
  )

test('what a start names opens, one after the other, and a later start adds to it', async () => {
  await window.waitFor('.workspace-row.is-active', 'notes')
  await window.click('.workspace-row', 'shop')
  await window.waitFor('.view-tab.is-active', 'pricing.ts')
  expect(
    await window.evaluate(`quilfen.getSnapshot().then(({ workspaces }) => workspaces.map(w => w.rootPath))`),
  ).toEqual([at('shop'), at('notes')])

  // One start mixes what can be opened with what cannot. The missing folder raises a question, the
  // mail address must leave no browser session, and the site, the new window and `notes` must
  // still come through.
  const words = ['file:///missing', 'mailto:a@b.org', 'https://site.invalid', '--new-window', 'notes']
  expect(await (await launchApp({ home: app.home, words })).exited).toBe(0)
  await window.waitFor('.question', 'Could not open workspace')
  // The question has to be answered first; after that the start goes on to its last word.
  await window.press('Enter')
  await window.waitFor('.workspace-row.is-active', 'notes')
  await expect
    .poll(() =>
      window.evaluate('quilfen.getSnapshot().then(({ browserSessionsJson }) => browserSessionsJson)'),
    )
    .toEqual([expect.stringContaining('"https://site.invalid/"')])
  // The new window must not find the start's requests waiting for it as well, nor be able to
  // complete one that it was never given.
  const [, second] = await app.windows(2)
  expect(await second!.evaluate('quilfen.nextExternalOpenRequest()')).toBeNull()
  await expect(second!.evaluate('quilfen.completeExternalOpenRequest("")')).rejects.toThrow(
    'External request is unavailable.',
  )
  await second!.pressCloseButton()
})

test('the search opens a tab, a file and a row of the settings, and gives the keyboard back', async () => {
  await window.click('.workspace-row', 'shop')
  await search('new tab')
  // Elsewhere it opens a tab, too.
  await window.press('Meta+KeyT')
  await window.press('Enter')
  await window.waitForGone('.search-palette')
  await window.waitFor('.terminal-native-input:focus')
  // The file proves two things at once: the keyboard is in the terminal, and the new tab's shell
  // runs in `shop`.
  await window.type('echo > typed\n')
  await expect.poll(() => existsSync(at('shop/typed'))).toBe(true)

  await search('/retr')
  await window.waitFor('.search-result.is-active', 'retry-')
  await window.press('Meta+Shift+KeyP')
  await window.waitForGone('.search-palette')
  await window.waitFor('.terminal-native-input:focus')

  // However long that takes, the name of a file goes to no search engine.
  await window.evaluate(`{
    const { searchFiles } = quilfen
    quilfen.searchFiles = async (...asked) => {
      await new Promise(resolve => setTimeout(resolve, ${2 * LOOKS_UP_AFTER_MS}))
      quilfen.searchFiles = searchFiles
      return searchFiles(...asked)
    }
  }`)
  // The first round types once the palette has gone, the second right after Enter, while the file
  // is still being found or opened. Both must end with the same text in the file.
  for (const [name, isTypedEarly] of [
    ['retry-policy.md', false],
    ['retry-plan.txt', true],
  ] as const) {
    // The line is slow, and the terminal still in front.
    await answerOnceTyped(window, 'openFile')
    // There may be a site of that name, which is offered before the files are found.
    await search(name)
    // Enter comes before the files are found. In the first round the search is also held back for
    // twice the lookup pause, and the slowed function then restores the real one.
    await window.press('Enter')
    if (!isTypedEarly) await window.waitForGone('.search-palette')
    await window.type('typed\nsoon!')
    await window.waitFor('.view-tab.is-active', name)
    await window.waitFor('.cm-content:focus')
    await window.press('Control+KeyS')
    // The typed text stands before the old content, so no key was lost, and none went to the
    // terminal instead.
    await expect.poll(() => readFileSync(at(`shop/${name}`), 'utf8')).toBe('typed\nsoon!# Retry\n')
    // Goes back to the terminal in the first tab, where the next round needs to start.
    await window.press('Meta+Digit1')
    await window.waitFor('.terminal-native-input:focus')
  }

  // What is typed on runs nowhere when Escape calls the choice off, or nothing is found.
  await answerOnceTyped(window, 'searchFiles')
  await search('/retr')
  await window.press('Enter')
  // Typed after a choice that is still open. Escape must drop these keys, not pass them on to the
  // terminal that gets the focus back.
  await window.type('echo > astray\n')
  await window.press('Escape')
  await window.waitForGone('.search-palette')
  await window.waitFor('.terminal-native-input:focus')
  // Run in the same shell after the keys that should be lost. Once this file is there, an earlier
  // `echo > astray` would have run too, which gives the check for its absence its weight.
  await window.type('echo > returned\n')
  await expect.poll(() => existsSync(at('shop/returned'))).toBe(true)
  await search('/missing')
  await window.press('Enter')
  await window.type('echo > astray\n!')
  // The field is read-only while a choice waits for its results. When it can be edited again, it
  // must hold the old query and none of the keys typed meanwhile.
  await window.waitFor('.search-input input:not([readonly])')
  await window.waitFor('.search-palette', 'No matches')
  expect(await window.evaluate('document.activeElement.value')).toBe('/missing')
  await window.press('Escape')
  expect(existsSync(at('shop/astray'))).toBe(false)

  await search('scrollb')
  await window.press('Enter')
  await window.waitFor('[data-setting-id="terminal.scrollback"][data-setting-highlight]')
  await window.press('Escape')
})

test('what is found for an older text never shows, and a source that fails leaves the others', async () => {
  // Lets the test decide when each source answers: "zy" waits for `answerLate()`, "zyx" is
  // answered at once, and any other text fails. `searched` keeps every text that was asked for, so
  // its length tells how many searches have begun.
  await window.evaluate(`{
    globalThis.searched = []
    quilfen.searchFiles = (_folder, text) => {
      searched.push(text)
      const file = name => ({ entries: [{ path: '/' + name, name }] })
      if (text === 'zy') return new Promise(answer => (globalThis.answerLate = () => answer(file('zy-late'))))
      return text === 'zyx' ? Promise.resolve(file('zyx-now')) : Promise.reject(new Error('no files'))
    }
    for (const source of ['listAgentHistory', 'listBrowserHistory', 'getBrowserSearchSuggestions']) {
      quilfen[source] = () => Promise.reject(new Error('not now'))
    }
  }`)
  await search('zy')
  await window.waitFor('.search-input', 'Searching files…')
  await window.waitUntil('searched.length === 1')
  await window.type('x')
  await window.waitFor('.search-result', 'zyx-now')
  // The answer for "zy" comes after the one for "zyx" is shown, and must be thrown away.
  await window.evaluate('answerLate()')
  await window.type('w')
  // The third search, for "zyxw", is the one that fails. Its failure must end the searching note
  // and leave the rows that need no source, both of which bear the query itself.
  await window.waitUntil('searched.length === 3')
  await window.waitForGone('.search-input', 'Searching files…')
  expect(await titles()).toEqual(['zyxw', 'zyxw'])

  // "#retry" comes first because it must not search files at all: the count is still 3 from "zy",
  // "zyx" and "zyxw". The others must find their row although the sources fail.
  for (const [query, found] of [
    ['#retry', undefined],
    ['notes', 'notes'],
    ['this mac', 'This Mac'],
    ['split right', 'Split pane right'],
    ['cursor', 'Cursor'],
  ] as const) {
    // Selects the old query, so that typing replaces it rather than adding to it.
    await window.evaluate('document.activeElement.select()')
    await window.type(query)
    if (found) await window.waitFor('.search-result.is-active', found)
    else expect([await titles(), await window.evaluate('searched.length')]).toEqual([[], 3])
  }
  expect(await window.evaluate('document.querySelectorAll(".system-toast").length')).toBe(0)
  await window.press('Escape')
})

test('a question goes to the chosen agent, in a tab of its own', async () => {
  await search('why does it retry?')
  await window.waitFor('.agent-chooser', 'Claude Code')
  await window.press('ArrowUp')
  await window.waitFor('.search-hint', 'Ask')
  expect(await window.unnamedControls()).toEqual([])
  // ArrowRight opens the list of agents and ArrowDown goes on from Claude Code to Pi. The first
  // Enter picks the agent, and the second asks the question.
  await window.press('ArrowRight')
  await window.press('ArrowDown')
  await window.waitFor('.agent-chooser-menu .is-active', 'Pi')
  await window.press('Enter')
  await window.waitFor('.agent-chooser', 'Pi')
  await window.press('Enter')
  // Typed without waiting for the agent to start. The line must be kept for it and arrive at its
  // first `read`.
  await window.type('and how often?\n')
  // While the file is missing this gives `false`, so the poll goes on instead of failing in the
  // read.
  await expect
    .poll(() => existsSync(at('asked')) && readFileSync(at('asked'), 'utf8'))
    .toBe('pi why does it retry?\n')
  await expect.poll(() => existsSync(at('told')) && readFileSync(at('told'), 'utf8')).toBe('and how often?\n')
  await window.waitFor('.workspace-agent-row')
})

test('a notice names for a moment where the keys have led, and takes none of them', async () => {
  await window.click('.workspace-row', 'notes')
  await window.waitFor('.workspace-row.is-active', 'notes')
  await window.waitFor('.terminal-native-input:focus')
  const show = (title: string, label: string) =>
    window.evaluate(`quilfen.showNavigationHUD(${JSON.stringify(title)}, ${JSON.stringify(label)})`)
  await show('Server', 'First')
  // The command is split around the second notice: "echo > no" and "ticed" make `noticed`. If a
  // notice took the focus or a key, that file would not appear.
  await window.type('echo > no')
  // The spaces around the title are trimmed, and the label shows its tags as plain text instead of
  // becoming bold.
  await show(' Workspace ', '<b>Second</b>')
  await window.waitFor('.hud', 'Workspace<b>Second</b>')
  await window.type('ticed\n')
  await expect.poll(() => existsSync(at('notes/noticed'))).toBe(true)
  await window.waitForGone('.hud')
  // A title of 41 characters is refused with an error, not shortened.
  await expect(show('W'.repeat(41), 'Third')).rejects.toThrow('Navigation HUD content is invalid.')
})
