/*
 * Drives the Git requests of a running service through a client, against repositories that the
 * installed Git builds on disk. Before each test a service is started, and its home folder and
 * client go into two module variables that the helpers read. A test lays out repositories under
 * that home, opens a folder as a workspace to get the id that requests take, and compares the
 * answers. Worktree listings are mostly compared as short lines of text.
 */
import { execFileSync } from 'node:child_process'
import { mkdirSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeEach, expect, test } from 'vitest'
import { testEnvironment } from '../testing/test-environment'
import { startTestService } from '../testing/test-service'

let home: string
let client: Awaited<ReturnType<Awaited<ReturnType<typeof startTestService>>['connect']>>

beforeEach(async () => {
  const service = await startTestService()
  home = service.home
  client = await service.connect('a')
})

/** Runs Git in a folder of the home folder. The time of commits is in seconds. */
function git(folder: string, words: string, time = 1_000_000_000): string {
  // Git takes a date as seconds and an offset, here "1000000000 +0000", so commits do not depend
  // on the clock of the machine.
  const date = `${time} +0000`
  const who = {
    GIT_AUTHOR_NAME: 'Mina',
    GIT_AUTHOR_EMAIL: 'm@x',
    GIT_COMMITTER_NAME: 'M',
    GIT_COMMITTER_EMAIL: 'm',
  }
  // The later spreads win, so identity and dates hold whatever the test environment sets.
  const env = { ...testEnvironment(home), ...who, GIT_AUTHOR_DATE: date, GIT_COMMITTER_DATE: date }
  // Git by default refuses to clone a submodule over the file protocol, which `submodule add
  // ../lib` needs. The branch name is fixed because the expected listings contain "main".
  const settings = ['-c', 'protocol.file.allow=always', '-c', 'init.defaultBranch=main']
  const options = { cwd: join(home, folder), env, stdio: 'pipe', encoding: 'utf8' } as const
  // Words are split at every space, so no argument, not even a commit subject, may contain one. A
  // Git that fails throws here and ends the test.
  return execFileSync('git', [...settings, ...words.split(' ')], options).trim()
}

/**
 * Needs no changes, but takes along whatever is staged. Returns the full id, to compare with
 * parents or to check out.
 */
function commit(folder: string, subject: string, time?: number): string {
  git(folder, `commit --allow-empty -qm ${subject}`, time)
  return git(folder, 'rev-parse HEAD')
}

async function workspaceAt(folder: string): Promise<string> {
  return (await client.createWorkspace(join(home, folder), 'a')).id
}

/** Each worktree in a few words, the current one marked. */
async function worktreesAt(folder: string): Promise<string[]> {
  const { entries } = await client.listGitWorktrees(await workspaceAt(folder), false)
  // Paths lose the home folder and its slash. The main worktree on branch main, when current,
  // becomes "> app main main worktree".
  return entries.map(({ path, branch, isMain, isCurrent, prunableReason }) =>
    [
      isCurrent ? '>' : '-',
      path.slice(home.length + 1),
      branch || 'detached',
      isMain && 'main worktree',
      prunableReason && 'prunable',
    ]
      .filter(Boolean)
      .join(' '),
  )
}

test('worktrees are listed from wherever the workspace lies in them', async () => {
  git('', 'init -q app')
  commit('app', 'one')
  git('app', 'remote add origin git@example.org:team/app.git')
  git('app', 'worktree add -q ../side')
  git('app', 'worktree add -q --detach ../gone')
  // Git is not told, so its record of the worktree stays and becomes prunable.
  rmSync(join(home, 'gone'), { recursive: true })
  mkdirSync(join(home, 'side/src'))
  expect(await worktreesAt('app')).toEqual([
    '> app main main worktree',
    '- gone detached prunable',
    '- side side',
  ])
  expect(await worktreesAt('side/src')).toEqual([
    '- app main main worktree',
    '- gone detached prunable',
    '> side side',
  ])
  // A build that still runs there has made the folder again.
  mkdirSync(join(home, 'gone'))
  // The folder exists again but has no ".git". Counting must get past it and still give a summary.
  expect(await client.listGitWorktrees(await workspaceAt('side'), true)).toMatchObject({
    repositoryName: 'app',
    repositoryPath: join(home, 'app'),
    originUrl: 'git@example.org:team/app.git',
    hasChangeSummary: true,
  })

  // The link now leads nowhere, so counting fails for this worktree. That drops the summary for
  // all of them, but the three entries stay.
  writeFileSync(join(home, 'side/.git'), 'gitdir: /moved/away')
  expect(await client.listGitWorktrees(await workspaceAt('app'), true)).toMatchObject({
    entries: { length: 3 },
    hasChangeSummary: false,
  })
})

