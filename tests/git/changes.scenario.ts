/*
 * Drives the window through what it shows of a Git repository: the list of changes, diffs, the
 * graph of commits and past agent conversations. The repository is built by shell commands with
 * odd names, hidden characters, many commits and three worktrees, and is then edited from outside
 * while the window has to follow. The tests share one window and run in order, each starting from
 * the workspace, worktree and section that the one before has left. Expected figures follow from
 * the text that the helpers generate, so a change to those generators changes the figures too.
 */
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeAll, expect, test } from 'vitest'
import { writeTranscript } from '../../src/service/agent-history/testing/write-transcript'
import { shell, writeTree } from '../../src/service/testing/files'
import { STAND_INS } from '../../src/service/testing/test-environment'
import type { DrivenApp } from '../driver'
import { connectedWindow } from '../driver/connected-window'
import type { DrivenWindow } from '../driver/driven-window'
import { launchApp } from '../launch-app'

/**
 * Both kinds of quotes and a line break, which would break a list of changes that is read line by
 * line or unquoted wrongly.
 */
const ODD_NAME = 'say "it\'s"\nso.ts'
/**
 * The 60 spaces push the call out of sight, and the Hebrew letters run from right to left.
 */
const FAR_CALL = `${' '.repeat(60)}pay("א", 1, "ב")\n`

let app: DrivenApp
let window: DrivenWindow

beforeAll(async () => {
  app = await launchApp()
  window = await connectedWindow(app)
  // This is the committed state. The zero byte makes Git treat the image as binary.
  writeTree(at('shop'), {
    'src/prices.ts': prices(() => 1),
    [ODD_NAME]: `one\u202eturned${FAR_CALL}`,
    'logo.png': '\0a',
    'filled.md': '',
  })
  // Makes 304 commits: the first, 300 from the import, one on each branch and the merge. Just the
  // first imported commit names its parent, since the replacement acts once; the others follow on
  // the branch. They touch no file, so the folder still matches its branch. The detached worktree
  // stays on the very first commit.
  shell(
    at('shop'),
    `git init -qb main; git add .; GIT_COMMITTER_DATE=2020-01-01T00:00 git commit -qm first; git worktree add -q --detach ../old
     git fast-import --quiet <<END\n${'commit refs/heads/main\ncommitter M <m@x> 1700000000 +0000\ndata 5\nmore\n'.repeat(300).replace('more\n', 'more\nfrom main^0\n')}END
     git worktree add -qb side ../side; git -C ../side commit -q --allow-empty -m 'On the side'
     git commit -q --allow-empty -m 'On main'; git merge -q --no-ff -m Together side
     git remote add origin git@host.test:me/shop.git; git init -q vendor`,
  )
  writeTree(at('shop'), {
    'src/prices.ts': prices(line => (line % 100 === 50 ? 22 : 1)),
    [ODD_NAME]: `two\u202a\u2068\u3164\u{e0041}${FAR_CALL}`,
    'logo.png': '\0b',
    'filled.md': 'a\n',
    'vendor/inner.txt': '',
    ...Object.fromEntries(Array.from({ length: 200 }, (_, index) => [`new/${index}.txt`, 'new\n'])),
  })
  mkdirSync(at('plain'))
  for (const name of ['plain', 'shop']) {
    await window.evaluate(`quilfen.createWorkspace(${JSON.stringify(at(name))}, '${name}')`)
  }
})

/**
 * The setup above can use these helpers because it runs after the whole module has been evaluated.
 */
const at = (name: string) => join(app.home, name)
/**
 * Each line carries its number in its name, so a test can tell which line it sees.
 */
const prices = (price: (line: number) => number) =>
  Array.from({ length: 5000 }, (_, line) => `export const price${line} = ${price(line)}\n`).join('')
/**
 * Gives an empty list when nothing matches, and does not wait. Callers wait for the view first, or
 * poll.
 */
