import { join } from 'node:path'
import type { AppWindow } from './app-window'
import { browserVersion, endBrowser } from './chromium/browser'
import { openInEverydayBrowser } from './chromium/find-chromium'
import { watchWindows } from './chromium/native-window'
import { APP_ORIGIN } from './chromium/web-app'
import { laterStarts } from './claim'
import {
  applicationDataFolder,
  downloadsFolder,
  isPackaged,
  resourcesFolder,
  systemLanguages,
} from './computer'
import { raiseDialogs } from './dialogs/ask-user'
import { serveMenuBar } from './front'
import { launchBrowser } from './launch'
import { serveNotices } from './notices/notices'
import { leaveFolder } from './single-instance'
import { guardKeyboards } from './sites/lent-keyboard'
import { closeSites, openSites, serveSites } from './sites/open-sites'
import { createEvent } from './subscription'
import {
  type ApplicationWindow,
  type CloseWish,
  closedUnasked,
  closeWanted,
  openWindows,
} from './window/application-window'
import { servePages } from './window/page-services'
import { recoverFromDeaths } from './window/recovery'

export const computer = {
  packaged: isPackaged(),
  resources: resourcesFolder(),
  applicationData: applicationDataFolder(),
  downloads: downloadsFolder(),
  get languages() {
    return systemLanguages()
  },
  /** Chromium's version, known from the first window on. */
  get chromium() {
    return browserVersion()
  },
}

/** The words of every later start. */
export const laterStart = laterStarts.on

const quits = createEvent()

/** Nothing can keep the application from ending any more. What takes long is not waited for. */
export const quitting = quits.on

let mayQuit: () => boolean = () => true
let mayClose: (window: AppWindow) => Promise<boolean> = async () => true
let prepareNextStart: () => Promise<void> = async () => {}

/** Begins with what the shell does by itself for all windows. Comes before the first one. */
export function serveWindows(name: string, pages: string): void {
  watchWindows(openElsewhere)
  servePages()
  serveNotices({ name, iconPath: join(pages, 'icon.svg') })
  serveMenuBar()
  serveSites()
  guardKeyboards()
  closeWanted.on(closeOrQuit)
  closedUnasked.on(bringBackLast)
  recoverFromDeaths(launchBrowser, () => prepareNextStart())
}

/** On a Mac, the desktop hands links and clicks in the Dock to whichever browser of one kind runs already. */
function openElsewhere(url: string): void {
  if (url.startsWith(APP_ORIGIN)) laterStarts.emit([])
  else if (process.platform === 'darwin' && /^https?:/.test(url)) openInEverydayBrowser(url)
}

/** Asked at every `quit`. */
export function guardQuit(guard: () => boolean): void {
  mayQuit = guard
}

/** Asked when the user closes a window with unsaved work. */
export function guardClose(guard: (window: AppWindow) => Promise<boolean>): void {
  mayClose = guard
}

/** Comes before the application ends because what its windows show has failed again. */
export function beforeGivingUp(prepare: () => Promise<void>): void {
  prepareNextStart = prepare
}

export async function quit(): Promise<void> {
  // The guard may be waiting for an answer already.
  raiseDialogs()
  await Promise.all(openWindows.map(window => window.checkUnsavedWork()))
  if (!mayQuit()) return
  leaveFolder()
  quits.emit()
  await closeSites([...openSites])
  for (const window of [...openWindows]) window.end()
  await endBrowser()
  process.exit()
}

/** The last main window stays until the application may quit. */
async function closeOrQuit({ window, by }: CloseWish): Promise<void> {
  // Its question may still be open from when it was not the last one.
  const isAsked = askedWindows.has(window) || !isLastWindow(window)
  if (by === 'user' && isAsked && !(await mayGo(window))) return
  // The others may have gone while this one was asked.
  if (isLastWindow(window)) return quit()
  if (!window.state.open) return
  const sites = [...openSites].filter(site => site.window === window)
  window.end(closeSites(sites))
}

const askedWindows = new Set<ApplicationWindow>()

/** Asks once, however often the user presses the close button meanwhile. */
async function mayGo(window: ApplicationWindow): Promise<boolean> {
  if (askedWindows.has(window)) return false
  askedWindows.add(window)
  try {
    return !(await window.checkUnsavedWork()) || (await mayClose(window))
  } finally {
    askedWindows.delete(window)
  }
}

function isLastWindow(window: ApplicationWindow): boolean {
  if (window.role !== 'main') return false
  return openWindows.every(other => other === window || other.role !== 'main')
}

/** Chromium asks nobody while a page is still loading. The user may want to stay, and needs a window for that. */
async function bringBackLast(window: ApplicationWindow): Promise<void> {
  if (!isLastWindow(window)) return window.end()
  try {
    await window.relaunch()
  } catch {
    // Chromium itself has ended, and comes back with all windows.
    return
  }
  quit()
}
