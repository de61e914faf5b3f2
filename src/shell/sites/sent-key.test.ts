/*
 * Checks, as on a Mac, that a held key typed again edits like the same key sent directly.
 */
import { expect, test, vi } from 'vitest'
import { sentKey, typedAgain } from './sent-key'

const [OPTION, CONTROL, COMMAND, SHIFT] = [1, 2, 4, 8]

test.each([
  ['a', COMMAND, { commands: ['selectAll'] }],
  ['z', COMMAND | SHIFT, { commands: ['redo'] }],
  ['a', CONTROL, { type: 'rawKeyDown' }],
  ['@', OPTION, { type: 'keyDown', text: '@' }],
])(
  'on a Mac, %s with modifiers %i does when it is sent what it does when it is pressed',
  (key, modifiers, sent) => {
    // Takes effect after the import because both functions read the platform at each call.
    vi.spyOn(process, 'platform', 'get').mockReturnValue('darwin')
    const held = {
      type: 'keydown',
      key,
      code: '',
      keyCode: 0,
      location: 0,
      modifiers,
      repeat: false,
      time: 0,
      isForSite: false,
    } as const
    const { commands, type, text } = typedAgain(held)
    expect({ commands, type, text }).toMatchObject(sent)
    // Both are undefined in the last two rows, which lack Command.
    expect(sentKey({ type: 'keyDown', key, modifiers }).commands).toEqual(commands)
  },
)
