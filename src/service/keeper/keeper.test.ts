/*
 * Drives a keeper through its link, with real shells and programs, and checks which events it
 * tells and which text its terminals show. For each test a keeper starts on a socket in a new
 * folder, which is also the home and working folder of what it runs. The helpers work on one
 * shared link and its list of events, both replaced on connecting again, and then poll until
 * something has been heard or shown. Many tests give a shell a hostile or unusual profile first,
 * as the shell's reports must survive whatever its user has set up.
 */
import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { isatty } from 'node:tty'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { KeeperEvent, KeeperLink, NewTerminal } from '../keeper-link'
import { connectKeeper } from './link/connect-keeper'
import { startKeeper } from './start-keeper'

// Real programs take their time when other tests run beside them.
vi.setConfig({ testTimeout: 30_000 })

let folder: string
let link: KeeperLink
let events: KeeperEvent[]

beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), 'keeper-'))
  await startKeeper(join(folder, 'keeper.sock'))
  await connect()
})

afterEach(async () => {
  await link.terminate()
  rmSync(folder, { recursive: true })
})

async function connect() {
  // A new connection starts with an empty list, so what is heard afterwards was told to this
  // connection and not to an earlier one.
  events = []
  link = await connectKeeper(join(folder, 'keeper.sock'))
  link.onEvent(event => events.push(event))
}

async function open(program: string, ...words: string[]) {
  const terminal: NewTerminal = {
    paneId: 'pane',
    terminalId: 'terminal',
    program,
    arguments: words,
    folder,
    environment: {
      HOME: folder,
      PATH: process.env.PATH!,
      PS1: '$ ',
      HISTCONTROL: 'ignoredups',
      SSH_CLIENT: '::1',
    },
    rows: 24,
    columns: 80,
    scrollbackLines: 1000,
  }
  await link.open(terminal)
}

const type = (text: string) => link.input('terminal', Buffer.from(text))
/**
 * Has no limit of its own: what never comes true ends with the timeout of the test.
 */
const until = async (isTrue: () => boolean | Promise<boolean>) => {
  while (!(await isTrue())) await sleep(10)
}
/**
 * The screen also shows what has been typed. Tests therefore often look for a line break in front,
 * which only output at the start of a line has.
 */
const shown = (text: string) => until(async () => (await link.text('terminal', 100)).includes(text))
const heard = (kind: KeeperEvent['kind']) => events.filter(event => event.kind === kind)

/** A Mac has 511 terminals in all. One that stays open here is missing to every program. */
const openTerminals = () => readdirSync('/dev/fd').filter(descriptor => isatty(Number(descriptor)))

/**
 * Shells that are not installed get no tests, instead of failing ones.
 */
const shells = ['/bin/bash', '/bin/zsh'].filter(shell => existsSync(shell))
const shellsWithFish = [...shells, '/usr/bin/fish'].filter(shell => existsSync(shell))

test.each(shells)('%s tells which commands ran, and where it is', async shell => {
  // Options that break careless shell code: arrays that count from 0, and an error at any unset
  // variable. The profile for bash below sets the latter, too.
  writeFileSync(join(folder, '.zshrc'), 'PS1="$ "\nsetopt hist_ignore_space ksh_arrays nounset\n')
  writeFileSync(join(folder, '.profile'), 'set -u\n')
  mkdirSync(join(folder, '100% 한글'))
  await open(shell)
  // From here on a failing command ends the shell, and each one run is printed. The shell's
  // reports must neither trip over the first nor show up through the second.
  await type('set -ex\n')
  await type('false && true\n')
  await type('echo one; echo two\n')
  await type('\n')
  await type('echo one; echo two\n')
  await type(' cd 100*\n')
  // Marks printed by a program, without the right key, must count neither as a command nor as a
  // folder.
  await type(`printf '\\e]133;C;key;forged\\a\\e]133;D;key\\a\\e]7;file:///forged\\a'\n`)
  // Seven lines are typed but six commands end, as the empty line runs nothing. The repeated echo
  // is told twice, although the history keeps it once.
  await until(() => heard('folder').length > 0 && heard('commandFinished').length === 6)
  expect(
    heard('commandFinished').map(event => 'command' in event && [event.command, event.exitCode]),
  ).toEqual([
    ['set -ex', 0],
    ['false && true', 1],
    ['echo one; echo two', 0],
    ['echo one; echo two', 0],
    ['cd 100*', 0],
    [`printf '\\e]133;C;key;forged\\a\\e]133;D;key\\a\\e]7;file:///forged\\a'`, 0],
  ])
  expect(heard('folder')).toEqual([
    { kind: 'folder', terminalId: 'terminal', folder: join(folder, '100% 한글') },
  ])
  expect(await link.text('terminal', 100)).not.toMatch(/quilfen|\+ :/)

  // Another shell in its place may tell nothing.
  await type(`exec sh -c 'cd /; exec sh'\n`)
  await until(() => heard('folder').length === 2)
  expect(heard('folder')[1]).toMatchObject({ folder: '/' })
})

