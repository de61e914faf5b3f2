import { browserSession, type Identify, startBrowser } from './chromium/browser'
import type { ChromiumSettings } from './chromium/start-chromium'
import { proxyStarted } from './claim'
import { answerMedia } from './files'
import { holdLaterStarts } from './single-instance'
import { startMediaServer } from './window/media-server'
import { startPageServer } from './window/page-server'
import { changeScheme, chosenScheme, findPage, type Scheme } from './window/window-page'

// The first steps of a start. Chromium is not launched before all that this module imports is loaded.

interface LaunchSettings {
  name: string
  version: string
  /** The folder of the built pages. */
  pages: string
  /** The only one of them that may use the microphone. */
  recordingPage: string
  scheme: Scheme
  identity: Identify
}

let servers: Omit<ChromiumSettings, 'scheme'>
let identity: Identify

export async function launch(settings: LaunchSettings): Promise<void> {
  changeScheme(settings.scheme)
  identity = settings.identity
  const mediaStarted = startMediaServer(answerMedia)
  const pageServerPort = await startPageServer({
    ...settings,
    acceptorOf: token => findPage(page => page.token === token)?.accept,
  })
  servers = { pageServerPort, proxyPort: await proxyStarted, media: await mediaStarted }
  launchBrowser()
}

/** Also after its death. */
export function launchBrowser(): void {
  startBrowser({ ...servers, scheme: chosenScheme() }, identity)
  holdLaterStarts(browserSession())
}
