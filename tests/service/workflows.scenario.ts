/*
 * Runs a workflow whose single step writes down its process numbers, tries the tool and then
 * sleeps. The service is killed in the meantime, and the step must end with it. Once installed
 * again, the service has to report the run as interrupted.
 */
import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import type { CallWorkflow } from '../../src/domain/workflows/workflow-operations'
import { isProcessRunning } from '../../src/service/keeper/programs/foreground-process'
import { installService } from './installed-service'

test('a step can notify and nothing else, and ends with a service that is killed', async () => {
  const { home, connect, installAgain } = await installService()
  let client = await connect('a')
  // Reads client at each call, so after the second connect it speaks to the new service.
  const call: CallWorkflow = (action, ...given) => client.workflow(action, given[0])
  const source = `nodes:
  a:
    shell: |
      echo "$PPID $$ $QUILFEN_PANE_ID$QUILFEN_PANE_KEY" > ${home}/step
      setsid sh -c 'echo $$ > ${home}/detached; exec sleep 60' &
      quilfen notify Half 'There is **more**.'
      quilfen pane list
      echo asked
      sleep 60
`
  await call('save', { name: 'long', source, create: true })
  const { id: runId } = await call('run_start', { name: 'long' })
  const log = async () => (await call('run_logs', { runId, node: 'a' })).text
  // The last word shows that the step went on after it was refused the list of panes.
  await expect.poll(log).toMatch(/\n.*step .*notify.*\nasked\n$/)
  expect(await client.listNotifications()).toMatchObject([
    { title: 'Half', source: 'workflow:long', target: { kind: 'workflowRun', runId } },
  ])

  expect(existsSync(join(home, 'detached'))).toBe(true)
  // The step file holds its parent, which is the service, and itself; the other file holds the
  // detached process. Had the step been given a pane or a key, a further entry would break the
  // count of two.
  const [service, ...started] = ['step', 'detached'].flatMap(name =>
    readFileSync(join(home, name), 'utf8').trim().split(' ').map(Number),
  )
  expect(started).toHaveLength(2)
  process.kill(service!, 'SIGKILL')
  for (const id of started) await expect.poll(() => isProcessRunning(id)).toBe(false)
  await installAgain()
  client = await connect('a')
  await expect.poll(async () => (await call('run_get', { runId })).status).toBe('interrupted')
})
