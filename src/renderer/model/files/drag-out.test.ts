/*
 * Drives `dragEntries` with made-up drags, and checks whether the dragged paths still count after
 * a change of machine, and whether a drop starts the copying of remote entries. The second test
 * plays the desktop's events by hand, since the decision rests on their order and places.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { ownDraggedPaths } from '../../kit/drags/dragged-paths'
import { shell } from '../state/shell-store'
import { dragEntries } from './drag-out'

type Place = [x: number, y: number]

afterEach(() => vi.unstubAllGlobals())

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

// As a real desktop tells them to a window that is 1080 wide and 700 high.
test.each<[string, last: Place | undefined, end: Place, isCopied: boolean]>([
  ['ends beside the window', [1000, 350], [1180, 410], true],
  ['is quick and begins only there', undefined, [1180, 410], true],
  ["ends in another program's window above", [600, 330], [400, 340], true],
  ['is cancelled inside', [600, 330], [600, 330], false],
  ['is a slip', undefined, [605, 330], false],
])('a remote file is copied for other programs only outside: the drag %s', (_, last, end, isCopied) => {
  const desktop = new EventTarget()
  // A null `relatedTarget` makes a `dragleave` count as having left the window.
  const tell = (type: string, [screenX, screenY]: Place) =>
    desktop.dispatchEvent(Object.assign(new Event(type), { screenX, screenY, relatedTarget: null }))
  // Never settles, so a copy is begun but no toast follows.
  const prepareFilesDrag = vi.fn(() => new Promise<string[]>(() => {}))
  vi.stubGlobal('quilfen', { holdDraggedPaths: async () => {}, prepareFilesDrag })
  vi.stubGlobal('addEventListener', desktop.addEventListener.bind(desktop))
  for (const [name, value] of Object.entries({ screenX: 0, screenY: 0, outerWidth: 1080, outerHeight: 700 }))
    vi.stubGlobal(name, value)
  shell.setState({ activeConnectionId: 'server' })

  // Nothing was pressed before, so the drag has no files to take along.
  dragEntries({ setData() {} } as unknown as DataTransfer, { paths: ['/data'], version: 1 }, '')
  if (last) tell('dragover', last)
  // This place is not kept, as the distance counts from the last `dragover`. From [600, 330] to
  // [400, 340] it is about 200 pixels, more than 20, so that drop counts although it lies within
  // the window's box.
  if (last) tell('dragleave', [0, 0])
  tell('dragend', end)
  expect(prepareFilesDrag.mock.calls).toHaveLength(isCopied ? 1 : 0)
})
