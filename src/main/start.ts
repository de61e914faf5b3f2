import { closeSync } from 'node:fs'
import { homedir } from 'node:os'
import { join } from 'node:path'
import { errorMessage } from '../domain/error-message'
import { nameProcess } from '../infrastructure/name-process'
import { nameTimeZone } from '../infrastructure/name-time-zone'
import { claim } from '../shell/claim'
import { applicationDataFolder } from '../shell/computer'
import { absoluteWords } from './open-requests/command-words'

/** The first steps of a start. Chromium takes a while to come up, and whatever they do without is loaded meanwhile. */
async function start(): Promise<void> {
  const dataFolder = join(applicationDataFolder(), 'Quilfen Terminal')
  const pages = join(import.meta.dirname, '../pages')
  const words = absoluteWords(process.argv.slice(2), process.cwd(), process.env.PWD)
  const outcome = await claim(dataFolder, words)
  if (outcome === 'taken') process.exit(0)
  if (outcome === 'elsewhere') {
    const { tellOpenElsewhere } = await import('./tell-open-elsewhere')
    await tellOpenElsewhere(dataFolder, pages)
    process.exit(1)
  }
  // The folder may be anybody's, or on a drive to be removed. What is started from here would load programs from it where
  // a profile leaves an empty place in its lists, and keep it busy.
  process.chdir(homedir())
  // The proxy, for which Chromium waits, comes up meanwhile.
  const { launchChromium } = await import('./launch-chromium')
  await launchChromium(dataFolder, pages)

  const { runApplication } = await import('./run-application')
  await runApplication(dataFolder, pages, words)
}

// Many projects have a start.js, and the further words may name one. Its user ends what runs there by such names.
nameProcess('quillfen', import.meta.dirname)
nameTimeZone()
// The loader of this module has started the threads. Programs that are started from here get their own number.
delete process.env.UV_THREADPOOL_SIZE
// One fault must not cost the user every window.
process.on('uncaughtException', error => console.error('Unexpected:', error))
// The terminal that started the application may be gone. Telling that would fail again, for ever.
for (const stream of [process.stdout, process.stderr]) stream.on('error', () => {})
// Node.js would abort when it finds its terminal gone at the very end.
process.on('exit', () => {
  for (const descriptor of [0, 1, 2]) closeSync(descriptor)
})

start().catch(error => {
  console.error(errorMessage(error))
  process.exit(1)
})
