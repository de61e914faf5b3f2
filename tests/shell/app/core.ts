/** A core of a few lines, which lets the scenarios beside it call the desktop shell from a page. */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { NAVIGATION_WHEEL } from '../../../src/domain/browser/page-messages'
import type { PageCommand } from '../../../src/domain/browser-automation/page-command'
import { givePageScript } from '../../../src/main/browser/page-script'
import { SwipeNavigation } from '../../../src/main/browser/swipe-navigation'
import { lookAtBrowserPage } from '../../../src/main/browser-automation/browser-look'
import {
  createBrowserPageEvaluator,
  type EvaluatePage,
} from '../../../src/main/browser-automation/browser-page-evaluator'
import type { AppWindow } from '../../../src/shell/app-window'
import {
  computer,
  guardClose,
  guardQuit,
  laterStart,
  quit,
  quitting,
  serveWindows,
} from '../../../src/shell/application'
import type { BrowserPage, ScrollPhase } from '../../../src/shell/browser-page'
import { openPage, pageTools } from '../../../src/shell/browser-pages'
import { answer, preset, push } from '../../../src/shell/channel'
import { PAGE_HOST } from '../../../src/shell/chromium/web-app'
import { claim } from '../../../src/shell/claim'
import type { Cookie } from '../../../src/shell/cookie'
import { clipboard, displays } from '../../../src/shell/desktop'
import {
  choose,
  type PathChoice,
  popUp,
  type Question,
  question,
  setMenuBar,
  setWords,
  showHud,
} from '../../../src/shell/front'
import { type KeyRule, modifiers, takeKeys, taken } from '../../../src/shell/keys'
import { launch } from '../../../src/shell/launch'
import { downloads, partition } from '../../../src/shell/partitions'
import { findPage } from '../../../src/shell/window/window-page'
import { openWindow, panelDismissed, setScheme, windows } from '../../../src/shell/windows'

const dataFolder = join(computer.applicationData, 'Quilfen Terminal')
// Whoever does not become the owner of the data folder ends here, before any guard, menu or window
// exists.
if ((await claim(dataFolder, process.argv.slice(2))) !== 'owner') process.exit(0)

process.on('SIGTERM', () => process.exit(0))
laterStart(words => {
  console.log(`later start: ${words.join(' ')}`)
  windows('main')[0]?.raise()
})

/**
 * Quitting is refused until a scenario calls allowQuit or quitSlowly.
 */
let mayQuit = false
guardQuit(() => {
  console.log(`may quit? unsaved: ${windows().filter(({ state }) => state.unsaved).length}`)
  return mayQuit
})
// Refuses each time, and as a promise, so the shell has to wait for the answer.
guardClose(async () => {
  console.log('may close?')
  return false
})

panelDismissed(() => console.log('panel: dismissed'))
downloads(({ state, path }) => console.log(`download: ${state} ${path}`))
taken(({ name }) => console.log(`taken: ${name}`))
modifiers(({ press, key }) => console.log(`${press ? 'press' : 'release'}: ${key || 'another key'}`))

setWords({
  language: 'en',
  cancel: 'Cancel',
  newFolder: 'New Folder',
  folderName: 'Folder name',
  parentFolder: 'Parent directory',
  fileName: 'File name',
  path: 'Path',
  replace: 'Replace',
  replaceQuestion: 'Replace it?',
  ok: 'OK',
  username: 'Username',
  password: 'Password',
  moreDownloads: 'Save more files?',
  programs: 'Call programs?',
  sendAgain: 'Send it again?',
  upload: 'Upload',
})
// Close View only prints a line, by which a scenario can tell that the entry or its stroke
// arrived. The entries with a name in place of a function leave the work to the shell.
setMenuBar([
  {
    label: 'File',
    items: [
      { label: 'Close View', stroke: 'Ctrl+W', does: () => console.log('menu: close view') },
      'line',
      { label: 'Not now', off: true },
    ],
  },
  {
    label: 'Edit',
    items: [
      { label: 'Select All', does: 'selectAll' },
      { label: 'Copy', does: 'copy' },
      { label: 'Paste', does: 'paste' },
    ],
  },
  { label: 'View', items: [{ label: 'Toggle Full Screen', stroke: 'F11', does: 'toggleFullScreen' }] },
])

