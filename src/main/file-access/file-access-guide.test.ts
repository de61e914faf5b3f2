import { chmodSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import { appDataGuideBounds } from '../../domain/file-access/guide-bounds'
import type { Caller } from '../../shell/channel'
import { AppOnboardingStore } from '../preferences/onboarding-store'
import { standInWindow } from '../testing/stand-in-window'
import { FileAccessGuide } from './file-access-guide'

/**
 * Vitest moves `vi.mock` above the imports, so what the factories use has to be hoisted with them.
 */
const shell = vi.hoisted(() => ({
  drag: (_from: Caller): unknown => undefined,
  opened: [] as unknown[],
  pushed: [] as unknown[],
  revealed: [] as string[],
  guide: undefined as unknown,
}))
vi.mock('../../shell/channel', () => ({
  // Keeps the guide's drag listener, so that a test can call it as any window.
  hear: (_channel: string, work: typeof shell.drag) => {
    shell.drag = work
  },
  push: (windowId: number, { name }: { name: string }) => shell.pushed.push([windowId, name]),
}))
vi.mock('../../shell/desktop', () => ({
  displays: async () => [{ workArea: { x: 0, y: 0, width: 1440, height: 900 } }],
  reveal: async (path: string) => shell.revealed.push(path),
}))
vi.mock('../../shell/windows', () => ({
  openWindow: async (options: unknown) => {
    shell.opened.push(options)
    return shell.guide
  },
}))

const folder = mkdtempSync(join(tmpdir(), 'quillfen-guide-'))
const opener = join(folder, 'open')
const log = join(folder, 'log')
/**
 * Each run of the script appends one line, and splitting gives one piece more than there are line
 * ends.
 */
const settingsOpened = () => readFileSync(log, 'utf8').split('\n').length - 1
afterAll(() => rmSync(folder, { recursive: true }))

// Written anew each time, because one test replaces the script with a failing one. The lists are
// emptied in place, as the mocks go on using the same arrays.
beforeEach(() => {
  writeFileSync(opener, `#!/bin/sh\necho "$@" >> ${log}\n`)
  chmodSync(opener, 0o755)
  writeFileSync(log, '')
  for (const list of [shell.opened, shell.pushed, shell.revealed]) list.length = 0
})

/**
 * Each call has an onboarding file of its own, so a dismissal does not carry over to the next
 * test.
 */
function openApplication(platform = 'darwin') {
  const [main, other, guide] = [standInWindow(1), standInWindow(2), standInWindow(3)]
  shell.guide = guide.caller.window
  const onboarding = new AppOnboardingStore(join(folder, `${crypto.randomUUID()}.json`))
  const { handlers } = new FileAccessGuide(onboarding, { platform, opener })
  const isDismissed = () => onboarding.read().macOSAppDataAccessPromptDismissed
  return { main, other, guide, handlers, isDismissed }
}

test('the guide stands beside the settings in place of the window that has opened it', async () => {
  const { main, other, guide, handlers, isDismissed } = openApplication()
  // Both requests start before either has ended, yet only one guide may open, and only the first
  // window is minimised.
  const opening = [main, other].map(({ caller }) => handlers.openLocalAppDataAccessSettings(caller))
  await Promise.all(opening)
  expect(shell.opened).toMatchObject([{ role: 'guide', box: { x: 276, y: 285, width: 430, height: 330 } }])
  expect(main.caller.window.state.minimised).toBe(true)

  await handlers.reopenLocalAppDataAccessSettings(guide.caller)
  // Two openings and one reopening: each request opens the settings, even when the guide is
  // already there.
  expect(settingsOpened()).toBe(3)
  expect(shell.opened).toHaveLength(1)
  expect(other.caller.window.state.minimised).toBe(false)

  // A main window can neither drag for the guide nor finish it.
  await shell.drag(main.caller)
  await handlers.finishLocalAppDataAccessGuide(main.caller, true)
  // This handler throws at once instead of returning a rejected promise, hence the function around
  // it.
  expect(() => handlers.reopenLocalAppDataAccessSettings(main.caller)).toThrow('guide is unavailable')
  expect([shell.revealed, shell.pushed, isDismissed()]).toEqual([[], [], false])

  await shell.drag(guide.caller)
  expect(shell.revealed).toHaveLength(1)
  // Only the boolean `true` dismisses the prompt. With the text "true" the guide still ends and
  // window 1, which opened it, is told and restored.
  await handlers.finishLocalAppDataAccessGuide(guide.caller, 'true')
  expect(isDismissed()).toBe(false)
  expect(shell.pushed).toEqual([[1, 'privacy:app-data-guide-closed']])
  expect(main.caller.window.state.minimised).toBe(false)
})

test('whoever has finished the guide is not asked again', async () => {
  const { main, guide, handlers, isDismissed } = openApplication()
  await handlers.openLocalAppDataAccessSettings(main.caller)
  await handlers.finishLocalAppDataAccessGuide(guide.caller, true)
  expect([isDismissed(), guide.caller.window.state.open]).toEqual([true, false])
})

test('settings that do not open bring the window back', async () => {
  const { main, guide, handlers } = openApplication()
  writeFileSync(opener, '#!/bin/sh\necho "No such application."; exit 1\n')
  // The error carries what the script printed before it failed.
  await expect(handlers.openLocalAppDataAccessSettings(main.caller)).rejects.toThrow('No such application.')
  expect([guide.caller.window.state.open, main.caller.window.state.minimised]).toEqual([false, false])
})

test('on a small screen the guide stays inside', () => {
  // A margin of 24 stays on every side: 400 - 2 × 24 = 352 wide and 300 - 2 × 24 = 252 high,
  // instead of the usual 430 by 330.
  const box = appDataGuideBounds({ x: 100, y: 50, width: 400, height: 300 })
  expect(box).toEqual({ x: 124, y: 74, width: 352, height: 252 })
})
