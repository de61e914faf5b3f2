/*
 * Follows one agent as it asks for reviews of changes, a terminal and browser pages, and checks
 * what the connected window is told. Requests reach the window as service events, which the test
 * collects, while browser pages are read from the snapshot. The steps build on one another: the
 * pane must first count as an agent's, and the later page checks rely on which pages are already
 * open.
 */
import { execFileSync } from 'node:child_process'
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { readBrowserSessions } from '../../domain/browser/browser-session'
import type { ServiceEvent } from '../../domain/service/service-event'
import { openPane, report, writeReplayedAgent } from '../agents/testing/replayed-agent'
import { screenOf, startTestService } from '../testing/test-service'
import { callerIn } from './testing/caller-in'

test('an agent shows its changes, its terminals and pages to the window that was used last', async () => {
  const service = await startTestService()
  const client = await service.connect('a')
  const { id: workspaceId } = await client.createWorkspace(service.home, 'Test')
  const project = join(service.home, 'project')
  mkdirSync(join(project, 'src'), { recursive: true })
  // Makes `project` a worktree of its own inside the home folder, so the files below belong to two
  // different roots.
  execFileSync('git', ['init', '-q', project])
  for (const path of ['project/src/a b.ts', 'notes.txt']) writeFileSync(join(service.home, path), 'text')

  const own = await openPane(client, workspaceId, service.home)
  const ask = await callerIn(service.home, own)
  const files = `${project}/src/a b.ts:12-18 Greets: ../x\n${service.home}/notes.txt\n${project}/src/a b.ts:40`
  await expect(ask('review', 'changes', 'Title', files)).rejects.toThrow('Only an agent')

  const { path, started } = writeReplayedAgent(service.home, 'codex')
  await own.type(`${path}\n`)
  const agent = await started
  // Only after this report does the pane count as an agent's, and the review that was refused
  // above is let through.
  agent.say(report('state=working:app=codex'))
  await expect.poll(() => ask('pane', 'list')).toContain('WORKING')
  await expect(ask('review', 'changes', 'Title', '/gone.ts:1')).rejects.toThrow('No such file')

  // The agent is told what the window would refuse.
  writeFileSync(join(project, 'picture.png'), '\x89PNG\r\n\x1a\n')
  // One byte more than the 4 MiB that are allowed.
  writeFileSync(join(project, 'long.txt'), 'a'.repeat(4 * 1024 * 1024 + 1))
  for (const [name, refusal] of [
    ['picture.png', 'any text files'],
    ['long.txt', 'exceeds the 4 MiB'],
  ])
    await expect(ask('review', 'changes', 'Title', join(project, name!))).rejects.toThrow(refusal)

  const events: ServiceEvent[] = []
  client.on('event', event => events.push(event))
  // Finds the first event of a kind, so each check below is about the first request of its sort.
  const requested = (kind: ServiceEvent['kind']) => events.find(event => event.kind === kind)
  await ask('review', 'changes', 'Title', files, 'Summary')
  await expect
    .poll(() => requested('changeReviewRequested'))
    .toMatchObject({
      workspaceId,
      paneId: own.paneId,
      title: 'Title',
      summary: 'Summary',
      files: [
        {
          worktreePath: project,
          relativePath: 'src/a b.ts',
          changes: [
            { startLine: 12, endLine: 18, summary: 'Greets: ../x' },
            { startLine: 40, endLine: 40, summary: '' },
          ],
        },
        { worktreePath: service.home, relativePath: 'notes.txt', changes: [] },
      ],
    })

  // The command prints the id of the new pane, which must be the one that the event names.
  const reviewPaneId = await ask('review', 'terminal', "printf 'a%s\\n' 1 2")
  await expect.poll(() => screenOf(service, reviewPaneId)).toMatch(/^a1\na2/m)
  await expect
    .poll(() => requested('terminalReviewRequested'))
    .toMatchObject({
      ownerPaneId: own.paneId,
      reviewPaneId,
      initialShellScript: "printf 'a%s\\n' 1 2",
    })

  const pages = async () => readBrowserSessions((await client.getSnapshot()).browserSessionsJson)
  await expect(ask('review', 'browser', 'file:///etc/passwd')).rejects.toThrow('HTTP(S)')
  await ask('review', 'browser', 'http://localhost:3000')
  await expect
    .poll(() => requested('browserReviewRequested'))
    .toMatchObject({ workspaceId, paneId: own.paneId, url: 'http://localhost:3000/', openNew: false })
  const [first] = await pages()
  expect(first).toMatchObject({ workspaceId, reviewAgentPaneId: own.paneId, title: 'localhost:3000' })
  // The next page takes the place of the first, unless the agent wants both.
  await ask('review', 'browser', 'http://localhost:3000/a')
  await ask('review', 'browser', 'http://localhost:3000/b', '--new')
  expect(await pages()).toMatchObject([
    { id: first!.id, url: 'http://localhost:3000/a' },
    { url: 'http://localhost:3000/b' },
  ])
  // What the user has taken over or commented on stays, until they have handed it back or the agent asks for it again.
  const [commented, taken] = await pages()
  // A comment in the review state ties this page to the user, so a new address must not replace
  // it.
  await client.saveBrowserSession({ ...commented, reviewStateJson: '{"comment":"Half a"}' }, 2)
  const control = (operation: 'take-over' | 'hand-back') =>
    client.browserAutomation({ operation, browserId: taken!.id })
  await control('take-over')
  const paths = async () => (await pages()).map(({ url }) => new URL(url).pathname)
  // `/c` may replace neither the commented page nor the one taken over, so it becomes a third.
  // `/a` and `/b` are open already and add none.
  for (const path of ['c', 'a', 'b']) await ask('review', 'browser', `http://localhost:3000/${path}`)
  expect(await paths()).toEqual(['/a', '/b', '/c'])
  await control('hand-back')
  // With `/c` closed and `/a` still commented on, the page handed back is the one that `/d`
  // replaces. The closed page stays in the list.
  await client.saveBrowserSession({ ...(await pages())[2], closed: true }, 1)
  await ask('review', 'browser', 'http://localhost:3000/d')
  expect(await paths()).toEqual(['/a', '/d', '/c'])

  // Without a connected client there is no window left to show a review, and the request must fail
  // rather than wait.
  client.close()
  await expect(ask('review', 'terminal')).rejects.toThrow('No window')
})
