/*
 * Runs the pane commands against a real service. A client plays the user, and `callerIn` gives a
 * function that issues tool commands as a program in one pane, so both sides can type into the
 * same terminal. The tests follow who owns what stands in a pane: a command of the caller may be
 * waited for, interrupted and closed, while a line, draft or program of the user makes the command
 * fail with a telling message. Output comes from real shells, so the tests poll the screen before
 * a step that depends on it. Agents are replayed ones that say only what a test tells them to.
 */
import { execFileSync } from 'node:child_process'
import { existsSync } from 'node:fs'
import { setTimeout as sleep } from 'node:timers/promises'
import { expect, onTestFinished, test } from 'vitest'
import {
  agentOf,
  codexPrompt,
  openPane,
  report,
  userAt,
  writeReplayedAgent,
} from '../agents/testing/replayed-agent'
import { screenOf, startTestService, type TestClient } from '../testing/test-service'
import { callerIn } from './testing/caller-in'

/**
 * Input needs the epoch that `acquireControl` returns, so control is taken first. The result has
 * the `paneId` and `type` that `callerIn` is given for other panes too.
 */
async function temporaryPane(client: TestClient) {
  const tab = await client.createTemporaryTab()
  const { epoch } = await client.acquireControl(tab.id, false)
  const paneId = tab.panes[0]!.id
  return { paneId, type: (keys: string) => client.sendInput(paneId, epoch, Buffer.from(keys)) }
}

/** One that an agent has opened from its own. Its user types there, too. */
async function openHelperPane(shellPath = '/bin/bash') {
  const service = await startTestService()
  const client = await service.connect('a')
  // The shell is set before the workspace exists, so that the panes opened below start with it.
  // The spread keeps all other settings as they are.
  await client.replaceServiceSettings({ ...(await client.getServiceSettings()), shellPath })
  const { id } = await client.createWorkspace(service.home, 'Test')
  const ask = await callerIn(service.home, await openPane(client, id, service.home))
  const pane = await ask('pane', 'open')
  return { service, client, ask, pane, type: await userAt(client, pane) }
}

