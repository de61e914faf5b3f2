/*
 * Tests listing, resuming, unlinking and deleting agents' conversations through a client of a test
 * service. The tests write transcripts into the service's home and put small scripts in place of
 * the agents' programs, then compare what the client is told with what is left on disk. `start`
 * prepares the home, one workspace and a shorthand for listing, on which the tests build. Those
 * about conversations that are open elsewhere hold real file locks in child processes and run on
 * Linux only.
 */
import { execFileSync, spawn } from 'node:child_process'
import { once } from 'node:events'
import {
  appendFileSync,
  existsSync,
  mkdirSync,
  readFileSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import type { AgentHistoryScope } from '../../domain/agents/agent-history'
import { installProgram } from '../testing/install-program'
import { startTestService } from '../testing/test-service'
import { writeTranscript } from './testing/write-transcript'

/**
 * The profile puts `~/tools` first in PATH, so a program that a test installs there is found
 * before one of the same name in the other folders.
 */
async function start() {
  const service = await startTestService()
  const { home } = service
  writeFileSync(join(home, '.bash_profile'), 'PATH=~/tools:~/.stand-ins:/usr/bin:/bin')
  const client = await service.connect('a')
  const project = join(home, 'project')
  mkdirSync(project)
  const { id } = await client.createWorkspace(project, 'Project')
  const list = async (scope: AgentHistoryScope = 'repository', path = '', workspaceId = id) =>
    (await client.listAgentHistory(workspaceId, 100, scope, path)).entries
  return { service, home, client, project, id, list }
}

test('conversations are listed with their titles, newest first, and follow their files', async () => {
  const { home, client, project, id, list } = await start()
  const [claude, codex] = (['claude', 'codex', 'gemini', 'pi'] as const).map(provider =>
    writeTranscript(home, provider, project),
  )
  const names = ['First', 'Named by Codex'].map(
    name => `{"id":"${codex!.sessionId}","thread_name":"${name}"}\n`,
  )
  // Both lines name the same conversation, and the later one counts: the list shows `Named by
  // Codex`, not `First`.
  writeFileSync(join(home, '.codex/session_index.jsonl'), names.join(''))
  // Broken JSON, values that are no records and a folder that is a number must neither fail the
  // list nor add an entry to it.
  writeFileSync(
    writeTranscript(home, 'claude', project).path,
    '\0\0{"cwd":\n[]\nnull\n{"type":"user","cwd":7}\n',
  )

  const texts = (await list()).map(entry => [
    entry.provider,
    entry.title,
    entry.lastPrompt,
    entry.lastMessage,
  ])
  expect(texts).toEqual([
    ['codex', 'Named by Codex', 'DO:slow', 'I will use a tool.'],
    ['gemini', 'DO:hello and greet me kindly', 'DO:shell', 'The tool has run.'],
    ['claude', 'Scripted title', 'DO:shell', 'The tool has run.'],
    ['pi', 'DO:hello and greet me kindly', 'DO:shell', 'The tool has run.'],
  ])
  // With room for one entry, the newest is returned and `hasMore` tells of the others.
  expect(await client.listAgentHistory(id, 1, 'repository', '')).toMatchObject({
    entries: [{ sessionId: codex!.sessionId, worktreePath: project, resumeAvailable: true }],
    hasMore: true,
  })

  const title = async () => (await list()).find(({ provider }) => provider === 'claude')?.title
  const original = readFileSync(claude!.path, 'utf8')
  // The long line exceeds the reader's first piece of 1 MiB. A piece without a line feed makes the
  // next one four times as large, and 4 MiB hold the 3,000,000 letters. The last line breaks off
  // inside a key, so it has to wait for its end.
  appendFileSync(
    claude!.path,
    `broken\n{"type":"other","text":"${'x'.repeat(3e6)}"}\n{"type":"custom-title","customT`,
  )
  expect(await title()).toBe('Scripted title')
  // This completes the line that was cut, so the title changes to `Mine`. The generated title
  // after it must not replace one that was set by hand.
  appendFileSync(claude!.path, 'itle":"Mine"}\n{"type":"ai-title","aiTitle":"Later"}\n')
  expect(await title()).toBe('Mine')
  // The file is now shorter than the offset reached before, so the bytes expected there are
  // missing. Reading starts again with blank notes, or `Mine` would survive.
  writeFileSync(claude!.path, original.replace('Scripted title', 'Written anew'))
  expect(await title()).toBe('Written anew')
})

test('a repository has the conversations of all its worktrees, and a worktree not those of one inside it', async () => {
  const { home, project, list } = await start()
  const git = (words: string) => execFileSync('git', words.split(' '), { cwd: project, stdio: 'pipe' })
  git('init -b main')
  git('-c user.name=a -c user.email=a commit --allow-empty -m a')
  git('worktree add inner')
  // Asked before `beside` exists, so the lists below also show that a worktree added later is
  // noticed.
  expect(await list()).toEqual([])
  git('worktree add ../beside')
  // Waiting for the writers of a few pipes, which anybody's repository may hold, would stop all work with files.
  for (const name of 'abcd') {
    mkdirSync(join(project, '.git/worktrees', name))
    execFileSync('mkfifo', [join(project, '.git/worktrees', name, 'HEAD')])
  }
  // `project/gone` has a transcript but no folder, so it is listed without being resumable.
  // `project-2` merely begins with the same letters as `project` and must not count as lying
  // inside it.
  for (const folder of ['project/gone', 'project/inner', 'beside', 'project-2']) {
    writeTranscript(home, 'pi', join(home, folder))
  }
  const shown = async (scope: AgentHistoryScope, path = '') =>
    (await list(scope, path))
      .map(
        entry => `${entry.worktreePath.slice(home.length)} ${entry.worktreeBranch} ${entry.resumeAvailable}`,
      )
      .sort()
  expect(await shown('repository')).toEqual([
    '/beside beside true',
    '/project/gone main false',
    '/project/inner inner true',
  ])
  // The entry for `project/gone` changes from `main` to `other`, so the branch shown is the
  // present one of the worktree around it.
  git('switch -c other')
  expect(await shown('worktree', project)).toEqual(['/project/gone other false'])
  // What belongs to no other workspace is listed where its folder is.
  expect(await shown('workspace')).toEqual(['/project/gone other false', '/project/inner inner true'])
})

test('a resumed conversation runs once, belongs to its workspace, and is deleted only after its end', async () => {
  const { service, home, client, project, id, list } = await start()
  // The script notes the words it was started with and runs until its first input, so the test
  // decides when the conversation ends.
  installProgram(
    home,
    'claude',
    `#!/usr/bin/env node
     require('fs').appendFileSync('started', process.argv.slice(2).join(' ') + '\\n')
     process.stdin.once('data', () => process.exit())`,
  )
  const { sessionId, path } = writeTranscript(home, 'claude', project)
  // A second conversation in the same folder shows that neither moving nor deleting the first one
  // touches it.
  const kept = writeTranscript(home, 'claude', project)
  const edits = [sessionId, kept.sessionId].map(name => join(home, '.claude/file-history', name))
  for (const folder of edits) mkdirSync(folder, { recursive: true })
  const other = await client.createWorkspace(home, 'Other')
  const resume = (target: string, session: string = sessionId) =>
    client.resumeAgentSession(id, target, 'claude', session, project, 'claude --fast')

  // The id becomes part of a command line, where this one would start a second command, so it must
  // be refused.
  await expect(resume(id, '; touch marker')).rejects.toMatchObject({ name: 'INVALID_ARGUMENT' })
  await expect(
    client.resumeAgentSession(id, id, 'claude', sessionId, project, 'no-such-program --fast'),
  ).rejects.toThrow('does not know the command: no-such-program')
  // Two requests at the same moment must share one tab. The single line in `started` proves that
  // the program ran once.
  const [tab, again] = await Promise.all([resume(id), resume(id)])
  expect(again.id).toBe(tab.id)
  await vi.waitFor(() =>
    expect(readFileSync(join(project, 'started'), 'utf8')).toBe(`--fast --resume ${sessionId}\n`),
  )
  // Resuming it for another workspace moves the running tab there instead of starting a second
  // one. The conversation then leaves the first workspace's list, although its folder is that
  // workspace's own.
  expect(await resume(other.id)).toMatchObject({ id: tab.id, workspaceId: other.id })
  expect(await list('workspace')).toMatchObject([{ sessionId: kept.sessionId }])
  expect(await list('workspace', '', other.id)).toMatchObject([
    {
      sessionId,
      current: true,
      workspaceId: other.id,
      activeWorkspaceId: other.id,
      activeSessionTabId: tab.id,
    },
  ])
  await expect(client.unlinkAgentSession(other.id, 'claude', sessionId)).rejects.toThrow('still running')
  // The id in capitals must be recognised as the same running conversation, or another spelling
  // would get round the check.
  for (const spelling of [sessionId, sessionId.toUpperCase()]) {
    const deletion = client.deleteAgentHistory(other.id, 'claude', spelling, project)
    await expect(deletion).rejects.toThrow('still running')
  }

  const { epoch } = await client.acquireControl(tab.id, false)
  // The line feed is the input that ends the script; only after `current` has turned false may the
  // conversation be unlinked or deleted.
  await client.sendInput(tab.panes[0]!.id, epoch, Buffer.from('\n'))
  await vi.waitFor(async () =>
    expect(await list('workspace', '', other.id)).toMatchObject([{ current: false }]),
  )
  // Who owns a conversation must outlast the service's process, so it is asked again after a
  // restart.
  await service.restart()
  const later = await service.connect('a')
  const owned = async () => (await later.listAgentHistory(other.id, 9, 'workspace', '')).entries
  expect(await owned()).toMatchObject([{ sessionId }])
  await later.unlinkAgentSession(other.id, 'claude', sessionId)
  expect(await owned()).toEqual([])
  await later.deleteAgentHistory(id, 'claude', sessionId, project)
  // Deletion takes the transcript and the folder of the same id in `file-history`, and leaves both
  // of the other conversation.
  expect([path, edits[0]!, kept.path, edits[1]!].map(existsSync)).toEqual([false, false, true, true])
})

test("a forged id or a link leads to nobody else's files", async () => {
  const { home, client, project, id, list } = await start()
  const remove = (provider: string, sessionId: string) =>
    client.deleteAgentHistory(id, provider, sessionId, project)
  // Writes two transcripts and overwrites the second with the first one's content, its project
  // folder replaced by the home folder. The forged file's name therefore does not fit what it
  // says.
  const forge = (provider: 'codex' | 'gemini' | 'pi') => {
    const [own, forged] = [writeTranscript(home, provider, project), writeTranscript(home, provider, project)]
    writeFileSync(forged.path, readFileSync(own.path, 'utf8').replaceAll(project, home))
    return { ...own, forgedPath: forged.path }
  }
  // With the genuine transcript gone, the forged one alone could put an entry into the home
  // folder's list, which has to stay empty.
  rmSync(forge('codex').path)
  const atHome = await client.createWorkspace(home, 'Home')
  expect(await list('repository', '', atHome.id)).toEqual([])
  for (const provider of ['gemini', 'pi'] as const) {
    const { sessionId, path, forgedPath } = forge(provider)
    await remove(provider, sessionId)
    expect([path, forgedPath].map(existsSync)).toEqual([false, true])
  }

  const claude = writeTranscript(home, 'claude', project)
  writeFileSync(join(project, 'kept'), '')
  // The link stands where a folder named after the conversation would be, beside its transcript.
  // Deletion must not follow it and empty the project.
  symlinkSync(project, claude.path.replace('.jsonl', ''))
  // Ids reach file paths and the command `codex delete --force`, where dots could lead to another
  // folder and `--all` would be read as an option.
  for (const forged of ['..', `../${claude.sessionId}`, '--all']) {
    await expect(remove('codex', forged)).rejects.toThrow('malformed')
  }
  // This id is well formed and exists, but belongs to another agent.
  await expect(remove('pi', claude.sessionId)).rejects.toThrow('no such conversation')
  await remove('claude', claude.sessionId)
  expect([claude.path, join(project, 'kept')].map(existsSync)).toEqual([false, true])
})

test.skipIf(process.platform !== 'linux')(
  'a conversation that is open outside the panes is left alone',
  async () => {
    const { home, client, project, id } = await start()
    const [claude, codex] = [
      writeTranscript(home, 'claude', project),
      writeTranscript(home, 'codex', project),
    ]
    for (const folder of ['.claude/sessions', '.codex/thread-writer-locks']) mkdirSync(join(home, folder))
    const lock = join(home, `.codex/thread-writer-locks/${codex.sessionId}.lock`)
    // `flock` holds the lock for as long as `cat` waits for input. The empty line from `echo`
    // tells that the lock has been taken, so nothing is tried too early.
    const holder = spawn('flock', [lock, 'sh', '-c', 'echo; cat', 'claude'])
    await once(holder.stdout, 'data')
    writeFileSync(join(home, `.claude/sessions/${holder.pid}.json`), JSON.stringify(claude))
    installProgram(home, 'codex', '#!/bin/sh')
    // These are functions rather than promises, so each request starts only when a loop calls it,
    // and the deletions can be tried again later.
    const deletions = Object.entries({ claude, codex }).map(
      ([provider, { sessionId }]) =>
        () =>
          client.deleteAgentHistory(id, provider, sessionId, project),
    )
    const resumptions = Object.entries({ claude, codex }).map(
      ([provider, { sessionId }]) =>
        () =>
          client.resumeAgentSession(id, id, provider, sessionId, project, provider),
    )

    for (const attempt of [...deletions, ...resumptions])
      await expect(attempt()).rejects.toThrow('still open')
    // Closing the input ends `cat` and frees the lock. The session file still names the process,
    // but one that has ended must not block deletion.
    holder.stdin.end()
    await once(holder, 'exit')
    for (const deletion of deletions) await deletion()
  },
)

test.skipIf(process.platform !== 'linux')(
  "a conversation that Codex's background server still holds goes on there",
  async () => {
    const { home, client, project, id } = await start()
    installProgram(home, 'codex', '#!/bin/sh\necho "$*" >> started')
    const held = writeTranscript(home, 'codex', project)
    const free = writeTranscript(home, 'codex', project)
    const locks = join(home, '.codex/thread-writer-locks')
    mkdirSync(locks)
    // Under the name `codex` and with `app-server` among its words, the lock's holder passes for
    // the background server, not for a Codex in some terminal.
    const words = [join(locks, `${held.sessionId}.lock`), 'sh', '-c', 'echo; cat', 'app-server']
    const daemon = spawn('flock', words, { argv0: 'codex' })
    await once(daemon.stdout, 'data')

    for (const { sessionId } of [held, free]) {
      await client.resumeAgentSession(id, id, 'codex', sessionId, project, 'codex --no-daemon -a never')
    }
    // `--no-daemon` is dropped just for the conversation that the server holds; the other words
    // stay. The two tabs may start in either order, hence the sorting, and the empty text comes
    // from the last line feed.
    await vi.waitFor(() =>
      expect(readFileSync(join(project, 'started'), 'utf8').split('\n').sort()).toEqual([
        '',
        `--no-daemon -a never resume ${free.sessionId}`,
        `-a never resume ${held.sessionId}`,
      ]),
    )
    daemon.stdin.end()
    await once(daemon, 'exit')
  },
)

test("Codex's own command deletes its conversations, and its refusal is passed on", async () => {
  const { home, client, project, id } = await start()
  const { sessionId, path } = writeTranscript(home, 'codex', project)
  // The script repeats its words in the complaint, so the expected message also proves that it was
  // called with `delete --force` and the id.
  installProgram(home, 'codex', '#!/bin/sh\necho "Cannot $*: it has a fork" >&2; exit 1')
  await expect(client.deleteAgentHistory(id, 'codex', sessionId, project)).rejects.toThrow(
    `Cannot delete --force ${sessionId}: it has a fork`,
  )
  // The service leaves Codex's files to that command, so after a refusal the transcript is still
  // there.
  expect(existsSync(path)).toBe(true)
})
