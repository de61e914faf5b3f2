import { expect, test, vi } from 'vitest'
import { ownDraggedPaths } from '../../kit/drags/dragged-paths'
import { shell } from '../state/shell-store'
import { dragEntries } from './drag-out'

test('what is dragged while the window turns to another machine means none of its files', () => {
  vi.stubGlobal('quilfen', { holdDraggedPaths: async () => {} })
  const texts = new Map<string, string>()
  const drag = {
    setData: (type: string, text: string) => texts.set(type, text),
    getData: (type: string) => texts.get(type) ?? '',
  } as unknown as DataTransfer
  dragEntries(drag, { paths: ['/data'], version: 1 }, '')
  expect(ownDraggedPaths(drag)).toEqual(['/data'])
  shell.setState({ activeConnectionId: 'another' })
  expect(ownDraggedPaths(drag)).toEqual([])
})