test('a program opens terminals around its own, works in them and closes them, without a window', async () => {
  const service = await startTestService()
  const client = await service.connect('a')
  const { id } = await client.createWorkspace(service.home, 'Test')
  const own = await openPane(client, id, service.home)
  const ask = await callerIn(service.home, own)
  // From here on no client is connected, so everything below has to work without a window.
  client.close()

  const pane = await ask('pane', 'split')
  // The doubled backslash reaches `printf` as its own `\n`, while the single one is a real line
  // break between two commands. `printf` repeats its format for each argument and so prints `a1`
  // and `a2`.
  const type = "printf 'a%s\\n' 1 2\nsleep 0.5"
  await ask('pane', 'type', pane, type, '--key', 'enter')
  expect(await ask('pane', 'wait', pane)).toMatch(/^Ended after [\d.]+ s: .*sleep/s)
  expect(await ask('pane', 'read', pane)).toMatch(/^a1\na2\n/m)
  // Waiting again after the end still tells of the last command instead of failing.
  expect(await ask('pane', 'wait', pane)).toMatch(/sleep/)
  // This is a syntax error, so the shell runs nothing, and the later wait on this pane finds no
  // command.
  await ask('pane', 'type', pane, 'if then', '--key', 'enter')
  // A shell asks this itself, without another program.
  const other = await ask('pane', 'open', '/tmp')
  await ask('pane', 'type', other, 'read answer; false', '--key', 'enter')
  // Left pending on purpose: the command ends only once `yes` is typed below, and the other pane
  // must answer in the meantime.
  const answered = ask('pane', 'wait', other)
  expect(await ask('pane', 'wait', pane)).toBe('No command runs there.')
  await ask('pane', 'type', other, 'yes', '--key', 'enter')
  expect(await answered).toMatch(/^Ended with status 1 after .*: read answer; false$/)
  const numbers = [7, 8, 9]
  // Three calls at once must not mix their text and Enter. The shell works out `$((7))`, so `ran7`
  // at the end of a line can only be output, not the echoed command.
  await Promise.all(
    numbers.map(number => ask('pane', 'type', pane, `echo ran$((${number}))`, '--key', 'enter')),
  )
  // The terminal may echo the next command before it.
  for (const number of numbers)
    await expect.poll(() => ask('pane', 'read', pane)).toMatch(RegExp(`ran${number}$`, 'm'))
  await ask('pane', 'type', pane, 'seq 100; sleep 100', '--key', 'enter')
  // Only the wait gives up here. The command runs on until Control+C ends it.
  await expect(ask('pane', 'wait', pane, '--seconds', '1')).rejects.toThrow('within 1 s')
  await ask('pane', 'type', pane, '--key', 'ctrl+c')
  expect(await ask('pane', 'wait', pane)).toContain('sleep 100')
  expect(await ask('pane', 'read', pane)).not.toMatch(/^2$/m)
  expect(await ask('pane', 'read', pane, '--lines', '200')).toMatch(/^2$/m)

  const listed = JSON.parse(await ask('pane', 'list'))
  expect(listed).toMatchObject({ workspace: 'Test', folder: service.home })
  // The first pane came with the workspace and is not of interest here.
  const panes = listed.tabs.flatMap((tab: { panes: object[] }) => tab.panes).slice(1)
  expect(panes).toMatchObject([
    { id: own.paneId, own: true },
    { id: pane, opened: true },
    { id: other, opened: true, folder: '/tmp' },
  ])
  await ask('pane', 'type', other, 'echo ready; sleep 100', '--key', 'enter')
  await expect.poll(() => ask('pane', 'read', other)).toMatch(/^ready$/m)
  // Who opened a pane, and that its running command is the caller's, must outlast a restart, or
  // the closing below would be refused.
  await service.restart()
  for (const opened of [pane, other]) await ask('pane', 'close', opened)
  // The split pane shared the caller's tab, which stays. The other pane had a tab to itself, which
  // goes with it.
  expect(JSON.parse(await ask('pane', 'list')).tabs).toHaveLength(2)
  await expect(ask('pane', 'close', own.paneId)).rejects.toThrow('only what you have opened')
})