givePageScript()
/**
 * Holds, by the number of a site, the function that ends its pretended focus.
 */
const pretences = new Map<number, () => void>()
/**
 * Scenarios can pass only numbers from a page, so the browser pages themselves are kept here and
 * looked up for each command.
 */
const sites = new Map<number, BrowserPage>()
const evaluators = new Map<number, EvaluatePage>()

/** A page's events end up in the output, as they would in a window. */
function follow(site: BrowserPage): number {
  // Entered before its events are followed, so a number that appears in the output can already be
  // used in a command.
  sites.set(site.id, site)
  site.events(event => {
    if (event.type === 'popup') follow(event.page)
    // The page object is replaced by its number, which is all that a reader of the output needs.
    // The popup itself was followed just before, so its own events are printed too.
    const told = event.type === 'popup' ? { ...event, page: event.page.id } : event
    console.log(`site ${site.id}: ${JSON.stringify(told)}`)
  })
  return site.id
}

const swipes = new Map<number, SwipeNavigation>()

/** No Chromium tells when fingers touch down and lift, so the scenario does. */
function swipe(_window: AppWindow, id: number, phase: ScrollPhase): void {
  const site = sites.get(id)!
  // One navigation is kept for each site, as the phases of a swipe arrive in separate calls and
  // belong together.
  const known = swipes.get(id)
  const navigation =
    known ??
    new SwipeNavigation(
      site,
      () => 800,
      step => site.go(step),
    )
  // The site is listened to only at the first phase. Listening again each time would report one
  // turn of the wheel several times over.
  if (!known) {
    site.events(event => {
      if (event.type === 'script' && event.name === NAVIGATION_WHEEL) navigation.hearWheel(event.value)
    })
  }
  swipes.set(id, navigation)
  navigation.hearScroll(phase)
}

/**
 * What the pages can call by name: the window of the caller comes first, then the arguments as the
 * page sent them. The never type lets each command declare parameters of its own, but nothing
 * checks them while the program runs.
 */
