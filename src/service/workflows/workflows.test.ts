import { expect, test } from 'vitest'
import type { CallWorkflow } from '../../domain/workflows/workflow-operations'
import type { WorkflowRun } from '../../domain/workflows/workflow-records'
import { startTestService, type TestClient } from '../testing/test-service'

function callsOf(client: TestClient): CallWorkflow {
  return async (action, ...given) =>
    JSON.parse(await client.workflow(action, JSON.stringify({ ...given[0], origin: 'ui' })))
}

async function openWorkflows() {
  const service = await startTestService()
  const call = callsOf(await service.connect('a'))
  const untilEnded = async (runId: string): Promise<WorkflowRun> => {
    await expect
      .poll(async () => (await call('run_get', { runId })).finishedAt, { timeout: 20_000 })
      .toBeTruthy()
    return call('run_get', { runId })
  }
  return { service, call, untilEnded }
}

test('steps pass data on', async () => {
  const { call, untilEnded } = await openWorkflows()
  const source = `
nodes:
  first:
    shell: |
      echo '{"a": [1, "x"]}' > $QUILLFEN_OUTPUT
  second:
    needs: first
    shell: echo "got \${{ inputs.first }}"
  third:
    needs: second
    shell: { interpreter: node, run: 'console.log(\${{ inputs.second }})' }
  fourth:
    needs: third
    shell: { interpreter: python3, run: 'print("\${{ inputs.third }}")' }
`
  expect(await call('save', { name: 'data', source, create: true })).toEqual({ saved: true, issues: [] })
  const { id } = await call('run_start', { name: 'data' })
  const run = await untilEnded(id)
  console.log(JSON.stringify(run, null, 1))
  for (const node of ['first', 'second', 'third', 'fourth'])
    console.log(await call('run_logs', { runId: id, node }), await call('run_output', { runId: id, node }))
  expect(run.status).toBe('success')
})
