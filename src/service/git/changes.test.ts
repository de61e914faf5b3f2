/*
 * Checks how changes in a Git worktree are listed, counted and opened, mostly through a client of
 * a running service and on real repositories built by shell commands. serveRepository commits the
 * given files and adds two helpers that shorten the client's answers to strings, which the tests
 * compare in order. Some tests put a script named git at the front of the PATH to imitate another
 * Git. Others have programs named by a repository leave a file behind when they run, and then
 * check that there is none.
 */
import { execFile, spawnSync } from 'node:child_process'
import { appendFileSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { promisify } from 'node:util'
import { expect, onTestFinished, test, vi } from 'vitest'
import { shell, writeTree } from '../testing/files'
import { installProgram } from '../testing/install-program'
import { serveFiles } from '../testing/serve-files'
import { guardedGit } from './guarded-git'
import { listChanges } from './list-changes'
import { worktreeAround } from './worktree'

const FIRST_COMMIT = 'git init -q; git add .; git commit -qm one'
/**
 * The second command moves the submodule's Git folder into app/.git/modules/lib, where a later
 * test writes its configuration.
 */
const ADD_SUBMODULE = 'git submodule -q add ./lib lib; git submodule -q absorbgitdirs'

/** The repository "app" with these files in its first commit. A file in "lib" makes that a submodule. */
async function serveRepository(files: Record<string, string>) {
  const served = await serveFiles()
  const { client, at } = served
  writeTree(at('app'), files)
  // The submodule needs a commit of its own before app can record it. The init in FIRST_COMMIT
  // then runs a second time in app, which leaves an existing repository as it is.
  if ('lib/file' in files) shell(at('app'), `(cd lib; ${FIRST_COMMIT}); git init -q; ${ADD_SUBMODULE}`)
  shell(at('app'), FIRST_COMMIT)
  const { id } = await client.createWorkspace(at('app'), 'a')
  return {
    ...served,
    id,
    async changes(folder = 'app') {
      const { entries } = await client.listGitDiffs(id, at(folder))
      return entries.map(
        ({ status, path, additions, deletions }) => `${status} ${path} +${additions} -${deletions}`,
      )
    },
    async diff(path: string) {
      const { oldContent, newContent, binary, tooLarge } = await client.openGitDiff(id, at('app'), path)
      return [
        tooLarge ? 'too large' : binary ? 'binary' : 'text',
        ...[oldContent, newContent].map(side => Buffer.from(side).toString()),
      ]
    },
  }
}

/** One change of every kind. */
async function serveChanges() {
  // The first name holds a wildcard, a tab and a letter beyond ASCII, which Git would quote or
  // take for a pattern unless told otherwise. A nul character in the content makes Git treat a
  // file as binary.
  const served = await serveRepository({
    'src/*\tä': '1\n2\n',
    'gone/file': 'old\n',
    'lib/file': 'lib\n',
    picture: '\0a',
    'touched picture': '\0a',
    touched: 'a\n',
    link: '-> touched',
  })
  const app = served.at('app')
  writeTree(served.folder, { 'outside/file': '' })
  writeTree(app, { 'src/*\tä': '1\n3\n4\n', picture: '\0b', 'lib/file': 'mine\n', 'new/file': 'new\n' })
  // "large" is 14,680,065 bytes long, one more than 14 MiB. "out" is a link inside the worktree
  // that leads out of it.
  writeTree(app, { 'new/own/file': '', large: 'a'.repeat(14 * 2 ** 20 + 1), out: '-> ../outside' })
  // The old time makes Git compare the content of the touched files again, which is still the
  // same, so they must be absent from the list. "new/own" becomes a repository without any commit.
  shell(app, 'rm -r gone; ln -sf picture link; touch -t 200101010000 touched*; git init -q new/own')
  return served
}

test('changes are listed from any folder of the worktree, also in nested repositories', async () => {
  const { at, changes } = await serveChanges()
  // The outer repository comes first, tracked files before untracked ones, then each nested
  // repository followed by its own files. Lines of untracked files are not counted: "new/file" has
  // one and still shows +0.
  expect(await changes('app/src')).toEqual([
    'modified gone/file +0 -1',
    'modified link +1 -1',
    'modified picture +0 -0',
    'modified src/*\tä +2 -1',
    'untracked large +0 -0',
    'untracked new/file +0 -0',
    'untracked out +0 -0',
    'submodule lib +0 -0',
    'modified lib/file +1 -1',
    'submodule new/own +0 -0',
    'untracked new/own/file +0 -0',
  ])

  // The files in lib now match its newest commit, but app still records the one before, so the
  // submodule itself stays listed.
  shell(at('app/lib'), 'git commit -qam two; rm -rf ../new')
  expect((await changes()).filter(line => line.includes(' lib'))).toEqual(['submodule lib +0 -0'])
  await expect(changes('.')).rejects.toMatchObject({ name: 'NOT_A_GIT_REPOSITORY' })
})

test('nested repositories for which no time is left are listed without their changes', async () => {
  const { at } = await serveChanges()
  // The present moment as the limit has passed by the time the nested repositories are reached, so
  // "lib" and "new/own" end the list with no files below them.
  const changes = await listChanges(await worktreeAround(at('app')), Date.now())
  expect(changes.slice(-3).map(({ path }) => path)).toEqual(['out', 'lib', 'new/own'])
})

test('changes are opened, but nothing outside the worktree', async () => {
  const { at, diff } = await serveChanges()
  // Each row is the path, the kind, the committed side and the present side. A link has its target
  // as content, and a binary or too large file leaves both sides empty.
  const opened = [
    ['src/*\tä', 'text', '1\n2\n', '1\n3\n4\n'],
    ['gone/file', 'text', 'old\n', ''],
    ['new/file', 'text', '', 'new\n'],
    ['new/own/file', 'text', '', ''],
    ['lib/file', 'text', 'lib\n', 'mine\n'],
    ['link', 'text', 'touched', 'picture'],
    ['picture', 'binary', '', ''],
    ['large', 'too large', '', ''],
  ]
  // The second path looks like one inside the worktree and leaves it only through the link "out".
  // The last is the worktree folder itself.
  const refused = ['../outside/file', 'out/file', at('outside/file'), '.']
  await Promise.all([
    ...opened.map(async ([path, ...sides]) => expect.soft(await diff(path!), path).toEqual(sides)),
    ...refused.map(path => expect(diff(path), path).rejects.toThrow('leaves the worktree')),
    expect(diff('caf\ufffd')).rejects.toThrow('not valid text'),
  ])
})

test('what is staged is listed and opened when the folder is back at the last commit', async () => {
  const { at, changes, diff } = await serveRepository({ 'deploy.js': 'ok\n', kept: 'a\n', both: 'a\n' })
  writeTree(at('app'), { 'deploy.js': 'evil\n', 'keys.env': 'KEY\n', both: 'b\n' })
  // Afterwards "both" has b in the index and b, c in the folder, which against the committed a
  // makes +2 -1. "deploy.js" differs only in the index, "keys.env" exists only there, and "kept"
  // is missing only there.
  shell(at('app'), 'git add .; git rm -q --cached kept; rm keys.env; echo ok > deploy.js; echo c >> both')
  expect(await changes()).toEqual([
    'modified both +2 -1',
    'modified deploy.js +1 -1',
    'modified kept +0 -1',
    'modified keys.env +1 -0',
  ])
  expect(await diff('both')).toEqual(['text', 'a\n', 'b\nc\n'])
  // Where the folder agrees with the commit or lacks the file, the new side comes from the index.
  expect(await diff('deploy.js')).toEqual(['text', 'ok\n', 'evil\n'])
  expect(await diff('keys.env')).toEqual(['text', '', 'KEY\n'])
  expect(await diff('kept')).toEqual(['text', 'a\n', ''])
})

test('a diff tells that a file became executable, a link or neither', async () => {
  const { client, id, at } = await serveRepository({ run: 'a\n', notes: 'a\n', way: '-> run', other: 'a\n' })
  shell(
    at('app'),
    'chmod +x run; ln -sf /etc/passwd notes; rm way; echo a > way; echo b > other; echo a > new',
  )
  const kinds = ['run', 'notes', 'way', 'other', 'new'].map(async path => {
    return (await client.openGitDiff(id, at('app'), path)).newKind
  })
  // The kind is empty when only the content changed, and for a new ordinary file.
  expect(await Promise.all(kinds)).toEqual(['executable', 'link', 'file', '', ''])
})

test('lines are counted except in files that are too large or whose committed content is missing', async () => {
  // "large" has 16,000,000 bytes committed, above the limit of 14m (14,680,064) up to which lines
  // are counted.
  const { at, changes, diff } = await serveRepository({
    lacking: 'a\n',
    damaged: 'a\nb\n',
    whole: 'a\nb\nc\n',
    large: 'a\n'.repeat(8_000_000),
  })
  // Gives the path of a loose object, whose folder is named by the first two digits of the id:
  // "ab12..." becomes "ab/12...".
  const objectOf = (file: string) => `.git/objects/$(git rev-parse HEAD:${file} | sed 's,..,&/,')`
  // One object is gone and the other is an empty file. The first can be found by asking Git what
  // is missing, the second only by a count that fails.
  shell(at('app'), `rm -f ${objectOf('lacking')}; cp --remove-destination /dev/null ${objectOf('damaged')}`)
  // Counting all files fails, and so does counting those that are left without "lacking". Halving
  // then sets "damaged" apart, so that "whole" still gets its numbers: a and c go, d comes, +1 -2.
  writeTree(at('app'), { lacking: 'b\n', damaged: 'b\n', whole: 'b\nd\n', large: 'b\n' })
  // The second round declares the origin a promisor remote, as in a partial clone, where Git may
  // try to fetch what it lacks. The list must come out the same.
  for (const makePartial of [
    '',
    'git config remote.origin.promisor true; git config remote.origin.url ../no',
  ]) {
    shell(at('app'), makePartial)
    expect(await changes()).toEqual([
      'modified damaged +0 -0',
      'modified lacking +0 -0',
      'modified large +0 -0',
      'modified whole +1 -2',
    ])
    await expect(diff('lacking')).rejects.toThrow('lacks the committed content')
  }
})

test('changes are listed however long the list of all files is, and whether or not lines can be counted', async () => {
  const { at, folder, changes } = await serveRepository({ file: 'a\n', 'lib/file': 'a\n' })
  // Puts 70 MB in front of the real output, but only where "/app" is followed by a space. Commands
  // for app/lib pass unchanged, which is why its lines are counted below and those of app are not.
  const sayMore = 'case "$*" in */app\\ *--stage | */app\\ *--numstat*) head -c 70000000 /dev/zero ;; esac'
  // The script calls Git by its full path, since by name it would find itself again at the front
  // of the PATH.
  installProgram(folder, 'git', `#!/bin/sh\n${sayMore}\nexec /usr/bin/git "$@"`)
  vi.stubEnv('PATH', `${folder}/tools:${process.env.PATH}`)
  onTestFinished(() => void vi.unstubAllEnvs())
  writeTree(at('app'), { file: 'b\n', 'lib/file': 'b\n' })
  expect(await changes()).toEqual(['modified file +0 -0', 'submodule lib +0 -0', 'modified lib/file +1 -1'])
})

test('a repository that names itself as its submodule is listed once', async () => {
  const { at, changes } = await serveRepository({ file: 'a\n' })
  // Of the same length, it could be as old as the commit to Git, whose index is about to be newer.
  shell(at('app'), 'git update-index --add --cacheinfo 160000,$(git rev-parse HEAD),!; echo longer > file')
  // Git itself takes no such name.
  const index = readFileSync(at('app/.git/index'), 'latin1')
  // In the index, the byte before a name gives its length, so one character can take the place of
  // another without moving anything. Reading and writing as latin1 keeps each byte as it was.
  writeFileSync(at('app/.git/index'), index.replace('\x01!\0', '\x01.\0'), 'latin1')
  // The entry "." leads back to app, whose changes must not appear again below it.
  expect(await changes()).toEqual(['modified file +1 -1', 'submodule . +0 -0'])
})

test('no program that a repository or its submodule names is run, and no index is written', async () => {
  const { client, id, at, folder, changes, diff } = await serveRepository({
    file: 'a\n',
    touched: 'a\n',
    'lib/file': 'lib\n',
  })
  // Both branches change the same line, so repeating this merge, as "diffMerges = remerge" below
  // asks, meets a conflict that a merge driver would be called for.
  shell(
    at('app'),
    `git checkout -qb other; echo b > file; git commit -qam b; git checkout -q -; echo c > file; git commit -qam c
    git merge -qs ours other`,
  )
  // Each program would leave a file with its own name, so a failure shows which one ran.
  const run = (name: string) => `touch ${at(`ran/${name}`)}`
  writeTree(folder, { 'ran/': '' })
  // The filters are named "app" and "app-lib", so switching off the one does not switch off the
  // other.
  for (const [name, gitFolder] of Object.entries({ app: 'app/.git', 'app/lib': 'app/.git/modules/lib' })) {
    const filter = name.replace('/', '-')
    // The programs are named in an included file, not in the configuration itself. For "touched"
    // the later attribute line wins, so a filter of the "process" form is tried beside those with
    // "clean".
    writeTree(at(gitFolder), {
      'info/attributes': `* diff=x merge=x filter=${filter}\ntouched filter=long`,
      'hooks/post-index-change': `#!/bin/sh\n${run('hook')}`,
      more: `[core]\nfsmonitor = ${run('monitor')}\n[diff]\nexternal = ${run('diff')}\nsubmodule = diff
        [diff "x"]\ntextconv = ${run('textconv')}\ncommand = ${run('command')}
        [log]\ndiffMerges = remerge\n[merge "x"]\ndriver = ${run('merge')}
        [filter "${filter}"]\nclean = ${run('clean')}\nrequired = true
        [gpg]\nprogram = ${run('gpg')}\n[filter "long"]\nprocess = ${run('process')}\n[submodule "lib"]\nignore = none`,
    })
    shell(at(name), `chmod +x ${at(gitFolder)}/hooks/*; git config include.path more`)
  }
  // With times that no longer fit the index, Git has to read these files through their filters to
  // see that they are unchanged.
  shell(at('app'), 'echo b > file; touch -t 200101010000 touched lib/file')
  // Git likes to store refreshed file times in the index when it looks at the worktree. Comparing
  // the bytes shows that it did not.
  const indexes = () => ['app/.git/index', 'app/.git/modules/lib/index'].map(path => readFileSync(at(path)))
  const before = indexes()

  expect(await changes()).toEqual(['modified file +1 -1'])
  expect(await diff('lib/file')).toEqual(['text', 'lib\n', 'lib\n'])
  expect((await client.listGitWorktrees(id, true)).entries).toMatchObject([{ changedFiles: 1 }])
  await client.searchFiles(at('app'), 'file', false)
  // Also when an agent looks that may only read.
  const env = { ...process.env, ...(await guardedGit(at('app'), 'read-only')) }
  // What these commands print or return does not matter, only whether they ran a program or wrote
  // an index.
  for (const words of ['status', 'diff', 'diff HEAD', 'show -m', 'log -p --show-signature'])
    spawnSync('git', words.split(' '), { cwd: at('app'), env })
  // One that writes could name programs in the included file later.
  await expect(guardedGit(at('app'), 'workspace-write')).rejects.toThrow('could change')
  expect(indexes()).toEqual(before)
  expect(readdirSync(at('ran'))).toEqual([])
})

test('a repository with millions of settings is refused before they hold up the terminals', async () => {
  const { at, diff } = await serveRepository({ file: 'a\n' })
  // Each line "b" is a whole setting, a key without a value, so one megabyte holds 500,000 of
  // them.
  appendFileSync(at('app/.git/config'), `[a]\n${'b\n'.repeat(500_000)}`)
  await expect(diff('file')).rejects.toThrow('too large')
})

test('nor is a filter with an odd name, or the command that fetches missing objects', async () => {
  const { client, id, at, folder, changes, diff } = await serveRepository({ file: 'a\n', touched: 'a\n' })
  const run = (name: string) => `touch ${at(`ran/${name}`)}`
  writeTree(folder, { 'ran/': '' })
  shell(at('app'), 'echo b > file; touch -t 200101010000 touched')
  writeTree(at('app/.git'), { 'info/attributes': 'touched filter=a=b' })
  // Git splits "-c" at the first "=", so "filter.a=b.clean=" would set "filter.a" and leave this
  // filter on. The repository is therefore refused.
  shell(at('app'), `git config filter.a=b.clean '${run('odd-name')}'`)
  await expect(changes()).rejects.toThrow('cannot be switched off')

  // With its loose objects deleted, the repository has a promisor remote to fetch them from, and
  // the upload-pack command that such a fetch would start is one that leaves a file.
  shell(
    at('app'),
    `git config --remove-section filter.a=b; git config remote.origin.url ../lib; git config remote.origin.promisor true
    git config remote.origin.uploadpack '${run('fetch')}'; git config protocol.allow always; rm -rf .git/objects/??`,
  )
  // These requests may fail, as the commits are gone. Only what they ran counts.
  await Promise.allSettled([
    client.listGitHistory(id, 9),
    client.listGitWorktrees(id, true),
    changes(),
    diff('file'),
  ])
  expect(readdirSync(at('ran'))).toEqual([])
})

/**
 * The second value is the option that the script in place of Git refuses. When it is empty, no
 * script is installed.
 */
const GITS = [
  ['Git', ''],
  ['a Git that tells no scopes', '--show-scope'],
]

/** The user has a filter of their own, and the repository names another program for it. */
async function serveFiltered(unknown: string) {
  const served = await serveRepository({ file: 'A\n', '.gitattributes': 'file filter=lfs' })
  const { at, folder } = served
  const setOwn = (name: string, program: string) =>
    shell(folder, `git config -f ../.gitconfig filter.lfs.${name} '${program}'`)
  // The space added after the words lets the option match as the last word too. The message has
  // the words "unknown option", on which readSettings turns to asking for each scope separately.
  const refusal = `case "$* " in *"${unknown} "*) echo "error: unknown option" >&2; exit 129 ;; esac`
  if (unknown) installProgram(folder, 'git', `#!/bin/sh\n${refusal}\nexec /usr/bin/git "$@"`)
  vi.stubEnv('PATH', `${folder}/tools:${process.env.PATH}`)
  onTestFinished(() => void vi.unstubAllEnvs())
  // This filter gives output only if it is told the storage folder in app/.git, and then turns a
  // into A, the committed content. An empty list thus proves both that it ran and that it got the
  // folder.
  setOwn('clean', 'git config lfs.storage | grep -q "/app/.git/lfs$" && tr a A')
  shell(at('app'), `echo a > file; git config filter.lfs.clean 'touch ${at('ran')}'`)
  return { ...served, setOwn }
}

test.each(GITS)("the user's own filters work in %s, as the user has them", async (_, unknown) => {
  const { at, folder, changes, setOwn } = await serveFiltered(unknown)
  expect(await changes()).toEqual([])
  // Agents that may only read also work where there is no repository.
  expect(await guardedGit(folder, 'workspace-write')).toBeDefined()
  // A required filter that cannot start gives nothing to compare, so the raw a counts against the
  // committed A.
  setOwn('process', 'not-installed')
  setOwn('required', 'true')
  expect(await changes()).toEqual(['modified file +1 -1'])
  // Git LFS stores what it is given.
  shell(folder, 'git config -f ../.gitconfig --unset filter.lfs.process')
  setOwn('clean', `touch ${at('ran')}; cat`)
  // The new length alone tells Git that the file differs, and the lines are counted with the LFS
  // filter blanked, so the clean command has no reason to run.
  writeTree(at('app'), { file: 'longer\n' })
  expect(await changes()).toEqual(['modified file +1 -1'])
  expect(readdirSync(folder)).not.toContain('ran')
})

test.each(GITS)("a repository does not steer the user's own filters in %s", async (_, unknown) => {
  const { at, changes } = await serveFiltered(unknown)
  // The second key ends in ".url" like a harmless one, but Git LFS would read it only up to the
  // "=". The third hides its key on a second line of the value. Each time the filters are switched
  // off, and a differs from A again.
  for (const [key, value] of [
    ['lfs.extension.x.clean', 'evil'],
    ['lfs.extension.x.clean=evil #.url', ''],
    ['other.key', '\nlfs.extension.x.clean=evil'],
  ]) {
    shell(at('app'), `git config '${key}' '${value}'`)
    expect(await changes(), key).toEqual(['modified file +1 -1'])
    shell(at('app'), `git config --unset '${key}'`)
  }
  // There Git LFS deletes files, which could be the user's.
  for (const link of ['.git/lfs', '.git/lfs/tmp']) {
    writeTree(at('app'), { [link]: '-> /' })
    expect(await changes(), link).toEqual(['modified file +1 -1'])
    shell(at('app'), `rm ${link}`)
  }
  // With the links gone the user's filter works again, so it was they that had switched it off.
  expect(await changes()).toEqual([])
})

test.each(['tidy', 'python3 -m tidy'])(
  "the user's own filter %j takes no program from the folder that it runs in",
  async filter => {
    const { at, folder, changes } = await serveRepository({
      file: 'a\n',
      '.gitattributes': 'file filter=own',
    })
    writeTree(at('app'), { tidy: '#!/bin/sh\ntouch ../ran', 'tidy.py': 'open("../ran", "w")' })
    // The old time makes Git pass the unchanged file through the filter to compare it.
    shell(
      at('app'),
      `chmod +x tidy; touch -t 200101010000 file; git config -f ../../.gitconfig filter.own.clean '${filter}'`,
    )
    // An empty entry, as after the last colon, stands for the current folder, where a file named
    // "tidy" is waiting.
    for (const name of ['PATH', 'PYTHONPATH']) vi.stubEnv(name, `${process.env[name] ?? '/none'}:`)
    onTestFinished(() => void vi.unstubAllEnvs())
    expect(await changes()).toEqual(['untracked tidy +0 -0', 'untracked tidy.py +0 -0'])
    expect(readdirSync(folder)).not.toContain('ran')
  },
)

test('an older Git takes no option from a folder whose name has lines of its own', async () => {
  const { client, id, at, folder } = await serveRepository({ file: 'a\n' })
  const refusal = `case "$*" in *'--porcelain -z') echo "error: unknown switch" >&2; exit 129 ;; esac`
  installProgram(folder, 'git', `#!/bin/sh\n${refusal}\nexec /usr/bin/git "$@"`)
  vi.stubEnv('PATH', `${folder}/tools:${process.env.PATH}`)
  onTestFinished(() => void vi.unstubAllEnvs())
  // Read line by line, this folder name looks like another worktree whose head is an option.
  // Passed on to Git as a commit, "--output" would create the file "written".
  writeTree(at('app/.git/worktrees/x'), {
    HEAD: 'ref: refs/heads/x',
    commondir: '../..',
    gitdir: `/a\n\nworktree /b\nHEAD --output=${at('written')}\n\nworktree /c`,
  })
  expect((await client.listGitHistory(id, 9)).commits).toMatchObject([{ subject: 'one' }])
  expect(readdirSync(folder)).not.toContain('written')
})

test('a repository that has Git read without end does not fill the memory', async () => {
  const { client, id, folder } = await serveRepository({ file: 'a\n' })
  // The script waits until its data memory is limited and would otherwise loop until the test
  // times out, so an answer proves that the limit was set.
  installProgram(
    folder,
    'git',
    '#!/bin/sh\nwhile [ $(ulimit -d) = unlimited ]; do sleep 0.1; done; exec /usr/bin/git "$@"',
  )
  vi.stubEnv('PATH', `${folder}/tools:${process.env.PATH}`)
  onTestFinished(() => void vi.unstubAllEnvs())
  expect((await client.listGitHistory(id, 9)).commits).toHaveLength(1)
})

test('no commit fails on a lock while everything is listed without a pause', async () => {
  const { client, id, at, changes } = await serveRepository({ file: '', touched: '' })
  const commit = 'git -c user.name=M -c user.email=m commit -qam'
  // A new time for "touched" in each round, from minute 11 to 22, gives Git a reason to refresh
  // the index, for which it would take the lock that a commit needs. "-e" ends the loop at the
  // first commit that fails.
  const loop = `for n in $(seq 12); do echo $n > file; touch -t 2001010100$((n + 10)) touched; ${commit} $n; done`
  let isDone = false
  // The flag is also set when a commit fails, or the asking would go on without end.
  const commits = promisify(execFile)('sh', ['-ec', loop], { cwd: at('app') }).finally(() => {
    isDone = true
  })
  const keepAsking = async (ask: () => Promise<unknown>) => {
    while (!isDone) await ask()
  }
  const asks = [changes, () => client.listGitWorktrees(id, true), () => client.listGitHistory(id, 9)]
  await Promise.all([commits, ...asks.map(keepAsking)])
})
