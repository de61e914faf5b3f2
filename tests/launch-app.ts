import { onTestFinished } from 'vitest'
import { type DrivenApp, startApp } from '../driver'

/** Starts the application and ends it together with the test. */
export async function startForTest(home?: string, ...words: string[]): Promise<DrivenApp> {
  const app = await startApp({ home, words })
  onTestFinished(() => app.stop())
  return app
}
