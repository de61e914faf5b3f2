/*
 * Runs workflows against a real test service, with real shells, files and restarts, and looks at
 * them through the calls that a client makes. `openWorkflows` gives each test that needs it a
 * service, a client that is renewed after restarts, and helpers that wait for a run to end. The
 * tests cover how nodes pass data on and fail, what is left of ended runs, approval, missed times,
 * a wrong clock, and workflows that cannot be opened. Two of them fake only the date, so timers
 * and processes go on at their real pace.
 */
import { existsSync, readFileSync, truncateSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { CallWorkflow } from '../../domain/workflows/workflow-operations'
import type { WorkflowRun } from '../../domain/workflows/workflow-records'
import { isProcessRunning } from '../keeper/programs/foreground-process'
import { startTestService } from '../testing/test-service'
import { runFolder } from './run-workflow'

/**
 * Starts a service with one client. `call` looks up `client` each time it is used, so a test can
 * keep the same `call` after `restart` has put a new client in its place.
 */
async function openWorkflows() {
  const service = await startTestService()
  let client = await service.connect('a')
  const call: CallWorkflow = (action, ...given) => client.workflow(action, given[0])
  const untilEnded = async (runId: string): Promise<WorkflowRun> => {
    // Polls for up to 20 seconds until the run has an end. The run is then fetched once more, as
    // `waitFor` is used here only for the expectation.
    await vi.waitFor(async () => expect((await call('run_get', { runId })).finishedAt).toBeTruthy(), 20_000)
    return call('run_get', { runId })
  }
  return {
    ...service,
    call,
    untilEnded,
    async run(name: string, source: string, given: { params?: Record<string, unknown> } = {}) {
      // Saves with `create`, which is refused for a name that exists, so a test can use `run` once
      // for each name.
      expect(await call('save', { name, source, create: true })).toEqual({ saved: true, issues: [] })
      return untilEnded((await call('run_start', { name, ...given })).id)
    },
    // `meanwhile` is where tests change the clock or the files between the two lives of the
    // service.
    async restart(meanwhile?: () => Promise<void>) {
      await service.restart(meanwhile)
      client = await service.connect('a')
    },
  }
}

const statuses = ({ nodes }: WorkflowRun) => Object.fromEntries(nodes.map(({ id, status }) => [id, status]))

test('steps pass their outputs on, and a failure ends only what follows it', async () => {
  const { home, call, run, untilEnded } = await openWorkflows()
  // `\${{` stays in the text as a placeholder for the workflow, while the test itself fills in
  // `${home}`. `many` writes 500,001 zeros, which with commas and brackets make 1,000,003
  // characters of JSON.
  const first = await run(
    'data',
    `params: { greeting: hello }
nodes:
  list:
    shell: |
      echo '{"items": [1, "x"]}' > $QUILLFEN_OUTPUT
  say:
    shell: echo \${{ params.greeting }}; test $PWD != ${home}
  count:
    needs: [list, say]
    inputs: { data: '\${{ nodes.list.output }}', text: 'It said \${{ params.greeting }}' }
    shell: { run: 'console.log(require(process.env.QUILLFEN_INPUT).data.items.length)', interpreter: node }
  many:
    shell:
      interpreter: node
      run: require('fs').writeFileSync(process.env.QUILLFEN_OUTPUT, JSON.stringify(Array(500_001).fill(0)))
  broken:
    retries: 1
    shell: echo tried >> ${home}/tries; test -e ${home}/ready
  later:
    needs: [broken, count]
    shell: echo \${{ inputs.count.text }} \${{ nodes.list.output.items[1] }}
`,
    { params: { greeting: 'good day' } },
  )
  // `broken` fails because `ready` does not exist yet. Only `later` needs it, so `count` and
  // `many` still succeed.
  expect(statuses(first)).toEqual({
    list: 'success',
    say: 'success',
    count: 'success',
    many: 'success',
    broken: 'failed',
    later: 'upstream_failed',
  })
  expect(first).toMatchObject({
    status: 'failed',
    needsAttention: true,
    error: expect.stringMatching(/^broken: /),
  })
  // The given `good day` replaces the default `hello`. The list has two items, so the script
  // prints 2, and the output has it without the line break.
  expect(await call('run_output', { runId: first.id, node: 'count' })).toEqual({
    input: { data: { items: [1, 'x'] }, text: 'It said good day' },
    output: { text: '2' },
  })
  const { output } = await call('run_output', { runId: first.id, node: 'many' })
  expect(output).toBe('This is too large to be shown.')
  const { text } = await call('run_logs', { runId: first.id, node: 'broken' })
  // One retry makes two attempts, and the log has a heading for each.
  expect(text).toMatch(/^\[quillfen\] shell · attempt 1\n(.+\n)+\[quillfen\] shell · attempt 2\n/)
  expect((await call('list')).workflows).toMatchObject([{ name: 'data', failedRuns: 1, attention: true }])

  // From now on `test -e` succeeds, so the same source can pass in the second run.
  writeFileSync(join(home, 'ready'), '')
  const only = ['broken', 'later']
  // Only these two nodes run again. `later` also reads `count` and `list`, whose outputs have to
  // come from the first run.
  const again = await call('run_start', { name: 'data', params: first.params, only, fromRun: first.id })
  const second = await untilEnded(again.id)
  expect(second).toMatchObject({ status: 'success', only })
  expect(second.nodes.flatMap(({ id, reusedFrom }) => (reusedFrom === first.id ? [id] : []))).toEqual([
    'list',
    'say',
    'count',
    'many',
  ])
  expect(await call('run_output', { runId: second.id, node: 'later' })).toMatchObject({
    output: { text: '2 x' },
  })
  // Two attempts in the first run and one in the second make three lines, and the last line break
  // adds an empty fourth part.
  expect(readFileSync(join(home, 'tries'), 'utf8').split('\n')).toHaveLength(4)
  await call('run_acknowledge')
  expect(await call('list')).toMatchObject({ attention: 0, workflows: [{ failedRuns: 0 }] })
  // Polled, so the test also holds if the run itself shows the change later than the list does.
  await vi.waitFor(async () =>
    expect(await call('run_get', { runId: first.id })).toMatchObject({ needsAttention: false }),
  )
})

test('a run waits for a slow profile', async () => {
  const { home, run } = await openWorkflows()
  // The variable is set only after 11 seconds, at the end of the profile. A run that went on
  // without waiting would find it empty, and the node would fail.
  writeFileSync(join(home, '.profile'), 'sleep 11; export FROM_PROFILE=there')
  const source = 'nodes: { say: { shell: test $FROM_PROFILE = there } }'
  expect(await run('late', source)).toMatchObject({ status: 'success' })
})

test('nothing that a run has started outlives it', async () => {
  const { home, call, run, untilEnded, restart } = await openWorkflows()
  // `setsid` moves the process to a session of its own, so a signal to the process group of the
  // node does not reach it. `exec` lets `sleep` keep the process id that was written to the file.
  const start = (name: string) => `setsid sh -c 'echo $$ > ${home}/${name}; exec sleep 60' & `
  const processOf = async (name: string) => {
    // Waits for a digit with a line break after it, since the file may exist before the id is
    // written.
    await vi.waitFor(() => expect(readFileSync(join(home, name), 'utf8')).toMatch(/\d\n/), 10_000)
    return Number(readFileSync(join(home, name), 'utf8'))
  }
  // This shell ignores SIGTERM and loops without end, so a mere request to stop does not finish it
  // after the time limit of one second.
  const late = await run(
    'late',
    `nodes: { a: { timeout: 1s, shell: "${start('late')} trap '' TERM; while :; do sleep 1; done" } }`,
  )
  expect(late.nodes).toMatchObject([{ status: 'failed', error: expect.stringContaining('time limit') }])
  expect(await isProcessRunning(await processOf('late'))).toBe(false)

  // Some tools keep their caches in folders that nobody may change.
  const cache = 'mkdir -p cache/part; chmod 500 cache'
  // Deleting `cache/part` needs write permission on `cache`, which mode 500 takes away. The last
  // check of this test depends on that. `b` waits for `a` and so never gets to run.
  const source = `nodes: { a: { shell: "${cache}; ${start('left')} sleep 60" }, b: { needs: a, shell: 'true' } }`
  await call('save', { name: 'long', source, create: true })
  const cancelled = await call('run_start', { name: 'long' })
  await expect(call('run_start', { name: 'long' })).rejects.toThrow('already in progress')
  const left = await processOf('left')
  // The node would sleep for 60 seconds, so an answer within three shows that the cancelling does
  // not wait for it. The process must be gone by the time of the answer, without polling.
  const asked = performance.now()
  await call('run_cancel', { runId: cancelled.id })
  expect(performance.now() - asked).toBeLessThan(3000)
  expect(await isProcessRunning(left)).toBe(false)
  expect(statuses(await untilEnded(cancelled.id))).toEqual({ a: 'cancelled', b: 'cancelled' })

  // Empties the file, or `processOf` would return the id from the cancelled run at once.
  writeFileSync(join(home, 'left'), '')
  const { id } = await call('run_start', { name: 'long' })
  const running = await processOf('left')
  let closedAt = ''
  await restart(async () => {
    closedAt = new Date().toISOString()
  })
  expect(await isProcessRunning(running)).toBe(false)
  const interrupted = await untilEnded(id)
  expect(interrupted.status).toBe('interrupted')
  expect(statuses(interrupted)).toEqual({ a: 'interrupted', b: 'interrupted' })
  // ISO times in UTC have the same length and sort as text. Both ends must lie before the moment
  // between the two services, so they tell when the run was stopped and not when the next service
  // found it.
  const ends = [interrupted, interrupted.nodes[0]!].map(({ finishedAt }) => finishedAt! <= closedAt)
  expect(ends).toEqual([true, true])
  // Neither the cancelled nor the interrupted run may leave its folder behind, in spite of the
  // cache that is closed to writing.
  expect([id, cancelled.id].filter(runId => existsSync(runFolder(runId)))).toEqual([])
})

test('schedules run only what the person has written or approved', async () => {
  const { paths, call, connect } = await openWorkflows()
  // The hour is what tells the revisions apart; 25 serves below as one that no schedule can have.
  const sourceAt = (hour: number) => `schedule: "0 ${hour} * * *"\nnodes: { a: { shell: 'true' } }\n`
  await call('save', { name: 'own', source: sourceAt(1), create: true })
  await expect(call('save', { name: 'own', source: sourceAt(1), create: true })).rejects.toThrow('already')
  const { revision, path } = await call('set_enabled', { name: 'own', enabled: true })

  const onlooker = await connect('onlooker')
  await onlooker.getSnapshot()
  // By then it has heard of what was done before.
  await sleep(1000)
  onlooker.events.length = 0
  // Written past the service, as an editor would do it. The approved text still has hour 1, and so
  // the next run stays at 1 o'clock local time.
  writeFileSync(path, sourceAt(2))
  await vi.waitFor(() => expect(onlooker.events).toMatchObject([{ reason: 'WORKFLOWS_CHANGED' }]), 10_000)
  const edited = await call('get', { name: 'own' })
  expect(edited).toMatchObject({ approval: 'pending', approvedSchedule: '0 1 * * *', attention: true })
  expect(new Date(edited.nextRunAt!).getHours()).toBe(1)
  // `revision` belongs to the text before the edit. Approving or saving with it would pass over a
  // change that the caller has not seen.
  await expect(call('approve', { name: 'own', revision })).rejects.toMatchObject({ name: 'STALE_REVISION' })
  await expect(call('save', { name: 'own', source: '', baseRevision: revision })).rejects.toMatchObject({
    name: 'STALE_REVISION',
  })
  const corrected = `# Corrected by the person\n${sourceAt(2)}`
  // The person saves on top of an edit that is still pending. That must not approve the edit along
  // with their own change, so the approved text remains the one with hour 1.
  await call('save', { name: 'own', source: corrected, baseRevision: edited.revision })
  const waiting = await call('get', { name: 'own' })
  expect(waiting).toMatchObject({ approval: 'pending', approvedSource: sourceAt(1), source: corrected })
  // The `origin` among the arguments marks the call as one that an agent asked for, even though it
  // comes through a client.
  await expect(
    onlooker.workflow('approve', { name: 'own', revision: waiting.revision, origin: 'mcp' }),
  ).rejects.toThrow('Only the user')
  const approved = await call('approve', { name: 'own', revision: waiting.revision })
  expect(approved).toMatchObject({ approval: null, approvedSchedule: '0 2 * * *', enabled: true })

  // Both saves start from the same revision. Whichever comes first changes it, so the other must
  // be refused and cannot overwrite the first.
  const saves = [3, 4].map(hour =>
    call('save', { name: 'own', source: sourceAt(hour), baseRevision: waiting.revision }).then(
      ({ saved }) => saved,
      ({ name }) => name,
    ),
  )
  // Sorting compares as text, where capitals come before small letters, so the order is fixed
  // whichever save wins.
  expect((await Promise.all(saves)).sort()).toEqual(['STALE_REVISION', true])
  expect(await call('save', { name: 'never', source: sourceAt(25), create: true })).toMatchObject({
    saved: false,
    issues: [{ path: 'schedule' }],
  })
  await expect(call('save', { name: '../own', source: sourceAt(1), create: true })).rejects.toThrow('name')
  const unreadable = join(paths.workflows, 'definitions/unreadable.yaml')
  // The owner may write this file but not read it. It has to appear as invalid without keeping the
  // list from showing the others.
  writeFileSync(unreadable, '', { mode: 0o200 })
  expect((await call('list')).workflows).toMatchObject([{ name: 'own', valid: true }, { valid: false }])
  await call('delete', { name: 'own' })
  expect(existsSync(join(paths.workflows, 'definitions/own.yaml'))).toBe(false)
})

test('times that pass while the service is off are run as the workflow says', async () => {
  // Without a zone the time is local, like the hours of the schedules. Only `Date` is faked, so
  // polling and shells still work.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-02T08:30:00') })
  onTestFinished(() => void vi.useRealTimers())
  const { home, paths, call, restart } = await openWorkflows()
  for (const catchup of ['latest', 'none', 'all']) {
    const source = `schedule: '0 * * * *'\ncatchup: ${catchup}\nnodes: { a: { shell: 'echo x >> ${home}/${catchup}' } }`
    await call('save', { name: catchup, source, create: true })
    await call('set_enabled', { name: catchup, enabled: true })
  }
  // Nobody has approved this.
  const edited = join(paths.workflows, 'definitions/latest.yaml')
  // If the schedule ran this text instead of the approved one, `exit 1` would make the run of
  // `latest` fail below.
  writeFileSync(edited, "schedule: '0 * * * *'\nnodes: { a: { shell: exit 1 } }")
  const remind = { remind: { shell: `echo $QUILFEN_PANE_KEY > ${home}/reminded` } }
  const once = await call('once_create', { title: 'Tea', runAt: '2026-03-02T09:15:00', nodes: remind })
  const off = await call('once_create', { title: 'Off', runAt: '2026-03-02T09:16:00', nodes: remind })
  await call('once_cancel', { id: off.id })

  const runsOf = async () => {
    const { runs } = await call('run_list', {})
    return runs.map(run => `${run.workflow || run.title} ${run.trigger} ${run.status}`).sort()
  }
  // From 08:30 to 11:30 the schedule passes 9, 10 and 11 o'clock: `all` makes up for three runs,
  // `latest` for one and `none` for none. The request for 09:15 runs too, but not the cancelled
  // one.
  const missed = ['Tea once success', ...Array(3).fill('all catchup success'), 'latest catchup success']
  await restart(async () => void vi.setSystemTime(new Date('2026-03-02T11:30:00')))
  await vi.waitFor(async () => expect(await runsOf()).toEqual(missed), 15_000)
  expect(await call('once_list')).toMatchObject({
    scheduled: [],
    history: [{ status: 'cancelled' }, { id: once.id, status: 'started', run: { status: 'success' } }],
  })
  expect(readFileSync(join(home, 'reminded'), 'utf8')).toBe('\n')

  await restart(async () => {
    vi.setSystemTime(new Date('2026-03-02T12:00:05'))
    // A sudden end may cut this off, and the records have everything.
    truncateSync(join(paths.workflows, 'runs/index'), 300)
  })
  // Five seconds after 12:00 still count as on time, so `none` runs as well, and the trigger is
  // `schedule` instead of `catchup`.
  const onTime = ['all', 'latest', 'none'].map(name => `${name} schedule success`)
  await vi.waitFor(async () => expect(await runsOf()).toEqual([...missed, ...onTime].sort()), 15_000)

  // A later version may refuse what this one has approved.
  const states = join(paths.state, 'workflows.json')
  await restart(async () => {
    vi.setSystemTime(new Date('2026-03-02T13:00:05'))
    // Leaves node `a` of the approved text empty, which is refused. The schedule in that text can
    // still be read, so a failed run is expected, not silence.
    writeFileSync(states, readFileSync(states, 'utf8').replace(`{ shell: 'echo x >> ${home}/none' }`, '{}'))
  })
  const refused = ['all schedule success', 'latest schedule success', 'none schedule failed']
  await vi.waitFor(
    async () => expect(await runsOf()).toEqual([...missed, ...onTime, ...refused].sort()),
    15_000,
  )

  // The clock goes back by a month, behind all the times already dealt with. The next run must
  // follow the new clock and not wait until March.
  await restart(async () => void vi.setSystemTime(new Date('2026-02-01T12:30:00')))
  const next = new Date('2026-02-01T13:00:00').toISOString()
  await vi.waitFor(async () => expect((await call('get', { name: 'all' })).nextRunAt).toBe(next), 15_000)
})

test('a clock that was ahead for a while costs no run', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  const { call, run, restart } = await openWorkflows()
  const { id } = await run('own', 'nodes: { a: { shell: true } }')
  // Ten years ahead, the finished run looks long outdated. `list` waits for the records, so the
  // service has surely read them under the wrong date before the clock is set back.
  await restart(async () => void vi.setSystemTime(Date.now() + 10 * 365 * 24 * 60 * 60_000))
  await call('list')
  await restart(async () => void vi.setSystemTime(Date.now() - 10 * 365 * 24 * 60 * 60_000))
  expect(await call('run_get', { runId: id })).toMatchObject({ status: 'success' })
})

test('a service whose workflows cannot be opened keeps all the rest over its end', async () => {
  const service = await startTestService()
  // The path exists, so the service tries to open the workflows at its start and fails. Calls must
  // report that error, and the tab must survive the next restart, which needs a closing that gets
  // past the failure.
  writeFileSync(service.paths.workflows, 'A file in the place of the folder')
  await service.restart()
  const client = await service.connect('a')
  await expect(client.workflow('list')).rejects.toThrow('ENOTDIR')
  const { id } = await client.createTemporaryTab()
  await service.restart()
  const { temporaryTabs } = await (await service.connect('a')).getSnapshot()
  expect(temporaryTabs.map(tab => tab.id)).toEqual([id])
})