const commands: Record<string, (window: AppWindow, ...args: never[]) => unknown> = {
  openSite: async (window, partition: string) => follow(await openPage(window, partition)),
  /** Calls a member of a browser page. */
  site: (_window, id: number, member: 'load', ...args: [never]) => sites.get(id)?.[member](...args),
  /** Gives a page command, as an agent's command would. */
  evaluate: (_window, id: number, command: PageCommand) => {
    // The evaluator is kept for the next command to the same site, whereas look makes a new one
    // each time.
    const evaluate = evaluators.get(id) ?? createBrowserPageEvaluator(sites.get(id)!, () => true)
    evaluators.set(id, evaluate)
    return evaluate(command)
  },
  look: (_window, id: number, fields: object) => {
    const evaluate = createBrowserPageEvaluator(sites.get(id)!, () => true)
    return lookAtBrowserPage(sites.get(id)!, { action: 'look', ...fields }, evaluate, () => true)
  },
  // Has to be called before the page asks for files, or at the latest within five seconds of
  // waiting. Without a chooser no files are given, and the page receives that empty result in
  // place of an object.
  giveFiles: async (_window, id: number, paths: string[]) => {
    const tools = pageTools(sites.get(id)!)
    tools.userInput(({ type }) => console.log(`user input: ${type}`))
    const chooser = await tools.nextFileChooser(AbortSignal.timeout(5000))
    await chooser?.give(paths)
    return chooser && { several: chooser.several }
  },
  // Switching on keeps the function that switches off again. Switching off a site that never
  // pretended does nothing.
  pretend: (_window, id: number, on: boolean) => {
    if (on) pretences.set(id, pageTools(sites.get(id)!).pretendFocus())
    else pretences.get(id)?.()
  },
  toolsOf: (_window, id: number, member: 'send', ...args: [never]) =>
    pageTools(sites.get(id)!)[member](...args),
  siteState: (_window, id: number) => sites.get(id)?.state,
  swipe,
  // Null is handed on as it is. Otherwise every address leads to the given port: loopback with
  // 8080 gives port 8080 and isProxy false, everything gives the same port with isProxy true.
  route: (_window, name: string, kind: 'loopback' | 'everything' | null, port: number) =>
    partition(name).route(kind && { kind, wayTo: async () => ({ port, isProxy: kind === 'everything' }) }),
  cookies: (_window, name: string) => partition(name).cookies(),
  addCookies: (_window, name: string, cookies: Cookie[]) => partition(name).addCookies(cookies),
  storageFolder: (_window, name: string) => partition(name).folder(),
  clearSites: (_window, name: string) => partition(name).clear('site-data'),

  echo: (_window, ...args) => args,
  /** The secret of the page, to prove that it alone is worth nothing. */
  address: ({ windowId }) => `ws://${PAGE_HOST}/${findPage(({ number }) => number === windowId)!.token}`,
  // Lets a page see how an error thrown in the core reaches it.
  refuse: () => {
    throw new Error('Not this one.')
  },
  // Sends all messages without a pause. The index shows whether one was lost or overtaken: a count
  // of 3 and a size of 2 give the indexes 0 to 2, each with the text xx.
  pushMany: ({ windowId }, count: number, size: number) => {
    for (let index = 0; index < count; index++)
      push(windowId, { name: 'many' }, { index, text: 'x'.repeat(size) })
  },
  preset: (_window, values: Record<string, unknown>) => preset(values),
  takeKeys: (_window, rules: KeyRule[]) => takeKeys(rules),
  question: (_window, asked: Question) => question(asked),
  // The window is put in last, so it replaces any that the page named.
  questionHere: (over, asked: Question) => question({ ...asked, over }),
  choose: (over, choice: PathChoice) => choose({ ...choice, over }),
  popUp: (window, ...labels: string[]) =>
    popUp(
      window,
      labels.map(label => ({ label })),
    ),
  hud: (window, title: string, label: string) => showHud(window, { title, label }),
  writeText: (_window, text: string) => clipboard.writeText(text),
  writeImage: (_window, png: Uint8Array) => clipboard.writeImage(png),
  readImage: () => clipboard.readImage(),
  scheme: (_window, scheme: 'light' | 'dark') => setScheme(scheme),
  scale: (window, factor: number) => window.scale(factor),
  place: (window, x: number, y: number, width: number, height: number) =>
    window.place({ x, y, width, height }),
  state: window => window.state,
  openWindow: () => openMainWindow(),
  displays: () => displays(),
  // Answers with the state alone; that the panel has closed is told in the output.
  openPanel: async () => {
    const panel = await openWindow({
      role: 'panel',
      file: 'index.html',
      box: { x: 900, y: 20, width: 300, height: 200 },
    })
    panel.closed(() => console.log('panel: closed'))
    return panel.state
  },
  /** Chromium then wants a real display, and a test has none. */
  loseDisplay: () => {
    process.env.QUILLFEN_CHROMIUM_FLAGS = ''
  },
  allowQuit: () => {
    mayQuit = true
  },
  quit,
  // The handler keeps the only thread busy for a second and a half, so no timer or message gets
  // its turn meanwhile. It is registered before quit is called, and quitting is allowed without a
  // separate allowQuit.
  quitSlowly: () => {
    quitting(() => {
      for (const end = performance.now() + 1500; performance.now() < end; );
    })
    mayQuit = true
    return quit()
  },
}
answer('echo', (_from, ...args) => args)
// Looks the command up by name and gives it the window that the call came from. A name that does
// not exist answers undefined and throws nothing.
answer('shell', ({ window }, name, ...args) => commands[name as string]?.(window, ...(args as never[])))

const name = 'Shell test'
const pages = fileURLToPath(new URL('../pages', import.meta.url))
// Awaited before any window is served or opened, since both need the running browser.
await launch({
  name,
  version: '1.0.0',
  pages,
  recordingPage: 'index.html',
  scheme: 'system',
  // Takes the first Headless out of the name, so that HeadlessChrome reads Chrome to the sites, as
  // in a normal window.
  identity: userAgent => ({ userAgent: userAgent.replace('Headless', ''), brands: [] }),
})
serveWindows(name, pages)
await openMainWindow()

async function openMainWindow(): Promise<void> {
  const window = await openWindow({ role: 'main', file: 'index.html', box: { width: 1000, height: 700 } })
  // The box is read when the window closes, so it is the last one. It is written synchronously,
  // and is thus on the disk before the handler returns.
  window.closing(() =>
    writeFileSync(join(dataFolder, 'last-box.json'), JSON.stringify(window.state.normalBox)),
  )
}
