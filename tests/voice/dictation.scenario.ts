/*
 * Dictates into a terminal of the launched application, with a sound file as the microphone and a
 * local hub as the source of the model. The recognized text is typed to a cat that writes its
 * lines into the file said, which the tests poll. Their order matters: the first downloads the
 * model, the second starts that cat, the saved language and vocabulary stay in force, and the last
 * deletes the model. The restart also clears away the functions that the test before it has
 * replaced in the page.
 */
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { DrivenApp } from '../driver'
import { connectedWindow } from '../driver/connected-window'
import type { DrivenWindow } from '../driver/driven-window'
import { launchApp } from '../launch-app'
import { makeSound } from '../previews/make-sound'
import { startModelHub } from './model-hub'

let hub: Awaited<ReturnType<typeof startModelHub>>
let app: DrivenApp
let window: DrivenWindow

beforeAll(async () => {
  // Started before the application, which gets the address of the proxy in its environment at
  // launch.
  hub = await startModelHub()
  app = await launchApp({
    variables: hub.variables,
    prepare: home => writeFileSync(join(home, 'speech.wav'), makeSound(2)),
    chromiumFlags: [
      '--ignore-certificate-errors',
      '--use-fake-device-for-media-stream',
      '--use-file-for-fake-audio-capture=speech.wav',
    ],
  })
  window = await connectedWindow(app)
})
afterAll(() => hub.stop())

async function openSettings(): Promise<void> {
  await window.press('Meta+Comma')
  await window.click('.dialog-tabs button', 'Transcribe')
}

/** Compiling the speech runtime takes a processor for a second, and this machine may have many others to serve. */
async function modelLoaded(selector: string, text: string): Promise<void> {
  const shown = () => window.evaluate(`document.querySelector('${selector}').textContent`)
  await expect.poll(shown, { timeout: 40_000 }).toContain(text)
}

async function startRecording(): Promise<void> {
  // Waits for the first full second, so that there is sound to recognize when the recording ends.
  await window.press('Meta+KeyE')
  await window.waitFor('.transcription.is-recording', '0:01')
}

async function dictate(): Promise<void> {
  await startRecording()
  // Held down rather than tapped: the key ends the recording, and nothing of it may send the line
  // in the terminal.
  await window.hold('Enter')
  await window.waitForGone('.transcription')
}

/** Shows what has been typed in lines of its own, and what only stands there, not at all. */
const said = () => {
  const path = join(app.home, 'said')
  return existsSync(path) ? readFileSync(path, 'utf8') : ''
}

test('without the model or a terminal, the notice says what is missing', async () => {
  await window.press('Meta+KeyE')
  await window.waitFor('.transcription', 'Download Whisper Small in Settings › Transcribe first.')
  await window.press('Escape')
  await window.waitForGone('.transcription')

  await openSettings()
  const config = hub.files['config.json']!
  // The hub answers from this same object, so the change works at once. Without its first byte,
  // the opening brace, the file is no JSON and the download fails; the whole file is put back for
  // the second try.
  hub.files['config.json'] = config.subarray(1)
  await window.click('[aria-label="Download transcription model"]')
  await window.waitFor('.modal-error')
  hub.files['config.json'] = config
  await window.click('[aria-label="Download transcription model"]')
  await modelLoaded('[data-setting-id="transcribe.model"]', 'Loaded and ready')
  await window.press('Escape')
  await window.press('Meta+KeyE')
  await window.waitFor('.system-toast', 'Open a terminal before starting transcription.')
  await window.press('Escape')
})

async function openTerminal(): Promise<void> {
  await window.click('.rail-nav-item', 'New terminal')
  await window.waitFor('.terminal-native-input:focus')
}

test('speech whose terminal has gone waits for another one', async () => {
  await openTerminal()
  await startRecording()
  // Closes the terminal in the middle of the recording, so the speech has nowhere to go when Enter
  // ends it.
  await window.press('Meta+KeyW')
  await window.waitForGone('.terminal-native-input')
  await window.press('Enter')
  await window.waitFor('.transcription.is-error', 'Open a terminal before starting transcription.')
  await openTerminal()
  await window.type('cat > said\n')
  await window.click('.transcription [aria-label="Insert"]')
  await window.waitForGone('.transcription')
  // cat gets its input line by line, so the speech shows up in the file only with this newline.
  await window.type('.\n')
  await expect.poll(said).toBe('hallo world.\n')
})

