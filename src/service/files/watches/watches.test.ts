/*
 * Starts a service over a folder of files, changes that folder with shell commands, and compares
 * the events that a client collects with the change. The events are emptied before each command
 * and then polled, since they come in some time after it. The last test counts events against the
 * clock instead.
 */
import { writeFileSync } from 'node:fs'
import { setImmediate as othersHadTheirTurn } from 'node:timers/promises'
import { expect, test } from 'vitest'
import { shell } from '../../testing/files'
import { serveFiles } from '../../testing/serve-files'

test('a watch goes on when its file or its folder is replaced', async () => {
  const { client, at, folder } = await serveFiles({ 'app/src/file': 'one', link: '-> app/src/file' })
  shell(at('app'), 'git init -q; git add .; git commit -qm one')
  // The doubled slash has to come back in the event just as it was sent. The second path reaches
  // the same file through a link.
  const files = [`${at('app')}//src/file`, at('link')]
  for (const path of files) await client.watchFile(path)
  await client.watchDirectory(at('app/src'))

  // Each command starts from what the one before it left, so their order matters.
  for (const line of [
    'echo more >> app/src/file',
    'cd app/src; mv file file~; echo saved > file; rm file~',
    'git -C app checkout -q .',
    'rm -r app/src',
    'git -C app checkout -q .',
    'rm -r app/src; git -C app checkout -q .',
    'echo more >> app/src/file',
    'mv app old; cp -R old app',
  ]) {
    client.events.length = 0
    shell(folder, line)
    // A file that cannot be opened gets the revision "", which the expected event pairs with
    // deleted: true.
    const revision = await client.openFile(at('link')).then(
      file => file.revision,
      () => '',
    )
    const told = files.map(path => expect.objectContaining({ path, revision, deleted: revision === '' }))
    const folderTold = expect.objectContaining({ kind: 'directoryChanged', path: at('app/src') })
    await expect
      .poll(() => client.events, { message: line })
      .toEqual(expect.arrayContaining([...told, folderTold]))
  }
})

test('a change of which the system gives no sign is told all the same', async () => {
  const { client, at, folder } = await serveFiles({ 'app/file': 'one' })
  await client.watchFile(at('app/file'))
  // Writing through a second hard link changes the watched file under another name.
  for (const line of ['ln app/file twin; echo more >> twin', 'echo yet more >> twin']) {
    client.events.length = 0
    shell(folder, line)
    const { revision } = await client.openFile(at('twin'))
    const told = expect.objectContaining({ path: at('app/file'), revision, deleted: false })
    await expect.poll(() => client.events, { message: line }).toContainEqual(told)
  }
})

test('a storm of changes is told ten times a second at most, and only to those who watch', async () => {
  const { client, service, at, folder } = await serveFiles({ 'quiet/file': 'a' })
  const other = await service.connect('b')
  for (const watcher of [client, client, other, other]) await watcher.watchDirectory(folder)
  await other.unwatchDirectory(folder)
  await other.watchDirectory(at('quiet'))
  await other.watchFile(at('quiet/file'))

  const started = performance.now()
  // Six events have five pauses between them, at 100 ms each more than 500 ms.
  for (let number = 0; client.events.length < 6; number++) {
    writeFileSync(at(`file ${number % 100}`), '')
    if (number % 100 === 0) await client.openFile(at('quiet/file'))
    // The writes are synchronous, so the loop gives way for events to arrive.
    await othersHadTheirTurn()
  }
  expect(performance.now() - started).toBeGreaterThan(500)
  expect(other.events).toEqual([])
})