const texts = (selector: string) =>
  window.evaluate<string[]>(
    `Array.from(document.querySelectorAll('${selector}'), found => found.textContent)`,
  )
const showSection = (name: string) => window.click('.file-sidebar .word-tabs button', name)

async function chooseScope(name: string): Promise<void> {
  await window.click('[aria-label="History scope"]')
  await window.click('[role="option"]', name)
}

test('the changes are those that Git counts, and a nested repository keeps its own', async () => {
  await showSection('Changes')
  await window.click('.workspace-row', 'plain')
  await window.waitFor('.empty-note', 'This is not a Git repository.')
  await window.click('.workspace-row', 'shop')
  await window.waitFor('.diff-summary', '+52 −51 · 5 files')
  // With -z, Git separates records by a zero byte and leaves names unquoted, line breaks included.
  // The last separator leaves an empty item, which is cut off.
  const counted = shell(at('shop'), 'git diff --numstat -z').split('\0').slice(0, -1)
  // Brings each row into Git's own form, such as 1, 0 and filled.md with tabs between.
  const rows =
    await window.evaluate(`Array.from(document.querySelectorAll('.diff-row:has(.diff-lines)'), row =>
    [...row.querySelector('.diff-lines').textContent.match(/\\d+/g), row.title].join('\\t'))`)
  // Git gives dashes for a binary file, where the row shows zeros.
  expect(rows).toEqual(counted.map(record => record.replace('-\t-', '0\t0')))

  await window.click('.diff-row', 'vendor')
  await window.waitFor('.diff-row', 'vendor/inner.txt')
  await window.click('h3 button', 'Untracked 200')
  await expect
    .poll(async () => {
      // Scrolls down before each count, as the rows far below need not be there at once.
      await window.wheel('.change-list-rows', 10_000)
      return (await texts('.diff-new')).length
    })
    .toBe(201)
  await window.wheel('.change-list-rows', -10_000)

  await window.click('.git-branch-button', 'main')
  await window.waitFor('.git-worktree-row', '206 files +52 −51')
  // Of the 206 files, 12 are listed by name.
  await window.waitFor('.git-files-note', '+194 more files')
  await window.waitFor('.git-worktree-row', 'Clean')
  expect(await window.unnamedControls()).toEqual([])
  await window.press('Escape')
})

test('a diff shows each change, in both layouts, and closing it leads to the one before', async () => {
  await window.click('.diff-row', 'filled.md')
  await window.waitFor('.cm-changedLine', 'a')
  expect(await texts('.diff-status')).toEqual([])
  await window.press('Meta+KeyW')
  // The name has a line break in it, and its last part is enough to find the row. The new text has
  // four unseen characters after its first word, hence the four dots expected here.
  await window.click('.diff-row', 'so.ts')
  // What hides in the code, or turns its order, stands there as a sign.
  await window.waitFor('.cm-content:focus .cm-changedLine', 'two•••• ␣ × 60 pay')
  await window.waitFor('.cm-deletedLine [data-signs="•"]')
  await window.waitFor('.cm-deletedLine [data-signs=" ␣ × 60 "]')
  // Its parts are known once the text has been parsed, which the editor does beside.
  for (const line of ['.cm-deletedLine', '.cm-changedLine']) {
    // Takes the left edge of every single letter and demands that none lies left of the one
    // before. Text turned by the Hebrew letters or by a hidden override would fail this.
    await window.waitUntil(`{
      const texts = document.createTreeWalker(document.querySelector('${line}'), NodeFilter.SHOW_TEXT)
      const places = []
      while (texts.nextNode()) {
        for (let at = 0; at < texts.currentNode.length; at++) {
          const letter = new Range()
          letter.setStart(texts.currentNode, at)
          letter.setEnd(texts.currentNode, at + 1)
          places.push(letter.getBoundingClientRect().left)
        }
      }
      places.every((place, index) => index === 0 || place >= places[index - 1])
    }`)
  }
  await window.click('.word-choice label', 'Split')
  await window.waitFor('.cm-merge-a .cm-specialChar', '•')
  await window.click('.word-choice label', 'Unified')
  await window.click('[aria-label="Search changes"]')
  // The words are found in any order and case, and Enter opens the match.
  await window.type('TS src\n')
  await window.waitFor('.diff-navigation', '50 changes')
  await window.waitFor('.cm-collapsedLines', '47 unchanged lines')
  // From the start of the file, going back leads round to the last change.
  await window.click('[aria-label="Previous change"]')
  await window.waitFor('.cm-focused .cm-changedLine', 'price4950 = 22')
  await window.click('.word-choice label', 'Split')
  await window.waitFor('.cm-merge-a .cm-changedLine', 'price4950 = 1')
  await window.click('[aria-label="Show unchanged lines"]')
  await window.waitForGone('.cm-collapsedLines')

  await window.press('Meta+KeyW')
  // The diff opened earlier is still there below the one just closed, and takes on the layout
  // chosen since.
  await window.waitFor('.view-tab.is-active', 'so.ts (Diff)')
  await window.waitFor('.cm-mergeView')
  await window.press('Meta+KeyW')
  await window.waitFor('.terminal-native-input:focus')
  await window.waitForGone('.view-tab', '(Diff)')
})