test.each(shellsWithFish)('%s tells what runs behind it, but for what its user has let go', async shell => {
  await open(shell)
  for (const [at, [line, isHeld]] of [
    ['sleep 60 &', true],
    ['disown %1', false],
    [shell.endsWith('fish') ? 'kill $last_pid' : 'kill $!', false],
  ].entries()) {
    await type(`${line}\n`)
    await until(() => heard('commandFinished').length > at)
    // A program in the background never counts as running in front, but it is held until it is
    // disowned.
    expect([await link.runsProgram('terminal'), await link.holdsProgram('terminal')]).toEqual([false, isHeld])
  }

  // A shell in its place tells nothing. Helpers of a profile do not use the terminal.
  await type(`exec ${shell}\n`)
  // The quotes inside the word keep the typed line from matching, so only the output of echo ends
  // the wait.
  await type(`sleep 60 </dev/null >/dev/null 2>&1 & echo hel''per\n`)
  await shown('\nhelper')
  await until(async () => !(await link.holdsProgram('terminal')))
  // This one keeps the terminal as its output, and so it counts even though the shell reports
  // nothing.
  await type('sleep 60 &\n')
  await until(() => link.holdsProgram('terminal'))
})

test.each(['set +o history', 'HISTSIZE=0', 'HISTIGNORE="ls*:&"'])(
  'bash tells how a command ended also after `%s`, and names no other one',
  async setting => {
    await open('/bin/bash')
    for (const line of ['true', setting, 'ls /nowhere']) await type(`${line}\n`)
    await until(() => heard('commandFinished').length === 3)
    // The history keeps no entry for the failing ls. An empty name is right here, as the newest
    // entry belongs to an earlier command.
    expect(heard('commandFinished').at(-1)).toMatchObject({ command: '', exitCode: 2 })
  },
)

test.each([
  ['ignoredups:erasedups', ['false', 'false', 'true', 'true', 'ls', 'ls']],
  // It may be either of two.
  ['ignoreboth', ['false', '', '', 'true', 'ls', '']],
])('bash names only what its history surely tells, with %s', async (control, names) => {
  // The alias would turn a plain "local" in the shell's reporting into a command that fails.
  writeFileSync(join(folder, '.profile'), `HISTCONTROL=${control}\nalias local=false\n`)
  await open('/bin/bash')
  for (const line of ['false', 'false', ' true', 'true', 'ls', 'ls']) await type(`${line}\n`)
  await until(() => heard('commandFinished').length === names.length)
  expect(heard('commandFinished').map(event => 'command' in event && event.command)).toEqual(names)
})

test('bash tells where it is also after its user has read a profile again that marks prompts itself, with a mistake', async () => {
  await open('/bin/bash')
  await type('PS0=\n')
  // A syntax error: whatever shares this variable with it would not run either.
  await type(`PROMPT_COMMAND='; :'\n`)
  await type('cd /\n')
  await until(() => heard('folder').length > 0)
  expect(heard('folder')).toMatchObject([{ folder: '/' }])
})

