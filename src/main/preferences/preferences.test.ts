import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { DEFAULT_APP_PREFERENCES } from '../../domain/preferences/app-preferences'
import { i18n, setLanguage } from '../../locales/i18n'
import type { Caller } from '../../shell/channel'
import { prepareLanguage } from './language-onboarding'
import { AppOnboardingStore } from './onboarding-store'
import { preferenceRequests } from './preference-requests'
import { AppPreferenceStore } from './preference-store'

const told = vi.hoisted(() => [] as unknown[])
vi.mock('../../shell/channel', () => ({
  preset: (values: unknown) => told.push(['preset', values]),
  push: (windowId: number, { name }: { name: string }, value: { language: string }) =>
    told.push([windowId, name, value.language ?? value]),
}))
vi.mock('../../shell/windows', () => ({
  setScheme: (scheme: string) => told.push(['scheme', scheme]),
  windows: (role: string) =>
    (role === 'main' ? [1, 2] : []).map(windowId => ({
      windowId,
      scale: (factor: number) => told.push([windowId, 'scale', factor]),
    })),
}))

const folder = mkdtempSync(join(tmpdir(), 'preferences-'))
const preferencesFile = join(folder, 'preferences.json')
const onboardingFile = join(folder, 'onboarding.json')
const preferences = new AppPreferenceStore(preferencesFile)
const onboarding = new AppOnboardingStore(onboardingFile)
const requests = preferenceRequests(preferences, onboarding)
const caller = { windowId: 1 } as Caller

beforeEach(() => {
  setLanguage('en')
  told.length = 0
})
afterEach(() => {
  rmSync(preferencesFile, { force: true })
  rmSync(onboardingFile, { force: true })
})

test('a new installation is asked for its language at every start until it has answered', async () => {
  await prepareLanguage(preferences, onboarding)
  await prepareLanguage(preferences, onboarding)
  expect(requests.getLanguageOnboarding().pending).toBe(true)
  expect(preferences.exists()).toBe(false)

  await expect(requests.chooseLanguage(caller, 'zh-hans')).rejects.toThrow('Language is invalid.')
  expect(requests.getLanguageOnboarding().pending).toBe(true)

  expect((await requests.chooseLanguage(caller, 'de')).language).toBe('de')
  setLanguage('en')
  await prepareLanguage(preferences, onboarding)
  expect(requests.getLanguageOnboarding().pending).toBe(false)
  expect(i18n.language).toBe('de')
})

test.each([
  [preferencesFile, '{}'],
  [preferencesFile, 'damaged'],
  [onboardingFile, '{"productGuideCompleted":true}'],
])('an installation that has %s with %s is never asked', async (file, text) => {
  writeFileSync(file, text)
  await prepareLanguage(preferences, onboarding)
  expect(requests.getLanguageOnboarding().pending).toBe(false)
})

test('one window at a time may show the tour, until somebody has completed it', () => {
  const [first, second] = [1, 2].map(windowId => ({ windowId, window: { state: { open: true } } }) as Caller)
  const claims = () => [first!, second!].map(requests.claimProductGuide)
  expect([claims(), claims()]).toEqual([
    [true, false],
    [true, false],
  ])
  Object.assign(first!.window.state, { open: false })
  expect(requests.claimProductGuide(second!)).toBe(true)
  requests.completeProductGuide()
  expect(requests.claimProductGuide(second!)).toBe(false)
})

test('a change reaches every window, the language before the record that carries it', async () => {
  const changed = { ...DEFAULT_APP_PREFERENCES, language: 'de', colorTheme: 'dark', appScale: 1.1 }
  expect(await requests.setAppPreferences(caller, changed)).toEqual(changed)
  expect(told).toEqual([
    ['scheme', 'dark'],
    ['preset', { preferences: changed }],
    [1, 'scale', 1.1],
    [2, 'scale', 1.1],
    ['preset', { language: 'de' }],
    [1, 'i18n:language-changed', 'de'],
    [2, 'i18n:language-changed', 'de'],
    [1, 'preferences:changed', 'de'],
    [2, 'preferences:changed', 'de'],
  ])
  expect(requests.getAppPreferences()).toEqual(changed)
})

test('windows that change different things at once undo nothing of each other', async () => {
  await Promise.all([
    requests.setAppPreferences(caller, { appScale: 1.2, keybindings: { 'new-tab': 'Meta+J' } }),
    requests.setAppPreferences(caller, { keybindings: { 'close-tab': 'Meta+K' } }),
  ])
  expect(preferences.read()).toMatchObject({
    appScale: 1.2,
    keybindings: { 'new-tab': 'Meta+J', 'close-tab': 'Meta+K' },
  })
})

test('of two overlapping changes the later one stays', async () => {
  const changes = (['de', 'en'] as const).map(language =>
    requests.setAppPreferences(caller, { ...DEFAULT_APP_PREFERENCES, language }),
  )
  await Promise.all(changes)
  expect(i18n.language).toBe('en')
  expect(told.filter(entry => Array.isArray(entry) && entry[1] === 'preferences:changed')).toEqual([
    [1, 'preferences:changed', 'en'],
    [2, 'preferences:changed', 'en'],
  ])
})

test('a file that cannot be read is set aside before a save replaces it', () => {
  writeFileSync(preferencesFile, '{"appScale": 1.2,')
  preferences.write(DEFAULT_APP_PREFERENCES)
  preferences.write(DEFAULT_APP_PREFERENCES)
  const folder = dirname(preferencesFile)
  const aside = readdirSync(folder).filter(name => name.includes('.unreadable-'))
  expect(aside.map(name => readFileSync(join(folder, name), 'utf8'))).toEqual(['{"appScale": 1.2,'])
})

test('a refused record changes neither the file nor any window', async () => {
  preferences.write({ ...DEFAULT_APP_PREFERENCES, appScale: 1.2 })
  const before = readFileSync(preferencesFile, 'utf8')
  const keybindings = { ...DEFAULT_APP_PREFERENCES.keybindings, settings: 'Meta+T' }
  await expect(
    requests.setAppPreferences(caller, { ...DEFAULT_APP_PREFERENCES, keybindings }),
  ).rejects.toThrow('Keyboard shortcuts must be unique.')
  await expect(
    requests.setAppPreferences(caller, { ...DEFAULT_APP_PREFERENCES, browserHomepage: 'ftp://example.org' }),
  ).rejects.toThrow('Browser homepage must use HTTP or HTTPS.')
  expect(readFileSync(preferencesFile, 'utf8')).toBe(before)
  expect(told).toEqual([])
})

test('agents’ commands come back as submitted and are not kept', () => {
  const submitted = {
    ...DEFAULT_APP_PREFERENCES,
    agentResumeCommands: { ...DEFAULT_APP_PREFERENCES.agentResumeCommands, gemini: ' gemini --fast ' },
  }
  expect(preferences.write(submitted).agentResumeCommands.gemini).toBe('gemini --fast')
  expect(preferences.read()).toEqual(DEFAULT_APP_PREFERENCES)
})