test('an open diff follows its file, and its reader stays where they are', async () => {
  const edit = (more: number) => {
    const edited = prices(line => (line % 100 === 50 ? 22 : line === 4951 ? more : 1))
    writeTree(at('shop'), { 'src/prices.ts': 'more\n'.repeat(more) + edited })
  }
  // Measures where the line of the last change stands in the window, so a jump shows as a
  // difference in pixels.
  const place = () =>
    window.evaluate<number>(`Math.round(Array.from(document.querySelectorAll('.cm-merge-b .cm-changedLine'))
      .find(line => line.textContent.includes('price4950 =')).getBoundingClientRect().top)`)
  const readLastChange = async () => {
    await window.click('.diff-row', 'prices.ts')
    await window.waitFor('.cm-collapsedLines')
    await window.click('[aria-label="Previous change"]')
    await window.waitFor('.cm-focused .cm-changedLine', 'price4950 = 22')
  }
  for (const [more, layout] of [
    [2, 'Split'],
    [3, 'Unified'],
  ] as const) {
    await readLastChange()
    await window.click('.word-choice label', layout)
    await window.waitFor('.cm-changedLine', 'price4950 = 22')
    const before = await place()
    edit(more)
    // The files are written from outside without the window losing focus, so the event plays the
    // user's return to it.
    await window.evaluate(`void dispatchEvent(new Event('focus'))`)
    await window.waitFor('.cm-changedLine', `price4951 = ${more}`)
    // The heights of lines that are not shown are estimated.
    await expect.poll(async () => Math.abs((await place()) - before)).toBeLessThan(30)
    await window.press('Meta+KeyW')
  }
  await readLastChange()
  await window.click('.view-tab', 'shop')
  edit(0)
  await window.click('.view-tab', '(Diff)')
  await window.waitFor('.diff-stats', '+51 −51')
  await window.waitFor('.cm-changedLine', 'price4950 = 22')
  await window.press('Meta+KeyW')
  await window.waitFor('.terminal-native-input:focus')
})