test("a key reaches its own workspace or temporary tab, and answers nothing in the user's place", async () => {
  const service = await startTestService()
  const client = await service.connect('a')
  const [workspace, foreign] = [
    await client.createWorkspace(service.home, 'Own'),
    await client.createWorkspace(service.home, 'Other'),
  ]
  const own = await openPane(client, workspace.id, service.home)
  const ask = await callerIn(service.home, own)
  const foreignPane = foreign.sessionTabs[0]!.panes[0]!.id
  await expect(ask('pane', 'read', foreignPane)).rejects.toThrow('reaches no such pane')
  await expect(ask('pane', 'type', own.paneId, 'x')).rejects.toThrow('your own terminal')

  const { path, started } = writeReplayedAgent(service.home, 'codex')
  const pane = await ask('pane', 'split')
  await ask('pane', 'type', pane, path, '--key', 'enter')
  // The order is given while the agent is still starting, so it waits. The expectation is attached
  // at once, so that the rejection has a handler whenever it comes.
  const early = expect(ask('pane', 'type', pane, 'Hello', '--key', 'enter')).rejects.toThrow(
    'answer of the user',
  )
  const agent = await started
  agent.say(report('state=blocked:app=codex:kind=permission'))
  await early
  // The refusal comes before any byte is sent. A text or an Enter that got through could have
  // answered the question.
  expect(agent.heard()).toBe('')
  await expect(ask('pane', 'type', pane, '--key', 'enter')).rejects.toThrow('answer of the user')
  agent.say(report('state=idle:app=codex'))
  await expect.poll(() => ask('pane', 'list')).not.toContain('NEEDS_ACTION')
  await ask('pane', 'type', pane, 'Hello', '--key', 'enter')
  await expect.poll(() => agent.heard()).toBe('Hello\r')
  const type = await userAt(client, pane)
  // Without an Enter this stays a draft, and an order would be added to the user's sentence.
  await type('Do NOT')
  await expect(ask('pane', 'type', pane, 'Go', '--key', 'enter')).rejects.toThrow('is writing to the agent')
  await type('\r')
  await expect.poll(async () => (await agentOf(client, pane))?.hasDraft).toBe(false)
  // An order is followed by watching the prompt on the screen, so the replayed agent has to draw
  // an empty one first.
  agent.say(codexPrompt(''))
  await expect.poll(() => ask('pane', 'read', pane)).toBe('\n›')
  // Stays pending: the text goes out, but the Enter is held back until the screen shows that the
  // agent has taken the text.
  const going = ask('pane', 'type', pane, 'Go', '--key', 'enter')
  await expect.poll(() => agent.heard()).toMatch(/Go$/)
  // What the user types before the agent has taken it is no part of it.
  const typed = type('No')
  agent.say(codexPrompt('Go'))
  await expect.poll(() => agent.heard()).toMatch(/Go\r/)
  // Draws what has come since the last Enter: nothing while the user's keys are held back, or `No`
  // once they have come through.
  agent.say(codexPrompt(agent.heard().split('\r').at(-1)!))
  expect(await going).toBe('')
  await typed
  await expect.poll(() => agent.heard()).toBe('Hello\rDo NOT\rGo\rNo')
  // While it is suspended, the shell around it takes commands.
  const isSuspended = async () => (await agentOf(client, pane))?.isSuspended
  process.kill(agent.processId, 'SIGSTOP')
  await expect.poll(isSuspended).toBe(true)
  // The user's `No` still stands in the agent, yet `fg` is accepted, because a draft counts only
  // while its agent is not suspended.
  await ask('pane', 'type', pane, 'fg', '--key', 'enter')
  await expect.poll(isSuspended).toBe(false)
  agent.exit()
  await expect.poll(() => ask('pane', 'list')).toContain('EXITED')
  await ask('pane', 'type', pane, 'echo free', '--key', 'enter')
  await ask('pane', 'wait', pane)
  // Neither is what stands half typed in a shell, also behind the cursor, or was fetched back there by Control+Y,
  // Control+P or Control+_.
  for (const keys of ['echo user', '\x1b[D\x15', '\x15\x19', '\x15\x10', '\x15\x1f']) {
    // Each round builds on the one before. One step left and Control+U delete `echo use` and leave
    // `r` behind the cursor; Control+Y brings the deleted part back; Control+P fetches `echo free`
    // from the history; Control+_ undoes its deletion.
    await type(keys)
    await expect(ask('pane', 'type', pane, 'agent', '--key', 'enter')).rejects.toThrow('have begun a line')
  }
  // The line that stands there by now is `echo free`, so Enter prints `free` a second time.
  await type('\r')
  await expect.poll(() => ask('pane', 'read', pane)).toMatch(/^free\n.* echo free\nfree\n./m)
  await ask('pane', 'type', pane, 'echo again', '--key', 'enter')
  await ask('pane', 'wait', pane)

  await type('echo user')
  await expect(ask('pane', 'close', pane)).rejects.toThrow('have begun a line')
  // Control+U clears the begun line, so that only the running `cat` is left as a reason to refuse.
  await type('\x15echo ready; cat\r')
  await expect.poll(() => ask('pane', 'read', pane)).toMatch(/^ready$/m)
  await type('unsaved\r')
  // The line shows twice, once as the terminal's echo and once as the output of `cat`. This proves
  // that `cat` has read it.
  await expect.poll(() => ask('pane', 'read', pane)).toMatch(/^unsaved\nunsaved$/m)
  await expect(ask('pane', 'close', pane)).rejects.toThrow('may be at work')
  await type('\x04')
  await ask('pane', 'wait', pane)
  // A command that the caller itself has started does not keep it from closing the pane, even
  // while it runs.
  await ask('pane', 'type', pane, 'sleep 100', '--key', 'enter')
  await expect.poll(() => client.getSnapshot().then(JSON.stringify)).toContain('sleep')
  await ask('pane', 'close', pane)

  const temporary = await temporaryPane(client)
  const askFromTemporary = await callerIn(service.home, temporary)
  const opened = await askFromTemporary('pane', 'open')
  // This tab was not opened from the caller's, so the list below must leave it out.
  await client.createTemporaryTab()
  const tabs = JSON.parse(await askFromTemporary('pane', 'list')).tabs
  expect(tabs.map((tab: { panes: { id: string }[] }) => tab.panes.map(({ id }) => id))).toEqual([
    [temporary.paneId],
    [opened],
  ])
  await askFromTemporary('pane', 'type', opened, 'echo reached', '--key', 'enter')
  await expect.poll(() => screenOf(service, opened)).toMatch(/^reached/m)
  await expect(askFromTemporary('pane', 'read', own.paneId)).rejects.toThrow('reaches no such pane')
})