test('worktrees have the names by which a link leads to them', async () => {
  git('', 'init -q disk/app')
  commit('disk/app', 'one')
  git('disk/app', 'worktree add -q ../side')
  git('disk/app', 'worktree add -q ../../far')
  mkdirSync(join(home, 'disk/app/src'))
  symlinkSync('disk', join(home, 'code'))
  // From code/app, "../side" leads to code/side, which resolves to the real disk/side, so the name
  // by the link is kept. "../../far" leads to the real path itself.
  const expected = ['> code/app main main worktree', '- code/side side', '- far far']
  expect(await worktreesAt('code/app')).toEqual(expected)
  expect(await worktreesAt('code/app/src')).toEqual(expected)
  // This link names the worktree alone. "../app" from there would be home/app, which does not
  // exist, so the main worktree keeps its real path.
  symlinkSync('disk/side', join(home, 'mine'))
  const { repositoryPath, entries } = await client.listGitWorktrees(await workspaceAt('mine'), true)
  expect([repositoryPath, ...entries.map(({ path }) => path)]).toEqual(
    ['disk/app', 'disk/app', 'mine', 'far'].map(path => join(home, path)),
  )
  expect(entries[1]).toMatchObject({ isCurrent: true, realPath: join(home, 'disk/side') })
})

test('a submodule and a bare repository have the worktrees that people see', async () => {
  git('', 'init -q lib')
  commit('lib', 'one')
  git('', 'init -q app')
  git('app', 'submodule --quiet add ../lib lib')
  // Git would name the main worktree after its Git folder, which for a submodule lies inside that
  // of app.
  expect(await worktreesAt('app/lib')).toEqual(['> app/lib main main worktree'])

  mkdirSync(join(home, 'project'))
  git('project', 'clone -q --bare ../lib .bare')
  writeFileSync(join(home, 'project/.git'), 'gitdir: ./.bare')
  git('project', 'worktree add -q fix')
  // The bare repository is left out, and the folder around it is no worktree, so no entry is
  // marked as current.
  expect(await worktreesAt('project')).toEqual(['- project/fix fix'])
})

test('of thousands of worktrees that a repository claims to have, those are listed that a window can show', async () => {
  git('', 'init -q app')
  commit('app', 'one')
  for (let number = 0; number < 600; number++) {
    const notes = join(home, `app/.git/worktrees/${number}`)
    mkdirSync(notes, { recursive: true })
    writeFileSync(join(notes, 'gitdir'), `/gone/${number}/.git\n`)
  }
  git('app', 'worktree add -q ../z')
  const listed = await worktreesAt('z')
  // The current worktree is kept although it comes after the cut: 500 others and z make 501.
  expect([listed.length, listed.at(-1)]).toEqual([501, '> z z'])
})

test.each(['../../other', '../..', '/'])(
  'settings that name %s as the folder lead nobody there',
  async root => {
    git('', 'init -q app')
    git('', 'init -q other')
    const id = await workspaceAt('app')
    // Git reads a relative value from the ".git" folder: "../../other" is the repository beside
    // app, and "../.." is the home folder.
    git('app', `config core.worktree ${root}`)
    const asks = [client.listGitWorktrees(id, false), client.listGitDiffs(id, join(home, 'app'))]
    // One that is refused before anybody waits for it would count as an error of its own.
    await Promise.all(asks.map(ask => expect(ask).rejects.toThrow('names another folder as its own')))
  },
)