test('a reader stays among removed lines in another layout, after another tab, and in a newer text', async () => {
  // Takes out lines from 2000 on. The text ends in a line break, so the last piece of the split is
  // empty and the end stays as it was.
  const remove = (lines: number) => {
    const kept = prices(() => 1).split('\n')
    kept.splice(2000, lines)
    writeTree(at('shop'), { 'src/prices.ts': kept.join('\n') })
  }
  // Reads the line at a point just inside the top left corner of the diff, which is what a reader
  // there would see first.
  const firstLine = () =>
    window.evaluate<string>(`{
      const { top } = document.querySelector('.diff-editor').getBoundingClientRect()
      const { left } = document.querySelector('.diff-editor .cm-content').getBoundingClientRect()
      document.elementFromPoint(left + 20, top + 10).closest('div').textContent
    }`)
  const leaveAndReturn = async () => {
    await window.click('.view-tab', 'shop')
    await window.waitForGone('.diff-editor')
    await window.click('.view-tab', '(Diff)')
  }
  remove(200)
  await window.click('.diff-row', 'prices.ts')
  await window.waitFor('.diff-stats', '+0 −200')
  await window.waitFor('.cm-deletedLine')
  await window.evaluate(`document.querySelector('.diff-editor .cm-scroller').scrollTop = 1000`)
  const before = await firstLine()
  // The first hundred removed lines, 2000 to 2099, have names that begin so. The reader thus
  // starts among lines that exist in the old text alone.
  expect(before).toContain('price20')
  // Each turn is compared with the same first line, so small shifts cannot add up unnoticed.
  for (const turn of [
    leaveAndReturn,
    () => window.click('.word-choice label', 'Split'),
    leaveAndReturn,
    () => window.click('.word-choice label', 'Unified'),
    async () => {
      // The removed part grows at its end, from 200 to 210 lines, so the line being read is still
      // among the removed ones.
      remove(210)
      await window.evaluate(`void dispatchEvent(new Event('focus'))`)
      await window.waitFor('.diff-stats', '+0 −210')
    },
  ]) {
    await turn()
    await expect.poll(firstLine).toBe(before)
  }
  await window.press('Meta+KeyW')
  await window.waitFor('.terminal-native-input:focus')
})

test('the graph pins worktrees to their commits, and a chip chooses the inspected one', async () => {
  await window.click('[aria-label="View Git Graph"]')
  await window.waitFor('.graph-summary', '300 commits · 3 worktrees')
  await window.waitFor('.git-graph ol:focus')
  // The graph holds 300 of the 304 commits. The detached worktree stands on the oldest, which lies
  // beyond them, and is listed apart.
  expect(await texts('.graph-outside .worktree-chip')).toEqual(['detached'])
  // The texts run together without spaces: the subject of the commit, then its branch, then its
  // worktree.
  expect(await texts('.commit-message:has(.worktree-chip)')).toEqual(['Togethermainmain', 'On the sideside'])
  await window.waitFor('[title="Open origin: https://host.test/me/shop"]')
  await window.click('.worktree-chip', 'side')
  await window.waitFor('.git-branch-button', 'side')
  // Nothing was changed in that worktree, so its empty list shows that the choice has taken
  // effect.
  await window.waitFor('.empty-note', 'No matching changes.')
  // A press on the chip must not also open the commit it stands on.
  expect(await texts('.commit-details')).toEqual([])
  await window.click('.commit-subject', 'Together')
  await window.waitFor('.commit-details', 'Parents: ')
  expect(await window.unnamedControls()).toEqual([])
  await window.press('Space')
  await window.waitForGone('.commit-details')
  await window.press('End')
  await window.waitFor('li:last-child > .commit-message > :focus')
  await window.press('Home')
  // The whole list is one stop for the Tab key, so a single press leaves it.
  await window.press('Tab')
  await window.waitForGone('.git-graph :focus')
  await window.press('Shift+Tab')
  await window.waitFor('.git-graph :focus')
  await window.click('.view-tab', 'shop')
  await window.waitForGone('.git-graph')
  // Committed while the graph is covered, so it has to catch up when it is shown again.
  shell(at('shop'), 'git commit -q --allow-empty -m Later')
  await window.click('.view-tab', 'Git Graph')
  await window.waitFor('.commit-subject', 'Later')
  await window.click('[title="Close Git Graph"]')
  await window.waitFor('.terminal-native-input:focus')
})