test('bash tells how a command ended also after its user has put their own part in front, or read a profile again', async () => {
  writeFileSync(join(folder, '.bashrc'), 'PROMPT_COMMAND=:\nreturn 3\n')
  await open('/bin/bash')
  // The true in front sets the status to 0 before the rest runs. The codes 1 and 2 must come
  // through all the same.
  await type('PROMPT_COMMAND="true; $PROMPT_COMMAND"\n')
  for (let count = 1; count < 3; count++) await type(`(exit ${count})\n`)
  // Ends with 3 through the return in the profile, which also overwrites PROMPT_COMMAND.
  await type('source ~/.bashrc\n')
  await until(() => heard('commandFinished').length > 3)
  expect(heard('commandFinished').map(event => 'exitCode' in event && event.exitCode)).toEqual([0, 1, 2, 3])
})

test('bash lets its user log out, but warns of what they have suspended', async () => {
  await open('/bin/bash')
  // The inner shell stops itself and stays behind as a suspended job.
  await type(`sh -c 'kill -STOP $$'\n`)
  await type('logout\n')
  await shown('stopped jobs')
  // Bash lets go at the second attempt only if no other command came between. What runs before the
  // prompt must not count as one.
  await type('logout 3\n')
  await until(() => heard('exited').length > 0)
  expect(heard('exited')).toMatchObject([{ exitCode: 3 }])
})

test('bash runs before a prompt only what its user has chosen last, and counts only their own jobs', async () => {
  writeFileSync(join(folder, '.profile'), 'PROMPT_COMMAND="PS1=old-"\n')
  await open('/bin/bash')
  await type('sleep 60 &\n')
  // Job 1 has to be the user's sleep. Had a helper taken that number, the wrong job would be
  // killed; if the kill failed, the prompt would stay old.
  await type('kill %1 && PROMPT_COMMAND="PS1=new-"\n')
  await shown('\nnew-')
})

test('bash lets tools put themselves in place at the first prompt, and tells them how each part of a line ended', async () => {
  // A tool that strikes itself out of PROMPT_COMMAND on its first run. It adds to a string, so a
  // second run would show 11 instead of 1.
  const profile = `once='count+=1; PROMPT_COMMAND=\${PROMPT_COMMAND//"$once"/:}'
PROMPT_COMMAND='codes=\${PIPESTATUS[*]}'$'\\n'$once\n`
  writeFileSync(join(folder, '.profile'), profile)
  await open('/bin/bash')
  await type('false | true\n')
  await type('echo "<$count $codes>"\n')
  // The first 1 is the count; 1 and 0 are the codes of false and true. They are lost if another
  // command runs before the profile's own part.
  await shown('\n<1 1 0>')

  // Such traps often make a title of each command.
  await type(`trap 'echo "($BASH_COMMAND)"' DEBUG\n`)
  for (const line of ['true', 'true again']) {
    await type(`${line}\n`)
    await shown(`(${line})`)
  }
  // The trap fires for the shell's reporting as well, and must print none of it.
  expect(await link.text('terminal', 100)).not.toContain('quilfen')
})

test.each([
  ['when its terminal closes', ''],
  ['where a strict server has fixed its variables', `readonly PROMPT_COMMAND=: HISTTIMEFORMAT='%F '`],
  ['where the system marks commands, too', String.raw`PS0='\e]3008;start=1\e\\'`],
  ['where each line of a command is kept by itself', 'shopt -u cmdhist'],
])('bash keeps a line with a blank in front out of its history, also %s', async (_, profile) => {
  const history = join(folder, '.bash_history')
  // Must exist from the start, or reading it below would throw before bash has written anything.
  writeFileSync(history, '')
  writeFileSync(join(folder, '.profile'), `export HISTCONTROL=ignoreboth\n${profile}\n`)
  await open('/bin/bash')
  await type('echo kept\n')
  await type(' PASSWORD=secret(\n')
  await type(' # secret\n')
  // With cmdhist off, the middle line would be an entry of its own, and it has no blank in front.
  await type(' for i in 1; do\nPASSWORD=secret\ndone\n')
  // Another shell keeps them out as well.
  await type(' PASSWORD=secret; env | grep HISTCONTROL; sleep 60\n')
  await shown('\nHISTCONTROL=ignoreboth')
  // An attempt to set a fixed variable would print an error with this word.
  expect(await link.text('terminal', 100)).not.toContain('readonly')
  // The sleep is still running, so bash gets no further prompt at which to tidy up. Its history is
  // written as it ends.
  await link.end('terminal')
  await until(() => readFileSync(history, 'utf8').includes('echo kept'))
  expect(readFileSync(history, 'utf8')).not.toContain('secret')
})