test('a folder of another repository is no worktree, whatever a repository claims', async () => {
  for (const name of ['app', 'other', 'third']) {
    git('', `init -q ${name}`)
    commit(name, 'one')
  }
  git('third', 'worktree add -q ../side')
  for (const name of ['other', 'side']) {
    git('app', `worktree add -q ../${name}-of-app`)
    // Rewrites the records of app to claim both kinds of foreign folder: other has a ".git"
    // folder, side a ".git" file that leads to third.
    writeFileSync(join(home, `app/.git/worktrees/${name}-of-app/gitdir`), `${home}/${name}/.git\n`)
  }
  expect(await worktreesAt('app')).toEqual(['> app main main worktree'])
})

test('changes are counted against the head commit, also before there is one', async () => {
  git('', 'init -q app')
  writeFileSync(join(home, 'app/old name'), '1\n2\n3\n')
  // The zero byte makes it binary, so it counts as a changed file without lines.
  writeFileSync(join(home, 'app/picture'), Buffer.from([0, 1, 2]))
  git('app', 'add .')
  const id = await workspaceAt('app')
  const changes = async () => {
    const { changedFiles, additions, deletions } = (await client.listGitWorktrees(id, true)).entries[0]!
    return [changedFiles, additions, deletions]
  }
  expect(await changes()).toEqual([2, 3, 0])
  commit('app', 'one')
  expect(await changes()).toEqual([0, 0, 0])
  git('app', 'mv picture image')
  writeFileSync(join(home, 'app/old name'), '1\n3\nfour\nfive\n')
  writeFileSync(join(home, 'app/untracked\nfile'), 'x\n')
  // The files are "old name", picture, image and the untracked one, as a move counts twice. Lines
  // come from "old name" alone: "four" and "five" added, "2" removed.
  expect(await changes()).toEqual([4, 2, 1])
})

test('the history has every branch and worktree, and no commit stands after its parents', async () => {
  git('', 'init -q app')
  const id = await workspaceAt('app')
  expect(await client.listGitHistory(id, 300)).toEqual({ commits: [] })

  const root = commit('app', 'root', 1_500_000_000)
  git('app', 'checkout -qb side')
  const side = commit('app', 'side', 1_600_000_000)
  git('app', 'checkout -q --detach main')
  // The clock of its author is far behind.
  const late = commit('app', 'late', 1_100_000_000)
  git('app', 'checkout -q main')
  // No branch holds this commit, so only the head of this worktree brings it into the history. By
  // date it would stand after root, its parent.
  git('app', `worktree add -q --detach ../other ${late}`)
  const { commits } = await client.listGitHistory(id, 300)
  expect(commits.map(({ subject }) => subject)).toEqual(['side', 'late', 'root'])
  expect(commits[0]).toEqual({
    id: side,
    parentIds: [root],
    subject: 'side',
    authorName: 'Mina',
    authorEmail: 'm@x',
    authoredAtUnixSeconds: '1600000000',
  })
  commit('app', 'x'.repeat(2000), 1_700_000_000)
  expect((await client.listGitHistory(id, 1)).commits.map(({ subject }) => subject.length)).toEqual([1000])

  // Thousands of parents, as a stranger's repository may have them, would hold up the service.
  const merge = git('app', 'cat-file -p HEAD').replace(/^parent .*\n/m, line => line.repeat(5000))
  writeFileSync(join(home, 'app/merge'), merge)
  // The inner call runs first, storing the edited commit and returning its id, to which the branch
  // is then moved.
  git('app', `reset -q ${git('app', 'hash-object -t commit -w merge')}`)
  expect((await client.listGitHistory(id, 1)).commits[0]!.parentIds).toHaveLength(100)
})

test('a folder without a repository says so', async () => {
  mkdirSync(join(home, 'plain'))
  const id = await workspaceAt('plain')
  const refusal = { name: 'NOT_A_GIT_REPOSITORY', message: `${home}/plain: this is not a Git repository` }
  // With counts the refusal comes back from a thread, while the history is read in the service.
  // Both must carry the same code and message.
  await expect(client.listGitWorktrees(id, true)).rejects.toMatchObject(refusal)
  await expect(client.listGitHistory(id, 300)).rejects.toMatchObject(refusal)
})