test('a Git command in a terminal brings the changes up to date', async () => {
  // The worktree chosen in the graph above is still the inspected one, while the terminal is in
  // the main folder.
  writeTree(at('side'), { 'src/more.ts': 'more\n' })
  await window.type('git -C ../side add .\n')
  await window.waitFor('.diff-row', 'more.ts')

  // The list of changes is out of sight during the next edit, and has to be current when it
  // returns.
  await showSection('Files')
  writeTree(at('side'), { 'src/last.ts': 'last\n' })
  shell(at('side'), 'git add .')
  await showSection('Changes')
  await window.waitFor('.diff-row', 'last.ts')
})

test('a terminal that a graph has covered reports the keyboard only to a program that still asks for it', async () => {
  // Notes what the window sends to the terminal and passes it on unchanged. The list is looked up
  // at each call, so emptying it later works.
  await window.evaluate(`{
    globalThis.sent = []
    const { sendInput } = quilfen
    quilfen.sendInput = (...words) => (sent.push(new TextDecoder().decode(words[2])), sendInput(...words))
  }`)
  // The terminal answers where its cursor is once it has read all that came before.
  await window.type(
    `printf '\\e[?1004h'; until [ -e ~/off ]; do read -st .1; done; printf '\\e[?1004l\\e[6n'; read -srd R; touch ended\n`,
  )
  // Moves the focus away and back until the terminal reports it, which proves that the program's
  // request has been read.
  await expect
    .poll(async () => {
      await window.press('Control+Tab')
      await window.click('.terminal-viewport')
      return window.evaluate('sent.at(-1)')
    })
    .toBe('\x1b[I')
  await window.click('[aria-label="View Git Graph"]')
  await window.waitForGone('.terminal-pane')
  // Ends the program's loop while the terminal is covered. The program withdraws its request, and
  // the file it leaves shows that the terminal has read this too.
  writeTree(app.home, { off: '' })
  await expect.poll(() => existsSync(at('shop/ended'))).toBe(true)
  // Holds back the terminal's present state, so that it returns with the old one, in which the
  // focus was still to be reported.
  await window.evaluate(`{
    sent = []
    const { subscribeTerminal } = quilfen
    const isSeen = new Promise(resolve => (globalThis.showNow = resolve))
    quilfen.subscribeTerminal = async pane => (await isSeen, subscribeTerminal(pane))
  }`)
  await window.click('[title="Close Git Graph"]')
  // Until the terminal answers, it is shown as it was.
  await window.waitFor('.terminal-host:not(.is-synchronizing) .terminal-native-input:focus')
  await window.evaluate('showNow()')
  await window.type('x')
  // A report of the focus, sent on the strength of the old state, would stand before the letter.
  await expect.poll(() => window.evaluate(`sent.join('')`)).toBe('x')
})

