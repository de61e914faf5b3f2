/*
 * Types, pastes, drops and composes text in a terminal and checks what arrives, either in files
 * that commands write into the home folder or in the list of what the page sent. The wrapper
 * around sendInput keeps the decoded pieces in sent, counts failures in refused, and lets gate
 * stop the pieces beyond a given count. The tests share one window and one shell, so a command has
 * to end before the next test types its own.
 */
import { createHash } from 'node:crypto'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeAll, expect, test } from 'vitest'
import { connectClient } from '../../src/infrastructure/testing/connect-client'
import { servicePaths } from '../../src/service/service-paths'
import type { DrivenApp } from '../driver'
import type { DrivenWindow } from '../driver/driven-window'
import { launchApp } from '../launch-app'
import { terminalWindow } from './terminal-window'

let app: DrivenApp
let window: DrivenWindow

beforeAll(async () => {
  app = await launchApp()
  window = await terminalWindow(app)
  // Tells what reaches the terminal, and what was refused.
  await window.evaluate(`{
    const { sendInput } = quilfen
    globalThis.sent = []
    globalThis.refused = 0
    quilfen.sendInput = async (...words) => {
      sent.push(new TextDecoder().decode(words[2]))
      if (globalThis.gate && sent.length > gate.after) await gate.promise
      return sendInput(...words).catch(error => {
        refused++
        throw error
      })
    }
  }`)
})

/** What a file in the home folder holds, '' before it is there. */
function read(name: string): string {
  const path = join(app.home, name)
  return existsSync(path) ? readFileSync(path, 'utf8') : ''
}

/** Runs a command that writes into a file as soon as it is ready for more. */
async function run(command: string): Promise<void> {
  await window.type(`${command}\n`)
  await expect.poll(() => read('ready')).toBe('yes')
  // Emptied for the next run, whose wait would otherwise be met by the old "yes" before its
  // command has started.
  writeFileSync(join(app.home, 'ready'), '')
}

const copy = (text: string) => window.evaluate(`navigator.clipboard.writeText(${JSON.stringify(text)})`)

test('vim edits and saves a file', async () => {
  writeFileSync(join(app.home, 'poem.txt'), 'first\nsecond\nthird\n')
  // The "b" makes writefile leave out the final newline, so that the file holds exactly the "yes"
  // that run waits for.
  await run(`vim -u NONE -c "call writefile(['yes'], 'ready', 'b')" poem.txt`)
  // Harmless on the first line, it tells when the pane knows how vim wants the keys.
  await expect
    .poll(async () => {
      // The key is sent as ESC [ A until vim has switched to application cursor keys, and as ESC O
      // A from then on.
      await window.press('ArrowUp')
      return window.evaluate('sent.at(-1)')
    })
    .toBe('\x1bOA')
  await window.press('ArrowDown')
  // Appends to make "second one", then Control+W removes "one" and "line" takes its place.
  // Control+[ is Escape, which leaves insert mode for :wq.
  await window.type('A one')
  await window.press('Control+KeyW')
  await window.type('line')
  await window.press('Control+BracketLeft')
  await window.type(':wq\n')
  await expect.poll(() => read('poem.txt')).toBe('first\nsecond line\nthird\n')
})

test('a long paste arrives whole, although another client takes control meanwhile', async () => {
  // About 3.2 million bytes with a number in each line, so a piece that is lost, doubled or out of
  // order changes the hash.
  const text = Array.from({ length: 131_000 }, (_, index) => `line ${index} of the paste\n`).join('')
  const client = await connectClient(servicePaths(app.home).socket, 'another')
  const { temporaryTabs } = await client.getSnapshot()

  await copy(text)
  // The subshell reports that it is ready, and then sha256sum reads the terminal until Control+D.
  await run('(printf yes > ready; sha256sum > sum)')
  // Three pieces pass, and the others are still on their way when control is lost.
  await window.evaluate('globalThis.gate = { after: sent.length + 3, ...Promise.withResolvers() }')
  await window.press('Meta+KeyV')
  // A piece is recorded before it waits at the gate, so this holds once the fourth has been handed
  // over and stopped.
  await window.waitUntil('sent.length > gate.after')
  await client.acquireControl(temporaryTabs[0]!.id, true)
  await window.evaluate('gate.resolve(); gate = undefined')
  // Proves that control was lost in the middle of the paste, without which the hash would say
  // nothing about it.
  await window.waitUntil('refused > 0')
  // The text ends with a newline, so Control+D comes at the start of a line and is taken as the
  // end of input.
  await window.press('Control+KeyD')
  await expect.poll(() => read('sum')).toContain(createHash('sha256').update(text).digest('hex'))
})

