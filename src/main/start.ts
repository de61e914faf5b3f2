import { closeSync } from 'node:fs'
import { join } from 'node:path'
import { chromiumBrandList, chromiumUserAgent } from '../domain/browser/browser-identity'
import { errorMessage } from '../domain/error-message'
import { versions } from '../generated/versions'
import { applicationDataFolder } from '../shell/computer'
import { claim, launch } from '../shell/launch'
import { absoluteWords } from './open-requests/command-words'
import { storedTheme } from './preferences/stored-theme'
import { PRODUCT_NAME } from './product'
import { removeStalePartitions } from './sign-ins/held-profile-notes'
import { MAIN_PAGE } from './windows/main-page'

/** The first steps of a start. Chromium takes a while to come up, and whatever they do without is loaded meanwhile. */
async function start(): Promise<void> {
  const dataFolder = join(applicationDataFolder(), 'Quilfen Terminal')
  const pages = join(import.meta.dirname, '../pages')
  const words = absoluteWords(process.argv.slice(2), process.cwd())
  if (!(await claim(dataFolder, words))) process.exit(0)
  await removeStalePartitions(dataFolder).catch(error =>
    console.error('Browser continuation cleanup failed', error),
  )
  await launch({
    name: PRODUCT_NAME,
    version: versions.products.desktop,
    pages,
    recordingPage: MAIN_PAGE,
    scheme: storedTheme(join(dataFolder, 'preferences.json')),
    identity: (userAgent, chromiumVersion) => ({
      userAgent: chromiumUserAgent(userAgent),
      brands: chromiumBrandList(Number.parseInt(chromiumVersion, 10)),
    }),
  })

  const { runApplication } = await import('./run-application')
  await runApplication(dataFolder, pages, words)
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