test.each(shells)('%s loads nothing from its folder where a profile adds to an empty list', async shell => {
  const profile =
    'PS1="$ " PATH=/bin\nexport LD_LIBRARY_PATH=$LD_LIBRARY_PATH:/more\necho "<$LD_LIBRARY_PATH>"\n'
  for (const name of ['.zshrc', '.profile']) writeFileSync(join(folder, name), profile)
  await open(shell)
  await type('echo "<$LD_LIBRARY_PATH>"\n')
  await shown('\n</more>')
  expect(await link.text('terminal', 100)).not.toContain('<:')
  // Our command is found, too.
  await type('echo "<$PATH>"\n')
  await shown(`</bin:${folder}/.local/bin>`)
})

test.each(shells)('%s goes by words with Option, and to the ends of a line with Command', async shell => {
  // The keys have to work in a keymap that the profile has made its own and put in place of the
  // main one.
  writeFileSync(join(folder, '.zshrc'), 'PS1="$ "\nbindkey -N own viins\nbindkey -A own main\n')
  await open(shell)
  // "two" becomes "one two" after a word back, "echo one two" from the start, and gets " three" at
  // the end. The last blank lands beside a word, where it changes nothing.
  await type('two\x1b[1;3Done \x1b[Hecho \x1b[F three\x1b[H\x1b[1;3C \n')
  await shown('\none two three')
})

test.runIf(existsSync('/bin/zsh'))('zsh takes the keys of the editor that a profile names', async () => {
  writeFileSync(join(folder, '.zprofile'), 'export EDITOR=vi\n')
  await open('/bin/zsh')
  // Escape, a word back, and "cw" replaces "one" with "two", as vi does.
  await type('echo one\x1bbcwtwo\n')
  await shown('\ntwo')
})

test('a terminal starts before its user’s profile is read, also on a server', async () => {
  // A shell that read this file before the command would end without printing anything.
  writeFileSync(join(folder, '.bashrc'), 'exit\n')
  await open('/bin/sh', '-c', 'echo "<$PWD>"; sleep 60')
  await shown(`<${folder}>`)
})

test('Elvish, which ends at an option that it does not know, gets none', async () => {
  writeFileSync(join(folder, 'elvish'), '#!/bin/sh\necho "<$*>"; sleep 60\n', { mode: 0o755 })
  await open(join(folder, 'elvish'))
  await shown('<>')
})

test('a program that takes the place of another one in its process is told', async () => {
  // Both names belong to one process, as exec starts no new one. The read holds it at the first
  // name until that has been told.
  await open('/bin/bash', '-c', `exec -a top bash -c 'echo; read line; exec -a htop cat'`)
  await until(() => heard('foregroundProgram').length === 1)
  await type('\n')
  await until(() => heard('foregroundProgram').length === 2)
  expect(heard('foregroundProgram')).toMatchObject([{ appKind: 'top' }, { appKind: 'htop' }])
})