test.each(['/bin/bash', '/bin/zsh', '/usr/bin/fish', '/bin/sh'].filter(shell => existsSync(shell)))(
  'what a user has begun in %s stays theirs, also over several lines where the shell tells',
  async shell => {
    const { service, ask, pane, type: typeBefore } = await openHelperPane(shell)
    const typeForAgent = () => ask('pane', 'type', pane, 'echo agent', '--key', 'enter')
    // The open quote makes the shell ask for more after Enter, so the user's command is still
    // unfinished then.
    await typeBefore('echo "one')
    await expect(typeForAgent()).rejects.toThrow('have begun a line')
    await service.restart()
    await expect(typeForAgent()).rejects.toThrow('have begun a line')
    const type = await userAt(await service.connect('b'), pane)
    // Plain `sh` does not tell that a command goes on over several lines, so this step is left out
    // for it.
    if (shell !== '/bin/sh') {
      await type('\r')
      await expect(typeForAgent()).rejects.toThrow('have begun a line')
    }
    await type('"\r')
    await expect.poll(() => ask('pane', 'read', pane)).toMatch(/^one$/m)
    await typeForAgent()
    await expect.poll(() => ask('pane', 'read', pane)).toMatch(/^agent$/m)
    // The shell runs nothing then.
    await type('\r')
    await expect.poll(typeForAgent).toBe('')
    await service.restart()
    // An empty prompt must not be taken for a begun line after a restart.
    await typeForAgent()
  },
)

test('a caller hears how its own command ended, not one before or after it', async () => {
  const { ask, pane } = await openHelperPane()
  const typeLine = (line: string) => ask('pane', 'type', pane, line, '--key', 'enter')
  // Puts 0.4 s between the end of a command and the next prompt, which gives the service time to
  // mix up two commands.
  await typeLine(`PROMPT_COMMAND+=$'\\nsleep 0.4'`)
  await typeLine('sleep 1; (exit 3)')
  const first = ask('pane', 'wait', pane)
  // After half a second `sleep 1` still runs, so the next line is typed ahead. The first wait must
  // tell of status 3, and the one begun after that line of status 4. The parentheses set a status
  // without ending the shell.
  await sleep(500)
  await typeLine('sleep 0.5; (exit 4)')
  expect(await Promise.all([first, ask('pane', 'wait', pane)])).toEqual([
    expect.stringContaining('status 3'),
    expect.stringContaining('status 4'),
  ])
})

test('nobody waits long for what a user has run in a shell that tells nothing', async () => {
  const { ask, pane, type } = await openHelperPane('/bin/sh')
  await type('sleep 1\r')
  await sleep(500)
  // The answer must come by itself, well before the 10 s have run out and the wait would fail.
  expect(await ask('pane', 'wait', pane, '--seconds', '10')).toContain('seems to have ended')
})

test('the end of a command counts as no success where the shell does not tell how it ended', async () => {
  const { ask, pane } = await openHelperPane()
  // `exec` replaces the bash by a plain `sh`, which does not report the status of its commands.
  for (const line of ['exec sh', 'sleep 0.5; false']) await ask('pane', 'type', pane, line, '--key', 'enter')
  expect(await ask('pane', 'wait', pane)).toContain('nor whether it has failed')
  if (!existsSync('/usr/bin/tmux')) return
  // The socket name gives this tmux a server of its own, so that `kill-server` ends no other. It
  // runs for 60 s, longer than the wait below.
  await ask('pane', 'type', pane, 'exec tmux -L wait new sleep 60', '--key', 'enter')
  onTestFinished(() => void execFileSync('tmux', ['-L', 'wait', 'kill-server']))
  await expect(ask('pane', 'wait', pane, '--seconds', '5')).rejects.toThrow('within 5 s')
})

