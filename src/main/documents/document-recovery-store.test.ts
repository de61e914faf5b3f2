/*
 * Tests the journal of unsaved text through real files in temporary folders. A second store on the
 * same file shows what a later run would find, while further window objects on the same store show
 * what is held back from others. Fixed cases pin down order, ownership and failed writes, and a
 * property test compares the journal with a simple model under random steps.
 */
import { mkdirSync, mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import * as fc from 'fast-check'
import { expect, onTestFinished, test } from 'vitest'
import { DocumentRecoveryStore } from './document-recovery-store'

function journalFile(): string {
  const folder = mkdtempSync(join(tmpdir(), 'recovery-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  return join(folder, 'document-recovery.json')
}

/**
 * The store tells windows apart by object identity, so another object with the same state counts
 * as another window.
 */
const window = { state: { open: true } }

const entry = (path: string, text: string, scope = 'local:w') => ({
  scope,
  path,
  text,
  baseRevision: '1',
  recordedAt: 5,
})

/** What another window would get, or a later run. */
const textsIn = (store: DocumentRecoveryStore, scope = 'local:w') =>
  store.take(scope, [], { state: { open: true } })

test('the newest text of each file outlives the store, readable by its user alone', async () => {
  const file = journalFile()
  const store = new DocumentRecoveryStore(file)
  const entries = [entry('/a', 'old'), entry('/b', 'b'), entry('/c', 'c'), entry('/a', 'new\n"😀"')]
  // Each `save` puts its entry in the list before it first waits, so the order of the calls holds
  // although they run at once.
  await Promise.all([...entries, entry('/c', 'other', 'local:x')].map(each => store.save(each, window)))
  await store.delete('local:w', '/c', window)

  // The new text of `/a` has replaced the old one of the same window and stands first as the
  // newest.
  expect(await textsIn(new DocumentRecoveryStore(file))).toEqual([entries[3], entries[1]])
  expect(await store.take('local:x', [], window)).toHaveLength(1)
  const { mode, ino } = statSync(file)
  expect(mode & 0o777).toBe(0o600)
  // Every write renames a new file over the journal. The same inode therefore shows that deleting
  // what is already gone writes nothing.
  await store.delete('local:w', '/c', window)
  expect(statSync(file).ino).toBe(ino)
})

test('a window takes away its own text and what nobody holds, but not that of another', async () => {
  const file = journalFile()
  writeFileSync(file, JSON.stringify([entry('/a', 'earlier run'), entry('/b', 'earlier run')]))
  const store = new DocumentRecoveryStore(file)
  const onDisk = async () => (await textsIn(new DocumentRecoveryStore(file))).map(({ text }) => text)
  const other = { state: { open: true } }
  await store.save(entry('/a', 'first'), other)
  await store.save(entry('/a', 'second'), window)
  // The file now has three texts for `/a`: "second", "first" and "earlier run". Only the newest
  // comes back, beside the one for `/b`.
  expect(await onDisk()).toEqual(['second', 'earlier run'])
  await store.discard(store.writtenBy(window))
  // This window holds nothing for `/a` any more, so the text of the other one has to survive this.
  await store.delete('local:w', '/a', window)
  expect(await onDisk()).toEqual(['first', 'earlier run'])
  // Once its window is closed, a text counts as nobody's, and `discardScope` no longer spares it.
  other.state.open = false
  await store.discardScope('local:w', window)
  expect(await onDisk()).toEqual([])
})

test('a window gets what no other one works on, and the texts of closed workspaces with it', async () => {
  const file = journalFile()
  const left = [entry('/a', 'left'), entry('/a', 'closed', 'local:x'), entry('/b', 'closed', 'local:x')]
  writeFileSync(file, JSON.stringify(left))
  const store = new DocumentRecoveryStore(file)
  const other = { state: { open: true } }
  await store.save(entry('/c', 'other'), other)
  const texts = async () => (await store.take('local:w', ['local:x'], window)).map(({ text }) => text)
  // The "closed" text here is that of `/b`, which moved over. That of `/a` stays in its scope, as
  // `local:w` already has a text for that file.
  expect(await texts()).toEqual(['left', 'closed'])
  // A third window gets nothing, because the first `take` made `window` the holder of both texts.
  expect(await textsIn(store)).toEqual([])
  // A moved entry keeps its place in the order, so `/b` is still last under its new scope.
  expect(store.places(window)).toEqual([
    { scope: 'local:w', path: '/c', isElsewhere: true },
    { scope: 'local:w', path: '/a', isElsewhere: false },
    { scope: 'local:x', path: '/a', isElsewhere: false },
    { scope: 'local:w', path: '/b', isElsewhere: false },
  ])
  other.state.open = false
  expect(await texts()).toEqual(['other', 'left', 'closed'])
  await store.save(entry('/a', 'forgotten', 'server:w'), other)
  await store.discardMachine('server')
  expect(store.places(window)).toHaveLength(4)
  // The text of `/a` that could not move is still in the file under its old scope.
  expect(await textsIn(new DocumentRecoveryStore(file), 'local:x')).toHaveLength(1)
})

test('whatever windows do, each text is there until somebody has saved or discarded it', async () => {
  const step = fc.record({
    act: fc.constantFrom('type', 'type', 'settle', 'take', 'discard', 'crash', 'restart'),
    window: fc.nat(1),
    path: fc.constantFrom('/a', '/b'),
  })
  // The fixed example has window 1 type "0" and window 0 type "1" for one file. After window 0 has
  // crashed, `take` must hold "1" back from window 1, or typing "4" would replace both. At the end
  // "1" and "4" have to be found.
  await fc.assert(
    fc.asyncProperty(fc.array(step, { maxLength: 30, size: 'max' }), async steps => {
      const file = journalFile()
      let store = new DocumentRecoveryStore(file)
      const openWindow = () => ({ state: { open: true }, texts: new Map<string, string>() })
      const windows = [openWindow(), openWindow()]
      // The model: `texts` has what each window shows, and `left` what no open window holds. Each
      // text is the number of its step, so no two are alike.
      const left: string[] = []
      const crash = (index: number) => {
        left.push(...windows[index]!.texts.values())
        windows[index]!.state.open = false
        windows[index] = openWindow()
      }
      for (const [index, { act, window: at, path }] of steps.entries()) {
        const window = windows[at]!
        if (act === 'type') {
          window.texts.set(path, `${index}`)
          await store.save(entry(path, `${index}`), window)
        } else if (act === 'settle') {
          window.texts.delete(path)
          await store.delete('local:w', path, window)
        } else if (act === 'take') {
          for (const { path, text } of await store.take('local:w', [], window)) {
            // Its page goes on with its own.
            if (window.texts.has(path)) continue
            left.splice(left.indexOf(text), 1)
            window.texts.set(path, text)
          }
        } else if (act === 'discard') {
          window.texts.clear()
          await store.discard(store.writtenBy(window))
        } else if (act === 'crash') crash(at)
        else {
          // A new run knows no writers, so both windows lose their hold on what the file has.
          for (const other of [0, 1]) crash(other)
          store = new DocumentRecoveryStore(file)
        }
      }
      // With both windows gone, everything not settled or discarded is in `left`.
      for (const index of [0, 1]) crash(index)

      const found: string[] = []
      // One `take` gives only the newest text of each file. Deleting it brings up the one behind,
      // until none is left.
      for (let texts = await store.take('local:w', [], window); texts.length > 0; ) {
        for (const { path, text } of texts) {
          found.push(text)
          await store.delete('local:w', path, window)
        }
        texts = await store.take('local:w', [], window)
      }
      // Sorted, since only the set of texts counts here. A lost text would show as well as one
      // that came twice.
      expect(found.sort()).toEqual(left.sort())
    }),
    {
      numRuns: 60,
      examples: [
        [
          [
            { act: 'type', window: 1, path: '/a' },
            { act: 'type', window: 0, path: '/a' },
            { act: 'crash', window: 0, path: '/a' },
            { act: 'take', window: 1, path: '/a' },
            { act: 'type', window: 1, path: '/a' },
          ],
        ],
      ],
    },
  )
})

// Broken JSON and a value that is no list give an empty journal. In a list, single bad entries are
// dropped, here null and a relative path, while an empty text is valid.
test.each([
  ['[{"scope":', []],
  ['{}', []],
  [JSON.stringify([null, entry('a', ''), entry('/a', '')]), [entry('/a', '')]],
])('of the file %s only what is whole counts', async (content, expected) => {
  const file = journalFile()
  writeFileSync(file, content)
  expect(await textsIn(new DocumentRecoveryStore(file))).toEqual(expected)
})

test('a refused entry changes nothing, and one that could not be written comes with the next', async () => {
  const file = journalFile()
  const store = new DocumentRecoveryStore(file)
  // The size is counted in bytes: 5,242,881 letters "ä" make 10,485,762 bytes. The check throws
  // before the list of entries is touched.
  for (const refused of [
    entry('/a', 'ä'.repeat(5 * 2 ** 20 + 1)),
    { ...entry('/a', ''), baseRevision: '' },
  ]) {
    await expect(store.save(refused, window)).rejects.toThrow(
      'Document recovery entry is invalid or too large.',
    )
  }
  // A folder in the place of the temporary file makes opening it fail. The entry stays in memory,
  // and the next successful write has the whole list.
  mkdirSync(`${file}.tmp`)
  await expect(store.save(entry('/b', 'b'), window)).rejects.toThrow()
  rmSync(`${file}.tmp`, { recursive: true })
  await store.save(entry('/c', 'c'), window)
  expect(JSON.parse(readFileSync(file, 'utf8'))).toEqual([entry('/c', 'c'), entry('/b', 'b')])
})
