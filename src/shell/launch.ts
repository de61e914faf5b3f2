import { type Identify, startBrowser } from './chromium/browser'
import { setDataFolder } from './chromium/profile'
import type { ChromiumSettings } from './chromium/start-chromium'
import { answerMedia } from './files'
import { startProxy } from './network/proxy'
import { ownFolder } from './single-instance'
import { createPatientEvent } from './subscription'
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

/** The words of every later start. */
export const laterStarts = createPatientEvent<string[]>()

let proxyStarted: Promise<number>
let servers: Omit<ChromiumSettings, 'scheme'>
let identity: Identify

/**
 * Makes this process the owner of the data folder, in which the browser lives, too.
 * False when an earlier process owns it and has taken the words: this one leaves with status 0.
 */
export async function claim(folder: string, words: string[]): Promise<boolean> {
  setDataFolder(folder)
  const isOwner = await ownFolder(folder, words, laterStarts.emit)
  // Its thread takes longer to come up than all other steps.
  if (isOwner) proxyStarted = startProxy()
  return isOwner
}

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
}