test('what a user types ahead of the next prompt stays theirs, unless a program reads it', async () => {
  const { ask, pane, type } = await openHelperPane()
  const expectRefusal = () =>
    expect(ask('pane', 'type', pane, 'agent', '--key', 'enter')).rejects.toThrow('have begun a line')

  await ask('pane', 'type', pane, 'sleep 1', '--key', 'enter')
  // Typed while `sleep 1` runs, so the shell reads it only at its next prompt, where it is a begun
  // line of the user.
  await type('echo ahead ')
  await ask('pane', 'wait', pane)
  await expectRefusal()
  await type('\r')
  await expect.poll(() => ask('pane', 'read', pane)).toMatch(/^ahead$/m)
  await ask('pane', 'type', pane, 'sleep 1', '--key', 'enter')
  // The loop lacks its `done`, so even after the Enter the shell waits for the rest from the user.
  await type('for turn in 1 2; do\r')
  await ask('pane', 'wait', pane)
  await expectRefusal()
  await type('echo turn$turn; done\r')
  await expect.poll(() => ask('pane', 'read', pane)).toMatch(/^turn1\nturn2$/m)

  await ask('pane', 'type', pane, 'echo ready; read -n1; sleep 100', '--key', 'enter')
  await expect.poll(() => ask('pane', 'read', pane)).toMatch(/^ready$/m)
  await type('y')
  // Although `read` has taken the `y`, it counts as a begun line as long as the command runs.
  // Control+C is still let through, and the prompt after it is free.
  await expectRefusal()
  await ask('pane', 'type', pane, '--key', 'ctrl+c')
  await ask('pane', 'wait', pane)
  await ask('pane', 'type', pane, 'read -n1', '--key', 'enter')
  await type('y')
  await ask('pane', 'wait', pane)
  await ask('pane', 'type', pane, 'echo answered', '--key', 'enter')
  await expect.poll(() => ask('pane', 'read', pane)).toMatch(/^answered$/m)
})

test.skipIf(!existsSync('/usr/bin/tmux'))(
  'a line that a user has begun in tmux stays theirs, but not what another program has read',
  async () => {
    const { service, ask, pane, type } = await openHelperPane()
    const typeForAgent = () => ask('pane', 'type', pane, 'agent', '--key', 'enter')
    const shows = (pattern: RegExp) => expect.poll(() => ask('pane', 'read', pane)).toMatch(pattern)
    await type('seq 1000 | less\r')
    await shows(/^1\n2\n/)
    await type('jj')
    await shows(/^3\n4\n/)
    await expect(typeForAgent()).rejects.toThrow('is at work')
    await type('q')
    await ask('pane', 'wait', pane)

    const socket = `${service.home}/tmux`
    onTestFinished(() => void execFileSync('tmux', ['-S', socket, 'kill-server']))
    await type(`tmux -S ${socket}\r`)
    await shows(/\[0\] 0:bash/)
    await type('echo user')
    await shows(/echo user$/m)
    await expect(typeForAgent()).rejects.toThrow('have begun a line')
    // Beside it the user goes on in another shell, and then comes back.
    await type('\x02%')
    await shows(/echo user +│/)
    await type('echo other\r')
    await shows(/│other/)
    // Control+B and Left go back to the half where `echo user` still stands.
    await type('\x02\x1b[D')
    await expect(typeForAgent()).rejects.toThrow('have begun a line')
  },
)