test('an exit is told until it is acknowledged, and the last screen stays', async () => {
  const before = openTerminals()
  await open('/bin/sh', '-c', 'echo last words; kill -9 $$')
  await until(() => heard('exited').length === 1)
  expect(openTerminals()).toEqual(before)
  link.close()
  await connect()
  await until(() => heard('exited').length === 1)
  // 128 and signal 9 make 137.
  expect(heard('exited')).toMatchObject([{ terminalId: 'terminal', exitCode: 137 }])
  expect(link.held).toMatchObject([{ paneId: 'pane', exitCode: 137 }])
  expect(await link.text('terminal', 5)).toBe('last words')
  await expect(type('x')).rejects.toMatchObject({ code: 'ENTITY_NOT_FOUND' })
  link.acknowledge((heard('exited')[0] as { eventId: string }).eventId)
  link.close()
  await connect()
  // The answer to this request gives an exit time to arrive. Without it, the empty list would
  // prove nothing.
  await link.text('terminal', 1)
  expect(heard('exited')).toEqual([])
})

test('terminals are found again, and new ones open, where somebody has removed the folder', async () => {
  await open('/bin/bash')
  rmSync(folder, { recursive: true })
  link.close()
  // The socket went with the folder. No second keeper is started here, so the running one has to
  // put it back.
  await until(() => existsSync(join(folder, 'keeper.sock')))
  await connect()
  expect(link.held).toMatchObject([{ terminalId: 'terminal' }])
  await link.end('terminal')
  await open('/bin/bash')
  await type('cd /\n')
  await until(() => heard('folder').length > 0)
})

test('a program that does not read holds up nobody, and gets everything in the end', async () => {
  const line = `${'x'.repeat(99)}\n`
  const untilAllowed = 'until [ -e may-read ]; do sleep 0.02; done'
  await open(
    '/bin/sh',
    '-c',
    `stty raw -echo; echo ready; ${untilAllowed}; head -c 4000000 | md5sum; sleep 9`,
  )
  await shown('ready')
  // 40,000 lines of 100 bytes are exactly the 4,000,000 that head reads. The next 300,000 are
  // refused and must leave those waiting untouched.
  await type(line.repeat(40_000))
  await expect(type(line.repeat(3000))).rejects.toMatchObject({ code: 'INPUT_FULL' })
  writeFileSync(join(folder, 'may-read'), '')
  await shown('89aff340349a7a73d70e6fdce41a474c')
})

test('a program that asks without reading holds up nobody, and leaves room for input', async () => {
  // Each question asks for the terminal's status. The 1,100,000 answers of four bytes would be 4.4
  // million bytes, which nobody reads.
  writeFileSync(join(folder, 'questions'), `${'\x1b[5n'.repeat(1_100_000)}asked`)
  await open('/bin/sh', '-c', 'stty raw -echo; cat questions; sleep 60')
  await shown('asked')
  await type('x'.repeat(3_900_000))
})

test('a letter is erased as a whole, however many bytes it has', async () => {
  await open('/bin/sh', '-c', 'echo ready; read line; echo "[$line]"; sleep 60')
  await shown('ready')
  // Two deletes remove the last two letters, of three and two bytes. Counted in bytes, they would
  // not even finish the first.
  await type('aü한\x7f\x7fb\n')
  await shown('[ab]')
})

test.each(shells)('a copy of %s gives its terminal no other name', async shell => {
  await open(shell)
  // The brackets run a copy of the shell, which waits after each title so that the two are heard
  // apart. Only these two may come.
  await type(`(printf '\\e]2;own\\a'; read line; printf '\\e]2;\\a'; read line)\n`)
  await until(() => heard('title').length === 1)
  await type('\n')
  await until(() => heard('title').length === 2)
  expect(heard('title')).toMatchObject([{ title: 'own' }, { title: '' }])
})

test('a title is never cut inside a character', async () => {
  // The emoji takes the 400th and 401st unit of the string, so a cut after 400 would halve it. The
  // invisible marks before it are dropped.
  writeFileSync(join(folder, 'title'), `\x1b]2;${'\u2066'.repeat(399)}😀\x07`)
  await open('/bin/sh', '-c', 'cat title; sleep 60')
  await until(() => heard('title').length === 1)
  expect(heard('title')).toMatchObject([{ title: '😀' }])
})
