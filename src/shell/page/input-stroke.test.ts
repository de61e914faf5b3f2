/*
 * Checks which strokes a key press counts as, with a small class in place of the browser's
 * keyboard event. The globals are stubbed before the import, because the module reads the platform
 * while it loads.
 */
import { expect, test, vi } from 'vitest'

class Press {
  readonly target = null

  constructor(
    readonly key: string,
    readonly code: string,
    readonly shiftKey = false,
  ) {}

  readonly ctrlKey = true
}

test('a sign counts wherever a keyboard has it, and letters stand for Command in menus alone', async () => {
  vi.stubGlobal('navigator', { platform: 'Linux x86_64' })
  vi.stubGlobal('KeyboardEvent', Press)
  vi.stubGlobal('Element', class {})
  const { inputStrokes, menuStrokes } = await import('./input-stroke')
  const strokes = (...words: ConstructorParameters<typeof Press>) => {
    const press = new Press(...words) as unknown as Event
    return [inputStrokes(press), menuStrokes(press)]
  }
  // One stroke comes from the key's place, the other from the sign typed.
  const onGermanKeyboard = ['ctrl+/', 'ctrl+-']
  expect(strokes('-', 'Slash')).toEqual([onGermanKeyboard, onGermanKeyboard])
  expect(strokes('+', 'Equal', true)[0]).toContain('ctrl++')
  expect(strokes('w', 'KeyW')).toEqual([['ctrl+w'], ['ctrl+w', 'meta+w']])
  // A name of several characters is no letter, so no Command stroke is added.
  expect(strokes('F11', 'F11')[1]).toEqual(['ctrl+f11'])
})
