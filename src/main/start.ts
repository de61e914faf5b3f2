import { closeSync } from 'node:fs'
import { join } from 'node:path'
import { chromiumBrandList, chromiumUserAgent } from '../domain/browser/browser-identity'
import { errorMessage } from '../domain/error-message'
import { versions } from '../generated/versions'
import { claim, computer, start as startShell } from '../shell/application'
import { setScheme } from '../shell/windows'
import { absoluteWords } from './open-requests/command-words'
import { AppPreferenceStore } from './preferences/preference-store'
import { PRODUCT_NAME } from './product'
import { quitOnTerminationSignals } from './quit/quit-confirmation'
import { removeStalePartitions } from './sign-ins/held-profile-notes'
import { MAIN_PAGE } from './windows/open-main-window'

/** The first steps of a start. Chromium takes a while to come up, and all other code is loaded meanwhile. */
async function start(): Promise<void> {
  const dataFolder = join(computer.applicationData, 'Quilfen Terminal')
  const words = absoluteWords(process.argv.slice(2), process.cwd())
  if (!(await claim(dataFolder, words))) process.exit(0)
  quitOnTerminationSignals()

  const preferences = new AppPreferenceStore(join(dataFolder, 'preferences.json'))
  setScheme(preferences.read().colorTheme)
  await removeStalePartitions(dataFolder).catch(error =>
    console.error('Browser continuation cleanup failed', error),
  )
  await startShell({
    name: PRODUCT_NAME,
    version: versions.products.desktop,
    pages: join(import.meta.dirname, '../pages'),
    recordingPage: MAIN_PAGE,
    identity: (userAgent, chromiumVersion) => ({
      userAgent: chromiumUserAgent(userAgent),
      brands: chromiumBrandList(Number.parseInt(chromiumVersion, 10)),
    }),
  })

  const { runApplication } = await import('./run-application')
  await runApplication(dataFolder, words, preferences)
}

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
