// Measures what the recognition of ten minutes of speech does to a terminal's echo, with the tests' stand-in for the
// speech model: node tests/benchmarks/voice.mjs. Compare only figures of one run.
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { build } from '../../scripts/build.mjs'
import { root } from '../../scripts/root.mjs'
import { buildProgram, finish, measureEcho, note, terminalInPage } from './bench.mjs'

await build()
const { startApp } = await import(await buildProgram('tests/driver.ts'))
const { connectedWindow } = await import(await buildProgram('tests/driver/connected-window.ts'))
const { startModelHub } = await import(await buildProgram('tests/voice/model-hub.ts'))
/**
 * The hub has to run before the application, which gets the hub's variables when it starts.
 */
const hub = await startModelHub()
const app = await startApp({
  program: join(root, 'dist/app/core/start.js'),
  variables: hub.variables,
  chromiumFlags: ['--ignore-certificate-errors', '--use-fake-device-for-media-stream'],
})
try {
  const window = await connectedWindow(app)
  await window.click('.rail-nav-item', 'New terminal')
  await window.waitFor('.terminal-native-input:focus')
  const terminal = await terminalInPage(window, '(await quilfen.getSnapshot()).temporaryTabs[0]')
  await measureEcho('echo when quiet', terminal)

  await window.press('Meta+Comma')
  await window.click('.dialog-tabs button', 'Transcribe')
  await window.click('[aria-label="Download transcription model"]')
  await window.waitFor('[data-setting-id="transcribe.model"]', 'Loaded and ready')
  await window.press('Escape')
  await window.press('Meta+KeyE')
  // A second of real recording from the fake microphone has to exist before Enter can end it.
  await window.waitFor('.transcription.is-recording', '0:01')
  // Whatever was recorded, decoding now yields ten minutes: 16,000 samples a second × 600 seconds
  // are 9.6 million samples of a sine wave. This has to be in place before Enter starts the
  // recognition.
  await window.evaluate(`{
    const speech = new AudioBuffer({ length: 16_000 * 600, sampleRate: 16_000 })
    speech.copyToChannel(Float32Array.from({ length: speech.length }, (_, at) => Math.sin(at / 5)), 0)
    OfflineAudioContext.prototype.decodeAudioData = async () => speech
  }`)
  const start = performance.now()
  await window.press('Enter')
  let isWorking = true
  // The recognition counts as finished when its panel has left the window. That also ends the
  // typing, through the flag which measureEcho reads.
  const followWork = async () => {
    while (await window.evaluate(`document.querySelector('.transcription') !== null`)) await sleep(200)
    isWorking = false
  }
  // Both have to run together. The figure for the recognition includes up to 200 ms of polling and
  // the last key that is measured.
  await Promise.all([followWork(), measureEcho('echo during recognition', terminal, () => isWorking)])
  note('recognition, s', (performance.now() - start) / 1000)
} finally {
  await app.stop()
  hub.stop()
}
await finish()
