/*
 * Lets a save fail while another machine comes into view, and checks that the failure is passed
 * on.
 */
import { expect, test, vi } from 'vitest'
import { shell } from '../../../model/state/shell-store'
import { saveDefinition } from './save-definition'

test('a definition that its machine has not taken goes to no other one that is shown by then', async () => {
  const asked: string[] = []
  const workflow = async (action: string) => {
    asked.push(action)
    shell.setState({ activeConnectionId: 'another' })
    throw new Error('The machine is busy.')
  }
  vi.stubGlobal('quilfen', { workflow })
  const copy = { source: 'nodes: { a: { shell: ls } }', baseRevision: 'r' }
  await expect(saveDefinition('nightly', copy, 'place')).rejects.toThrow('The machine is busy.')
  // A list, or a second save that creates the workflow, would have gone to the other machine.
  expect(asked).toEqual(['save'])
})
