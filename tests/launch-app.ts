import { afterAll, afterEach, onTestFinished, TestRunner } from 'vitest'
import { type AppOptions, type DrivenApp, startApp } from './driver'

export interface ScenarioOptions extends AppOptions {
  /** Draws terminals through WebGL. Else they are drawn as on a computer without a card, with a third of the work. */
  graphicsCard?: boolean
}

const appsOfFile: DrivenApp[] = []
const stopsOfFile: (() => Promise<void>)[] = []

// One may have ended in the midst of a test, or its Chromium, and only its own words tell why.
afterEach(({ task }) => {
  if (task.result?.state === 'fail') for (const { output } of appsOfFile) console.log(output)
})

afterAll(async () => {
  await Promise.all(stopsOfFile.map(stop => stop()))
})

/**
 * Starts the application for the running test, or from `beforeAll` for the whole file, and stops it afterwards. What
 * is left in its `pageErrors` by then is a failure.
 */
export async function launchApp({
  graphicsCard = false,
  chromiumFlags = [],
  ...options
}: ScenarioOptions = {}): Promise<DrivenApp> {
  const drawingFlags = graphicsCard ? [] : ['--disable-3d-apis']
  const app = await startApp({ ...options, chromiumFlags: [...drawingFlags, ...chromiumFlags] })
  // Other programs than the product are there to provoke errors.
  const stop = () => (options.program ? app.stop() : stopAndCheck(app))
  if (TestRunner.getCurrentTest()) onTestFinished(stop)
  else {
    appsOfFile.push(app)
    stopsOfFile.push(stop)
  }
  return app
}

async function stopAndCheck(app: DrivenApp): Promise<void> {
  const errors = [...app.pageErrors]
  await app.stop()
  if (errors.length > 0) throw new Error(`A page has reported:\n${errors.join('\n')}`)
}
