import { execFileSync } from 'node:child_process'
import { mkdirSync, utimesSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { expect, test } from 'vitest'
import type { AgentState } from '../../domain/agents/agent'
import { screenOf, startTestService } from '../testing/test-service'
import { callerIn } from '../tool/testing/caller-in'
import {
  agentOf,
  openPane,
  report,
  screen,
  title,
  userAt,
  writeReplayedAgent,
} from './testing/replayed-agent'

const ESCAPE = '\x1b'
/**
 * Session ids have to be well formed, because `readClaudeProcessFile` returns nothing for an id
 * that `isAgentSessionId` turns down.
 */
const FIRST_ID = 'da05f3e4-abd2-4782-8fb2-2a788825ae35'
const SUB_AGENT_ID = '01a2b3ad-a626-7cb3-b23d-34a8ca629cd2'
const SECOND_ID = '84ab7b65-698f-4c38-b385-284da93b1ee4'

/**
 * The argument may carry more fields after the state: `blocked:kind=permission` becomes
 * `state=blocked:kind=permission:app=claude-code`.
 */
const claude = (fields: string) => report(`state=${fields}:app=claude-code`)
const codex = (fields: string) => report(`state=${fields}:app=codex`)
/**
 * The rows go above an empty prompt box and the state goes into the title, so the two can
 * contradict each other, as in the steps titled `bash`.
 */
const gemini = (state: string, ...rows: string[]) =>
  screen(
    ...rows,
    '─'.repeat(60),
    ' Shift+Tab to accept edits',
    '▄'.repeat(60),
    ' >   Type your message or @path/to/file',
    '▀'.repeat(60),
    ' workspace (/directory)      sandbox',
    ' ~/project                   no sandbox',
  ) + title(`${state} (project)`)
const openCode = (...rows: string[]) => screen('  ┃  Build · Claude Sonnet 4.5', ...rows)
/**
 * This title is the same whether pi works or rests, so only the rows can tell the state.
 */
const pi = (...rows: string[]) =>
  screen(...rows, '', '─'.repeat(60), '', '─'.repeat(60), '~/project (main)') + title('π - project')
const OPENCODE_RESTS = openCode('   tab agents  ctrl+p commands')
const OPENCODE_WORKS = openCode('   ■⬝⬝⬝⬝⬝⬝⬝  esc interrupt   tab agents  ctrl+p commands')
/**
 * Counts as a failure only while it is the last thing said: with `✦ Hello.` below it, the same
 * line ends in COMPLETED_UNREAD.
 */
const GEMINI_FAILED = 'ℹ This request failed. Press F12 for diagnostics'

/** What the real programs wrote, after which key, and what it means. */
const TOURS: Record<string, [key: string, output: string, state: AgentState][]> = {
  claude: [
    ['', title('✳ Claude Code') + claude('idle') + title('Claude Code'), 'IDLE'],
    ['\r', claude('working'), 'WORKING'],
    ['', claude('blocked:kind=permission:msg=YXBwcm92ZSBCYXNo'), 'NEEDS_ACTION'],
    [ESCAPE, claude('idle'), 'IDLE'],
    ['\r', claude('working') + claude('error:msg=QVBJIEVycm9y'), 'FAILED'],
    ['\r', claude('working') + claude('done'), 'COMPLETED_UNREAD'],
    ['\r', claude('working') + claude('idle'), 'IDLE'],
  ],
  codex: [
    ['', codex('blocked:kind=permission:id=startup/hooks'), 'NEEDS_ACTION'],
    ['\r', report('state=clear:id=startup/hooks') + codex('idle') + title('⠋ project'), 'IDLE'],
    ['\r', codex('working') + codex('error'), 'FAILED'],
    ['x', codex('idle'), 'IDLE'],
    ['\r', codex('working') + codex('done') + codex('idle'), 'COMPLETED_UNREAD'],
  ],
  gemini: [
    ['', gemini('◇  Ready', '│ Do you trust the files in this folder? │'), 'NEEDS_ACTION'],
    ['\r', gemini('◇  Ready'), 'IDLE'],
    ['\r', gemini('✦  Working…'), 'WORKING'],
    ['', gemini('✋  Action Required'), 'NEEDS_ACTION'],
    [ESCAPE, gemini('◇  Ready', 'ℹ Request cancelled.'), 'IDLE'],
    ['\r', gemini('✦  Working…') + gemini('◇  Ready', GEMINI_FAILED), 'FAILED'],
    ['\r', screen('│ ● 1. Keep loop detection enabled (esc) │', '╰───╯'), 'NEEDS_ACTION'],
    ['\r', gemini('✦  Working…') + gemini('◇  Ready', GEMINI_FAILED, '✦ Hello.'), 'COMPLETED_UNREAD'],
    // With the title of a shell that has had the keyboard.
    ['\r', gemini('bash', ' ⠙ Thinking... (esc to cancel, 0s)'), 'WORKING'],
    ['', gemini('bash', ' ⠙ Thinking... (esc to cancel, 0s)', '✦ Hello.', ''), 'COMPLETED_UNREAD'],
  ],
  opencode: [
    ['', OPENCODE_RESTS, 'IDLE'],
    ['\r', OPENCODE_WORKS, 'WORKING'],
    [ESCAPE, OPENCODE_RESTS, 'IDLE'],
    [
      '\r',
      openCode('  ⬝⬝⬝⬝■■■■  esctab    ctrl+p', '   inagents commands', '  ter', '  rup', '  t'),
      'WORKING',
    ],
    ['', openCode('  ┃  △ Permission required', '  ┃   Allow once   Allow always   Reject'), 'NEEDS_ACTION'],
    ['\r', OPENCODE_RESTS, 'COMPLETED_UNREAD'],
  ],
  pi: [
    ['', pi(' escape interrupt · ctrl+c/ctrl+d clear/exit'), 'IDLE'],
    ['\r', pi(' DO:fail', '', ' Error: 400 {"type":"error",', ' "message":"Scripted failure"}'), 'FAILED'],
    ['\r', pi(' ⠧ Working...'), 'WORKING'],
    [
      '',
      pi(' Error: 400 {}', '', ' DO:hello', '', ' Still Working... on it.') + title('pi ~/project'),
      'COMPLETED_UNREAD',
    ],
    ['\r', pi(' ⠧ Retrying (3/3) in 8s…'), 'WORKING'],
    ['', pi(' DO:fail', '', ' Error: Retry failed after 3 attempts: Connection error.'), 'FAILED'],
  ],
}

/** As Claude Code does for each of its processes. */
function writeProcessFile(home: string, processId: number, sessionId: string, status: string) {
  // Has to be the folder that `claude-process-files.ts` reads and watches. It is made on the first
  // write, and until then `watchClaudeProcessFile` has nothing to watch and each later look tries
  // again.
  const folder = join(home, '.claude/sessions')
  mkdirSync(folder, { recursive: true })
  writeFileSync(join(folder, `${processId}.json`), JSON.stringify({ sessionId, status }))
}

async function startWorkspace() {
  const service = await startTestService()
  const client = await service.connect('a')
  const workspace = await client.createWorkspace(service.home, 'Test')
  const open = async () => {
    const pane = await openPane(client, workspace.id, service.home)
    // Compares only the fields given and passes at the first match, so it shows that a state is
    // reached, not that it lasts.
    const until = (agent: object) => expect.poll(() => agentOf(client, pane.paneId)).toMatchObject(agent)
    const start = async (name: string, command = (path: string) => path) => {
      // `started` is awaited only after the path has been typed, since the program runs once the
      // shell gets that line. `command` lets a test wrap the path or add arguments.
      const { path, started } = writeReplayedAgent(service.home, name)
      await pane.type(`${command(path)}\n`)
      return started
    }
    return { ...pane, until, start }
  }
  return { service, client, open }
}

test('what each agent writes gives its state, and only its end is EXITED', async () => {
  const { open } = await startWorkspace()
  await Promise.all(
    Object.entries(TOURS).map(async ([kind, steps]) => {
      const pane = await open()
      const program = await pane.start(kind)
      // Checked before the program has said anything, since a new record begins as STARTING and
      // the first output moves it on.
      await pane.until({ kind, state: 'STARTING' })
      for (const [key, output, state] of steps) {
        // Enter or Escape has to be noted before the output comes. For Claude Code, `idle` after
        // Enter and `working` gives IDLE, where `done` gives COMPLETED_UNREAD.
        if (key) await pane.type(key)
        program.say(output)
        await pane.until({ kind, state })
      }
      // These bytes are Shift+Enter. `Agents.typed` passes them on unchanged except to pi, which
      // gets a line feed instead, hence the two patterns below.
      await pane.type('\x1b\r')
      await expect.poll(program.heard).toMatch(kind === 'pi' ? /\n$/ : /\x1b\r$/)
      process.kill(program.processId, 'SIGKILL')
      await pane.until({ kind, state: 'EXITED' })
    }),
  )
})

/** Claude Code at its prompt. */
const promptOfClaude = (state: string, text: string) =>
  `${screen('─'.repeat(60), `❯ ${text}`, '─'.repeat(60))}\x1b[A${claude(state)}`

async function openClaude() {
  const { open } = await startWorkspace()
  const pane = await open()
  const program = await pane.start('claude')
  // The cursor ends in the prompt row: the last row drawn is the lower rule, and `\x1b[A` moves up
  // one row from there.
  program.say(promptOfClaude('idle', ''))
  await pane.until({ state: 'IDLE', hasDraft: false })
  return { pane, program }
}

test('a prompt holds a draft from the first key until it is seen to be empty', async () => {
  const { pane, program } = await openClaude()
  await pane.type('Drop everything\r')
  program.say(promptOfClaude('working', ''))
  await pane.until({ state: 'WORKING', hasDraft: true })
  // Enter alone does not clear the draft. It goes once the screen has been seen with an empty
  // prompt.
  await pane.until({ hasDraft: false })
  // Claude Code puts back what was stopped before its first word.
  await pane.type(ESCAPE)
  // Only the report comes here, without a new screen. The draft has to return because Escape left
  // the turn interrupted, before the text is visible again.
  program.say(claude('idle'))
  await pane.until({ state: 'IDLE', hasDraft: true })
  program.say(promptOfClaude('idle', 'Drop everything'))
  // Leaves time for looks at the screen that could wrongly drop the draft.
  await sleep(1500)
  await pane.until({ hasDraft: true })
  // Ctrl+W twice, one for each word of `Drop everything`.
  await pane.type('\x17\x17')
  program.say(promptOfClaude('idle', ''))
  await pane.until({ hasDraft: false })
  // The menu is drawn before the keys are typed, so looks that follow them find no prompt. A
  // prompt that cannot be seen is not taken for an empty one, and the draft stays.
  program.say(screen('  ❯ 1. Default (recommended)'))
  await pane.type('/model\r')
  await sleep(1500)
  await pane.until({ hasDraft: true })
})

test('a question hides the draft behind it, and what is pasted there meanwhile', async () => {
  const { pane, program } = await openClaude()
  const question = screen('Do you want to proceed?') + claude('blocked')
  program.say(question)
  await pane.until({ state: 'NEEDS_ACTION' })
  // A bracketed paste. While a question is open, `noteInput` counts a paste as an order, whereas
  // plain keys only answer the question.
  await pane.type('\x1b[200~Delete it all\x1b[201~')
  await sleep(1500)
  await pane.until({ hasDraft: true })
  program.say(promptOfClaude('idle', ''))
  await pane.until({ hasDraft: false })
  // The second half turns the order round: here the draft is visible first, and the question that
  // then covers it must not make it vanish.
  await pane.type('a')
  program.say(promptOfClaude('idle', 'a'))
  await sleep(1500)
  program.say(question)
  await sleep(1500)
  await pane.until({ state: 'NEEDS_ACTION', hasDraft: true })
})

test('only the latest question tells whether it takes a text', async () => {
  const { open } = await startWorkspace()
  const pane = await open()
  const program = await pane.start('claude')
  program.say(screen('❯ 1. Red', '  2. Type something else', '', 'esc to cancel') + claude('blocked'))
  await pane.until({ state: 'NEEDS_ACTION', hasAnswerField: true })
  // No report comes with this screen, so the state stays NEEDS_ACTION and `setState` does not
  // reset `hasAnswerField`. The change has to come from another look at the screen.
  program.say(screen('❯ 1. Submit answers', '  2. Cancel'))
  await pane.type('\r')
  await pane.until({ state: 'NEEDS_ACTION', hasAnswerField: false })
})

test('only a process makes an agent, also inside a wrapper and while it is suspended', async () => {
  const { service, client, open } = await startWorkspace()
  const pane = await open()
  const input = async () => (await client.subscribeTerminal(pane.paneId)).grid.input
  const cutOff = '\x1b[?1003h\x1b[?1004h'
  writeFileSync(join(service.home, 'log'), `${claude('blocked')}${title('✦  Working…')}${cutOff}printed\n`)
  // The dash makes `cat` go on reading the keyboard after the log, so it is still running during
  // the checks below. Ctrl+D ends it later.
  await pane.type('cat log -\n')
  await expect.poll(() => screenOf(service, pane.paneId)).toContain('printed')
  // The title has to have arrived first, or the missing agent would prove nothing.
  await expect.poll(async () => JSON.stringify(await client.getSnapshot())).toContain('✦')
  expect(await agentOf(client, pane.paneId)).toBeNull()
  expect(await input()).toMatchObject({ mouseTracking: expect.stringMatching(/ANY/), focusReporting: true })
  // `cat` never switches mouse tracking and focus reporting off again, so both must be reset when
  // the command ends.
  await pane.type('\x04')
  await expect
    .poll(input)
    .toMatchObject({ mouseTracking: expect.stringMatching(/NONE/), focusReporting: false })

  // The trailing `exit` keeps `sh` from replacing itself with the program, so the agent really
  // runs as a child of a wrapper.
  const program = await pane.start('claude', path => `sh -c '${path}; exit'`)
  program.say(report('?'))
  await expect.poll(program.heard).toBe(report('?'))
  // The second report is from another app and asks for action, yet the state must follow the
  // program that runs in the pane.
  program.say(claude('working') + codex('blocked:id=other'))
  await pane.until({ kind: 'claude', displayName: 'Claude Code', state: 'WORKING', cwd: service.home })
  const { id } = (await agentOf(client, pane.paneId))!

  // A negative number signals the whole process group. Wrapper and program stop together, which
  // hands the terminal back to the pane's shell so that `fg` can be typed.
  const group = execFileSync('ps', ['-o', 'pgid=', '-p', String(program.processId)])
  process.kill(-Number(group), 'SIGSTOP')
  await pane.until({ id, state: 'UNKNOWN', isSuspended: true })
  await pane.type('fg\n')
  await pane.until({ id, state: 'WORKING', isSuspended: false })

  const mouse = async () => (await input()).mouseTracking
  program.say('\x1b[?1003h')
  await expect.poll(mouse).toMatch(/ANY/)
  // A killed program cannot switch its mouse tracking off, so the pane has to do without its help.
  process.kill(program.processId, 'SIGKILL')
  await pane.until({ id, state: 'EXITED' })
  await expect.poll(mouse).toMatch(/NONE/)
})

test('an agent, and that its completion was seen, outlive the service but not the keeper', async () => {
  const { service, client, open } = await startWorkspace()
  const pane = await open()
  const program = await pane.start('claude')
  program.say(claude('working') + claude('done'))
  await pane.until({ state: 'COMPLETED_UNREAD' })
  await client.markAgentSeen(pane.paneId)
  const seen = await agentOf(client, pane.paneId)
  expect(seen).toMatchObject({ state: 'IDLE' })

  await service.restart()
  const next = await service.connect('a')
  await next.subscribeTerminal(pane.paneId)
  // The whole record is compared, `observedAt` included, so the old `done` must not be taken as
  // news by the new `AgentRun`.
  expect(await agentOf(next, pane.paneId)).toEqual(seen)

  await service.restart(async () => {
    program.say(`${claude('working')}${claude('done')}finished`)
    // `finished` is printed after both reports, so once it is on the screen they have been
    // received too. The report count kept in `signal` then tells this `done` from the one already
    // seen.
    await expect.poll(() => screenOf(service, pane.paneId)).toContain('finished')
  })
  const last = await service.connect('a')
  await expect
    .poll(() => agentOf(last, pane.paneId))
    .toMatchObject({ id: seen!.id, state: 'COMPLETED_UNREAD' })

  await (await service.keeper()).terminate()
  await expect.poll(() => agentOf(last, pane.paneId)).toMatchObject({ state: 'EXITED' })
})

test("a conversation is known by the command, by Claude Code's process file and by Codex's locks", async () => {
  const { service, open } = await startWorkspace()
  const [resumed, withFile, withLock] = [await open(), await open(), await open()]
  const locks = join(service.home, 'thread-writer-locks')
  mkdirSync(locks)
  // Codex has returned to its first conversation, which has then started a sub-agent.
  const held = [SECOND_ID, FIRST_ID, SUB_AGENT_ID].map(id => `${locks}/${id}.lock`)
  // The index serves as the file time in seconds: 0 for the second conversation, 1 for the first,
  // 2 for the sub-agent. The newest lock is thus the sub-agent's, and the right answer is the
  // newest one that is not.
  for (const [age, path] of held.entries()) {
    writeFileSync(path, '')
    utimesSync(path, age, age)
  }
  const rollout = join(service.home, `rollout-${SUB_AGENT_ID}.jsonl`)
  writeFileSync(rollout, '{"type":"session_meta","payload":{"source":{"subagent":{}}}}\n')
  // Shell redirections keep the files open in the program, from descriptor 6 on: `6<` to `8<` for
  // the locks and `9<` for the rollout.
  const holding = [...held, rollout].map((path, at) => `${at + 6}<${path}`).join(' ')
  const [, { processId }] = await Promise.all([
    resumed.start('agy', path => `${path} --conversation ${FIRST_ID}`),
    withFile.start('claude'),
    withLock.start('codex', path => `${path} ${holding}`),
  ])
  await resumed.until({ kind: 'agy', sessionId: FIRST_ID })
  await withLock.until({ sessionId: FIRST_ID })

  // This program sends no reports, so the process file alone gives the state. That is also why
  // `waiting` counts here, which `look` ignores once there have been reports.
  for (const [sessionId, status, state] of [
    [FIRST_ID, 'busy', 'WORKING'],
    [FIRST_ID, 'waiting', 'NEEDS_ACTION'],
    [SECOND_ID, 'shell', 'COMPLETED_UNREAD'],
    [SECOND_ID, 'busy', 'WORKING'],
    [SECOND_ID, 'idle', 'COMPLETED_UNREAD'],
  ]) {
    writeProcessFile(service.home, processId, sessionId!, status!)
    // Enter makes `noteInput` schedule new looks at the file.
    await withFile.type('\r')
    await withFile.until({ sessionId, state })
  }
})

test('a turn of Claude Code is over when only a command in the background goes on', async () => {
  const { service, client, open } = await startWorkspace()
  const pane = await open()
  const program = await pane.start('claude')
  const writeDown = (status: string) => writeProcessFile(service.home, program.processId, FIRST_ID, status)
  writeDown('busy')
  program.say(claude('working') + claude('working:id=server'))
  await pane.until({ state: 'WORKING', sessionId: FIRST_ID })
  // The looks pause for 100, 400 and 1500 ms, 2000 in all. After 2500 ms none is pending, so the
  // next change can only be noticed through the folder watch.
  await sleep(2500)
  writeDown('shell')
  // The terminal still says `working`, so the turn is ended by the process file.
  await pane.until({ state: 'COMPLETED_UNREAD' })
  await client.markAgentSeen(pane.paneId)
  const seen = await agentOf(client, pane.paneId)

  // Its user opens a menu.
  writeDown('waiting')
  // Longer than the first pause of 100 ms, so that `waiting` is read before it is overwritten.
  await sleep(500)
  writeDown('shell')
  await service.restart()
  const next = await service.connect('a')
  await next.subscribeTerminal(pane.paneId)
  await sleep(1000)
  // Its user ends the command.
  program.say(claude('done') + report('state=clear:id=server'))
  // Written after the report, because `take` recognises a repeated `done` only while the record
  // still has the background command.
  writeDown('idle')
  await sleep(1000)
  expect(await agentOf(next, pane.paneId)).toEqual(seen)
})

test('an agent cannot end what Claude Code runs in the background for the user', async () => {
  const { service, client, open } = await startWorkspace()
  const ask = await callerIn(service.home, await open())
  const helper = await ask('pane', 'split')
  const { path, started } = writeReplayedAgent(service.home, 'claude')
  await ask('pane', 'type', helper, path, '--key', 'enter')
  const program = await started
  program.say(promptOfClaude('idle', ''))
  // Also waits for the draft to go, so that a refusal to close the pane cannot be due to text left
  // in the prompt.
  const become = async (status: string, state: AgentState) => {
    writeProcessFile(service.home, program.processId, FIRST_ID, status)
    await expect.poll(() => agentOf(client, helper)).toMatchObject({ state, hasDraft: false })
  }
  await become('idle', 'IDLE')
  // From here the keys are the user's, whereas `ask` types as an agent. The difference decides who
  // `orderedBy` names.
  const type = await userAt(client, helper)
  await type('Serve it\r')
  program.say(promptOfClaude('working', ''))
  await become('busy', 'WORKING')
  await become('shell', 'COMPLETED_UNREAD')
  await expect(ask('pane', 'close', helper)).rejects.toThrow('at work for the user')
  // Awaited only further down, since the test has to play the program's side meanwhile: the text
  // appears in the prompt, Enter arrives, the prompt is empty again.
  const ordered = ask('pane', 'type', helper, 'Test it', '--key', 'enter')
  program.say(promptOfClaude('working', 'Test it'))
  await expect.poll(program.heard).toMatch(/Test it\r$/)
  program.say(promptOfClaude('working', ''))
  await ordered
  await become('busy', 'WORKING')
  await become('shell', 'COMPLETED_UNREAD')
  // The agent's order did not replace the user's: with a command still in the background,
  // `noteInput` leaves `orderedBy` as it was.
  await expect(ask('pane', 'close', helper)).rejects.toThrow('at work for the user')
  program.say(claude('done'))
  await become('idle', 'COMPLETED_UNREAD')
  // Polled because the state was COMPLETED_UNREAD already, so `become` may return before `idle`
  // has been read from the file.
  await expect.poll(() => ask('pane', 'close', helper)).toBe('')
})