test('an image pasted between two words arrives there, as the path of its file', async () => {
  await window.evaluate(`(async () => {
    const canvas = new OffscreenCanvas(9, 9)
    canvas.getContext('2d')
    const image = await canvas.convertToBlob()
    await navigator.clipboard.write([new ClipboardItem({ 'image/png': image })])
  })()`)
  await window.type('echo one ')
  await window.press('Meta+KeyV')
  await window.type('two > words\n')
  // Nothing is typed between the image and "two", so the blank behind .png has to come with the
  // pasted path.
  await expect.poll(() => read('words')).toMatch(/^one \/\S+\.png two\n$/)
})

test('what is typed behind a paste arrives, although the clipboard never answers', async () => {
  for (const reading of ['readText', 'read']) {
    await window.evaluate(`navigator.clipboard.${reading} = () => new Promise(() => {})`)
    await window.press('Meta+KeyV')
    await window.type(`echo typed > behind-${reading}\n`)
    await expect.poll(() => read(`behind-${reading}`)).toBe('typed\n')
    // The replacement is a property of the clipboard object itself, and deleting it uncovers the
    // method of its prototype again.
    await window.evaluate(`delete navigator.clipboard.${reading}`)
  }
})

test('dropped files are typed as words for the shell, but none that could act there', async () => {
  const odd = join(app.home, "a 'b.txt")
  // Typed into a shell, the Control+C in this name would interrupt and the line break would run
  // what stands before it. The notice shows both as escapes.
  const harmful = join(app.home, 'c\x03\nd')
  for (const path of [odd, harmful]) writeFileSync(path, '')
  await window.type('ls ')
  await window.dropFiles('.terminal-viewport', [odd, harmful])
  await window.waitFor('.system-toast', 'c\\u0003\\nd')
  // A web page can mark its drag as ours, but cannot know what another window drags.
  const ofOtherWindow = crypto.randomUUID()
  await window.evaluate(`quilfen.holdDraggedPaths('${ofOtherWindow}', ${JSON.stringify([odd])})`)
  for (const data of ['["/bin/sh"]', '/bin/sh', ofOtherWindow]) {
    await window.evaluate(`{
      const dataTransfer = new DataTransfer()
      dataTransfer.setData('application/x-quilfen-path', '${data}')
      const drop = new DragEvent('drop', { dataTransfer, bubbles: true })
      document.querySelector('.terminal-viewport').dispatchEvent(drop)
      // The drop has asked before.
      quilfen.readDraggedPaths('').then(() => undefined)
    }`)
  }
  await window.type('> listed\n')
  // The odd path stands here twice, once from the dropped file and once from the id under which it
  // was held. The two drags that carry a path as plain text add nothing.
  await expect.poll(() => read('listed')).toBe(`${odd}\n${odd}\n`)
})

test('a press on an empty spot of the rail leaves the keyboard to the terminal', async () => {
  const { left, bottom } = await window.evaluate<{ left: number; bottom: number }>(
    'document.querySelector(".workspace-list").getBoundingClientRect().toJSON()',
  )
  await window.pointer('mousePressed', { x: left + 40, y: bottom - 10 })
  // Typed while the button is still down, so the press alone must not move the focus.
  await window.type('echo kept > pressed\n')
  await window.pointer('mouseReleased', { x: left + 40, y: bottom - 10 })
  await expect.poll(() => read('pressed')).toBe('kept\n')
})

test('a composition is drawn at the cursor, and a paste follows it in one piece', async () => {
  await copy('글')
  await window.type('clear\necho ')
  // Forgets what the command line has sent, so that the list holds only the composition and the
  // paste.
  await window.evaluate('sent = []')
  await window.compose('하')
  await window.compose('한')
  const fromCursor = await window.evaluate<number>(`{
    const input = document.activeElement
    input.editContext.characterBounds()[0].left - input.getBoundingClientRect().left
  }`)
  expect(Math.abs(fromCursor)).toBeLessThan(1)
  await window.press('Meta+KeyV')
  await window.waitUntil('sent.length > 0')
  // The unfinished 하 was never sent. The paste ends the composition, and its text goes in front of
  // the brackets ESC [200~ and ESC [201~, in the same piece.
  expect(await window.evaluate('sent')).toEqual(['한\x1b[200~글\x1b[201~'])
})