test('what a user is at work in takes nothing from an agent, and leaves nothing at the next prompt', async () => {
  const { service, ask, pane, type } = await openHelperPane()
  const shows = (pattern: RegExp) => expect.poll(() => ask('pane', 'read', pane)).toMatch(pattern)
  await type('echo asked; read\r')
  await shows(/^asked$/m)
  await expect(ask('pane', 'wait', pane, '--seconds', '1')).rejects.toThrow('within 1 s')
  await type('\r')
  // `rm` asks before it deletes. An order such as `yarn test` begins with a `y` and would confirm
  // that, so it must be refused.
  await type('touch kept; rm -i kept\r')
  await shows(/'kept'\?$/)
  await expect(ask('pane', 'type', pane, 'yarn test', '--key', 'enter')).rejects.toThrow('is at work')
  await type('n\r')
  await ask('pane', 'wait', pane)
  // What an agent has started is its own.
  await ask('pane', 'type', pane, 'cat', '--key', 'enter')
  await ask('pane', 'type', pane, 'typed', '--key', 'enter')
  await shows(/^typed\ntyped$/m)
  await ask('pane', 'type', pane, '--key', 'ctrl+c')
  await ask('pane', 'wait', pane)
  await type('read -n1\rq')
  // The service looks at what stands at the prompt a second after that has come.
  await sleep(1500)
  // Control+L, Control+A and Tab leave no text on an empty prompt, so they must not block the next
  // order.
  await type('\x0c\x01\t')
  await ask('pane', 'type', pane, 'echo free', '--key', 'enter')
  await shows(/^free$/m)
  await type('echo ready; cat\r')
  await shows(/^ready$/m)
  // That `cat` was started by the user must be known after a restart as well.
  await service.restart()
  await expect(ask('pane', 'close', pane)).rejects.toThrow('may be at work')
})

test('an agent gives another one an order once that has started, and ends it unless it works for the user', async () => {
  const { service, client, ask, pane, type } = await openHelperPane()
  const state = async () => (await agentOf(client, pane))?.state
  const broken = writeReplayedAgent(service.home, 'pi')
  await ask('pane', 'type', pane, broken.path, '--key', 'enter')
  // The order must fail when the agent ends during its start, or else the shell would get `Begin`
  // as a command.
  const unheard = expect(ask('pane', 'type', pane, 'Begin', '--key', 'enter')).rejects.toThrow('has ended')
  await expect.poll(state).toBe('STARTING')
  ;(await broken.started).exit()
  await unheard

  const { path, started } = writeReplayedAgent(service.home, 'codex')
  await ask('pane', 'type', pane, path, '--key', 'enter')
  const begun = ask('pane', 'type', pane, 'Begin', '--key', 'enter')
  const agent = await started
  await expect.poll(state).toBe('STARTING')
  expect(agent.heard()).toBe('')
  // Waits until the service shows the new state, since what follows depends on it and not on the
  // report alone.
  const become = async (reported: string, shown: string) => {
    agent.say(report(`state=${reported}:app=codex`))
    await expect.poll(state).toBe(shown)
  }
  await become('idle', 'IDLE')
  await begun
  await expect.poll(() => agent.heard()).toBe('Begin\r')
  await type('Mend it\r')
  await become('working', 'WORKING')
  await expect.poll(async () => (await agentOf(client, pane))?.hasDraft).toBe(false)
  // An order from the caller in between does not change for whom the agent works, so closing is
  // still refused.
  await ask('pane', 'type', pane, 'Hurry', '--key', 'enter')
  await expect(ask('pane', 'close', pane)).rejects.toThrow('at work for the user')
  await become('idle', 'IDLE')
  agent.say(codexPrompt(''))
  await expect.poll(() => ask('pane', 'read', pane)).toBe('\n›')
  const typed = ask('pane', 'type', pane, 'Test it', '--key', 'enter')
  await expect.poll(agent.heard).toContain('Test it')
  // While it is busy, it would take an Enter for a part of the text, however late that comes.
  await sleep(600)
  expect(agent.heard()).not.toMatch(/Test it\r/)
  agent.say(codexPrompt('Test it'))
  await expect.poll(agent.heard).toMatch(/Test it\r$/)
  // The agent never draws an empty prompt again, so the order cannot be confirmed. That is told as
  // an answer, not as an error, because the keys have gone out.
  expect(await typed).toContain('cannot be seen')
  await become('working', 'WORKING')
  // The agent now works on the caller's order, so it may be closed even while it is busy.
  await ask('pane', 'close', pane)
})