test('a past conversation is resumed, kept while it runs, moved after a question, and another is deleted', async () => {
  const kept = writeTranscript(app.home, 'claude', at('shop'))
  const deleted = writeTranscript(app.home, 'pi', at('shop'))
  // Writes its arguments as one line for each start, then stays running, since cat waits for
  // input.
  writeFileSync(at(`${STAND_INS}/claude`), `#!/bin/sh\necho "$@" >> ${at('started')}\ncat\n`, {
    mode: 0o755,
  })
  // The program of the other agent is in none of these folders, which the failed start below
  // needs.
  writeFileSync(at('.profile'), `PATH=${at(STAND_INS)}:/usr/bin:/bin\n`)
  const row = (kind: string) => `.conversation-row:has(.kind-${kind})`
  await showSection('History')
  await chooseScope('Repository')
  await window.click(`${row('claude')} .conversation-open`)
  await window.waitFor(`${row('claude')}.is-active`)
  await expect.poll(() => readFileSync(at('started'), 'utf8')).toContain(kept.sessionId)
  // The conversation is in use by a running agent, so removing it is refused.
  await window.click(`${row('claude')} [title="Remove from Workspace"]`)
  await window.waitFor('.system-toast', 'Close the agent tab first')

  // The list grows when the agent is found, and would move away from below the press.
  await window.waitFor('.workspace-tabs-toggle')
  // Another worktree of the same repository, so the same conversations are listed there.
  await window.evaluate(`quilfen.createWorkspace(${JSON.stringify(at('side'))}, 'other')`)
  await window.click('.workspace-row', 'other')
  await window.waitFor('.view-tab.is-active', 'side')
  await window.waitFor('.terminal-native-input:focus')
  await chooseScope('Repository')
  await window.hover(row('pi'))
  await window.waitFor('.agent-preview-card', 'click to resume')
  // Its program is missing. What is typed on for it runs in no shell.
  await window.click(`${row('pi')} .conversation-open`)
  await window.type('words ')
  await window.waitFor('.system-toast', 'Agent failed to start')
  await window.type('touch unseen\n')
  await window.waitFor('.terminal-native-input:focus')
  await window.type('touch seen\n')
  // Once this file exists, the shell has taken its input up to here. The absence of the other file
  // is then final.
  await expect.poll(() => existsSync(at('side/seen'))).toBe(true)
  expect(existsSync(at('side/unseen'))).toBe(false)
  await window.click(`${row('pi')} [title="Delete history permanently"]`)
  await window.click('dialog button', 'Delete')
  await window.waitForGone(row('pi'))
  // Deleting removes the transcript of that one conversation and leaves the other on disk.
  expect([deleted.path, kept.path].map(existsSync)).toEqual([false, true])

  await window.click(`${row('claude')} .conversation-open`)
  await window.waitFor('.ownership-owner', 'shopCurrent ownerOpen now')
  await window.press('Enter')
  await window.waitFor(`${row('claude')}.is-active [title="Remove from Workspace"]`)
  // One line means one start: the running agent was moved to the other workspace, not started a
  // second time.
  expect(readFileSync(at('started'), 'utf8').trim().split('\n')).toHaveLength(1)
})

test('the window stays awake while costly texts are compared', async () => {
  const lines = (line: (index: number) => string) =>
    Array.from({ length: 80_000 }, (_, index) => `${line(index)}\n`).join('')
  // Half of the old lines and two thirds of the new ones are the same x, while the others occur
  // once. So many equal lines can be matched in countless ways, which makes the comparison costly.
  writeTree(at('costly'), { 'src/lines.ts': lines(index => (index % 2 ? `y${index}` : 'x')) })
  shell(at('costly'), 'git init -qb main; git add .; git commit -qm first')
  writeTree(at('costly'), { 'src/lines.ts': lines(index => (index % 3 ? 'x' : `z${index}`)) })
  await window.evaluate(`quilfen.createWorkspace(${JSON.stringify(at('costly'))}, 'costly')`)
  await window.click('.workspace-row', 'costly')
  await showSection('Changes')
  await window.waitFor('.diff-row', 'src/lines.ts')
  // A timer that is due every 10 ms comes late when the window is busy, so the longest gap between
  // two runs is its longest pause.
  await window.evaluate(`{
    let last = performance.now()
    globalThis.longestPauseMs = 0
    setInterval(() => {
      longestPauseMs = Math.max(longestPauseMs, performance.now() - last)
      last = performance.now()
    }, 10)
  }`)
  const askedAt = Date.now()
  await window.click('.diff-row', 'src/lines.ts')
  await window.waitFor('.diff-navigation')
  // Measured against the whole wait, not a fixed time, so a slow computer does not fail it. After
  // a wait of four seconds, no pause may reach two.
  expect(await window.evaluate('longestPauseMs')).toBeLessThan((Date.now() - askedAt) / 2)
})