test('speech is typed in its language, with the vocabulary, and left to the user to send', async () => {
  await openSettings()
  await window.click('[data-setting-id="transcribe.language"] button')
  await window.click('[role="option"]', 'English')
  await window.click('.primary-button', 'Save')
  await window.waitForGone('dialog')
  await dictate()
  await openSettings()
  await window.click('[data-setting-id="transcribe.vocabulary"] textarea')
  await window.type('Quillfen')
  await window.click('.primary-button', 'Save')
  await window.waitForGone('dialog')
  await dictate()
  await window.press('Enter')
  // Neither dictation ends its line, so "hello world" and "Quillfen world" stand side by side
  // until Enter is pressed. The vocabulary is what turns the first word into Quillfen.
  await expect.poll(said).toBe('hallo world.\nhello worldQuillfen world\n')
})

test('a cancelled dictation types nothing, and its keys reach nobody else', async () => {
  await startRecording()
  await window.press('Enter')
  // The first dictation is cancelled after its recording has ended, the second further down while
  // it is still recording.
  await window.press('Escape')
  await startRecording()
  await window.hold('Escape')
  await dictate()
  await window.press('Enter')
  // The last line begins with the words of the third dictation, so neither text of the cancelled
  // ones nor an Escape came before them.
  await expect.poll(said).toMatch(/\nQuillfen world\n$/)
})

test('a recording that cannot begin closes the microphone', async () => {
  // Keeps the opened stream where the test can look at it, and makes the recorder fail after the
  // microphone is already open.
  await window.evaluate(`{
    const { mediaDevices } = navigator
    const open = mediaDevices.getUserMedia.bind(mediaDevices)
    mediaDevices.getUserMedia = async wish => (globalThis.microphone = await open(wish))
    MediaRecorder.prototype.start = () => { throw new Error('No encoder.') }
  }`)
  await window.press('Meta+KeyE')
  await window.waitFor('.transcription.is-error', 'No encoder.')
  expect(await window.evaluate('microphone.active')).toBe(false)
  await window.press('Escape')
})

test('the model is loaded from this computer after a restart, and Enter meanwhile is the terminal’s', async () => {
  // Empties the list, so that the check at the end sees only what was asked for after the restart.
  hub.takeAsked()
  window = await app.restart()
  await window.waitFor('.terminal-native-input:focus')
  // Holds the request for the microphone until answer() is called, so no recording can begin while
  // the line is typed.
  await window.evaluate(`{
    const { requestMicrophoneAccess } = quilfen
    quilfen.requestMicrophoneAccess = () =>
      new Promise(answer => { globalThis.answer = answer }).then(requestMicrophoneAccess)
  }`)
  await window.press('Meta+KeyE')
  await window.waitFor('.transcription', 'Loading speech model…')
  await window.type('typed\n')
  // The cat from before the restart still runs, and it got the line together with its Enter.
  await expect.poll(said).toMatch(/\ntyped\n$/)
  await window.evaluate('answer()')
  await modelLoaded('.transcription', '/ 10:00')

  // Moves the page's clock on by 600,000 ms, the ten minutes of the limit, so the recording ends
  // without a key.
  await window.evaluate(`{
    const now = performance.now.bind(performance)
    performance.now = () => now() + 600_000
  }`)
  await window.waitForGone('.transcription')
  await window.press('Enter')
  await expect.poll(said).toMatch(/\nQuillfen world\n$/)
  expect(hub.takeAsked()).toEqual([])
})

test.each([
  ['NotAllowedError', 'Microphone access is blocked.'],
  ['NotFoundError', 'No microphone was found.'],
])('%s is told in words', async (name, words) => {
  // Access is granted here, so the error comes from opening the microphone. Its message is empty,
  // and the words have to be chosen by its name.
  await window.evaluate(`quilfen.requestMicrophoneAccess = async () => true
    navigator.mediaDevices.getUserMedia = async () => { throw new DOMException('', '${name}') }`)
  await window.press('Meta+KeyE')
  await window.waitFor('.transcription.is-error', words)
  await window.press('Escape')
})

test('a deleted model leaves nothing behind', async () => {
  await openSettings()
  await window.click('[aria-label="Delete transcription model"]')
  await window.waitFor('[data-setting-id="transcribe.model"]', 'Not downloaded')
  // Opening a cache creates it if it is not there, so a cache that was removed altogether counts 0
  // as well.
  const left = `caches.open('transformers-cache').then(cache => cache.keys()).then(keys => keys.length)`
  expect(await window.evaluate(left)).toBe(0)
})
