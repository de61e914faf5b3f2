import { type ChildProcess, spawn } from 'node:child_process'
import { randomUUID } from 'node:crypto'
import { existsSync, mkdirSync, mkdtempSync, readFileSync, writeFileSync } from 'node:fs'
import { readlink, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { fileURLToPath } from 'node:url'
import { OPENED_LOG, testEnvironment } from '../src/service/testing/test-environment'
import type { Protocol, Session } from '../src/shell/chromium/protocol'
import { answeredSession } from './driver/answered-session'
import { connectProtocol } from './driver/connect-protocol'
import { DrivenWindow } from './driver/driven-window'
import { keepInstallation, PROFILE, restoreInstallation } from './driver/installed-pages'
import { chromiumProcesses, endProcesses, processesWith } from './driver/processes'

const PROGRAM = fileURLToPath(new URL('../dist/app/core/start.js', import.meta.url))
const LIMIT_MS = 30_000
const MARK = 'QUILLFEN_TEST_RUN'

export interface AppOptions {
  /** The user's home folder; a fresh one when left out. */
  home?: string
  /** Opens real windows on the display of the environment. A test has none, and names it in `variables`. */
  display?: boolean
  /** The words of the start, such as a folder to open. */
  words?: string[]
  /** Where that is typed, the home folder when left out. */
  startedIn?: string
  /** Another core than the product's. */
  program?: string
  chromiumFlags?: string[]
  /** Added to an environment that is made from nothing, such as the address of a private bus. */
  variables?: Record<string, string>
  /** Puts files into the home folder before the first start. */
  prepare?: (home: string) => unknown
  /** Offers the tours of a first start, which would cover the window. */
  tours?: boolean
}

/** Starts the built application with a home folder of its own. Scenarios do so through `launchApp`. */
export async function startApp(options: AppOptions = {}): Promise<DrivenApp> {
  const home = options.home ?? mkdtempSync(join(tmpdir(), 'quillfen-home-'))
  if (options.home === undefined) restoreInstallation(home)
  await options.prepare?.(home)
  if (!options.tours) skipTours(home)
  const app = new DrivenApp(home, options)
  await app.start()
  return app
}

/** As if the user of a new installation had seen them, who has still to choose a language. */
function skipTours(home: string): void {
  const folder = join(home, dirname(PROFILE))
  const path = join(folder, 'onboarding.json')
  if (existsSync(path)) return
  const languageSelection = existsSync(join(folder, 'preferences.json')) ? 'completed' : 'pending'
  mkdirSync(folder, { recursive: true, mode: 0o700 })
  writeFileSync(
    path,
    JSON.stringify({ languageSelection, productGuideCompleted: true, browserGuideCompleted: true }),
  )
}

export class DrivenApp {
  readonly home: string
  process!: ChildProcess
  /** The exit status; null when a signal has ended the core. */
  exited!: Promise<number | null>
  /** What the core has written so far. */
  output = ''
  /** What the pages have reported as errors or warnings, in the windows that a scenario has asked for. */
  readonly pageErrors: string[] = []
  readonly #options: AppOptions
  /** Everything that the application starts inherits this value. */
  readonly #mark = randomUUID()
  readonly #windows = new Map<string, { window: DrivenWindow; session: Session; listening?: Promise<void> }>()
  #killedCore: ChildProcess | undefined
  /** The Chromium of an earlier start may still be ending. */
  #earlierAddress: string | undefined
  #protocol: Promise<Protocol> | undefined
  /** How far the application had come at the last look, for a start that fails. */
  #lastSeen = ''

  constructor(home: string, options: AppOptions) {
    this.home = home
    this.#options = options
  }

  /** Starts the core, also again after it has ended. */
  async start(): Promise<void> {
    const {
      program = PROGRAM,
      words = [],
      startedIn = this.home,
      display = false,
      chromiumFlags = [],
      variables,
    } = this.#options
    this.#earlierAddress = debuggingAddress(this.home)
    this.#protocol = undefined
    this.#windows.clear()
    const screen = display ? [] : ['--headless=new', '--screen-info={1440x900}']
    const flags = ['--remote-debugging-port=0', ...screen, ...chromiumFlags]
    const { DISPLAY, XAUTHORITY } = process.env
    const child = spawn(process.execPath, [program, ...words], {
      cwd: startedIn,
      env: {
        ...testEnvironment(this.home),
        ...(display && { DISPLAY, XAUTHORITY }),
        QUILLFEN_CHROMIUM_FLAGS: flags.join(' '),
        [MARK]: this.#mark,
        ...variables,
      },
      stdio: ['ignore', 'pipe', 'pipe'],
    })
    this.process = child
    this.exited = new Promise(resolve => child.on('exit', resolve))
    for (const stream of [child.stdout, child.stderr]) {
      stream.on('data', data => {
        this.output += data
      })
    }
  }

  /** Ends the core and starts it again, while the service runs on. Gives the new main window. */
  async restart(): Promise<DrivenWindow> {
    this.process.kill('SIGTERM')
    await this.exited
    await this.start()
    return this.mainWindow()
  }

  /** Ends the core by force. Its pages live a moment longer, and what fails in them by then is no fault. */
  kill(): void {
    this.#killedCore = this.process
    this.process.kill('SIGKILL')
  }

  /** The oldest window, as soon as its page has been loaded. */
  async mainWindow(): Promise<DrivenWindow> {
    const [window] = await this.windows(1)
    return window!
  }

  /** All windows, oldest first, as soon as there are as many as wanted. */
  async windows(wanted = 0): Promise<DrivenWindow[]> {
    const deadline = Date.now() + LIMIT_MS
    for (;;) {
      const windows = await this.#readyWindows()
      if (windows.length >= wanted) return windows
      if (this.process.exitCode !== null || Date.now() > deadline) {
        const found = `The application shows ${windows.length} of ${wanted} windows.`
        const pages = [...this.#windows.values()].map(({ window }) => window.describe())
        throw new Error([found, this.#lastSeen, ...(await Promise.all(pages)), this.output].join('\n'))
      }
      await sleep(20)
    }
  }

  /**
   * A frame or site in a page of its own process: "iframe" in a window, "webview" in a browser pane. Where there are
   * several, a part of its address finds it.
   */
  async embedded(type: 'iframe' | 'webview', address = ''): Promise<DrivenWindow> {
    const protocol = await this.#connect()
    const { targetInfos } = await protocol.browser.send('Target.getTargets', { filter: [{ type }] })
    const target = targetInfos.find(({ url }) => url.includes(address))
    if (!target) throw new Error(`No ${type} is open.`)
    const session = await attach(protocol, target.targetId)
    await this.#collectErrors(session)
    return new DrivenWindow(session)
  }

  /** The panel above all windows, as soon as its page has been loaded. That page stands in a frame. */
  async panel(): Promise<DrivenWindow> {
    const deadline = Date.now() + LIMIT_MS
    while (Date.now() < deadline) {
      const protocol = await this.#connect()
      const { targetInfos } = await protocol.browser.send('Target.getTargets')
      const target = targetInfos.find(({ type, openerId }) => type === 'page' && openerId !== undefined)
      if (target) {
        const panel = await this.#frameIn(protocol, target.targetId)
        if (await panel?.isLoaded()) return panel!
      }
      await sleep(20)
    }
    throw new Error('No panel is open.')
  }

  /** The frame of the main window that has no process of its own. */
  async frame(): Promise<DrivenWindow> {
    await this.mainWindow()
    const [targetId] = this.#windows.keys()
    const frame = await this.#frameIn(await this.#connect(), targetId!)
    if (!frame) throw new Error('The window has no frame.')
    return frame
  }

  /** As the desktop does when it takes our browser for the user's own. */
  async openFromOutside(url: string): Promise<void> {
    await (await this.#connect()).browser.send('Target.createTarget', { url })
  }

  /** The web addresses and files that the application has given to the desktop. */
  opened(): string[] {
    const log = join(this.home, OPENED_LOG)
    return existsSync(log) ? readFileSync(log, 'utf8').split('\n').filter(Boolean) : []
  }

  /** Ends the application with everything it has started, the service and its shells included. */
  async stop(): Promise<void> {
    this.process.kill('SIGTERM')
    await Promise.race([this.exited, sleep(3000)])
    await endProcesses(() => processesWith(`${MARK}=${this.#mark}`))
    if (this.#options.home !== undefined) return
    await endProcesses(() => chromiumProcesses(this.home))
    keepInstallation(this.home)
    await removeSocketFolder(this.home)
    await rm(this.home, { recursive: true, force: true, maxRetries: 10 })
  }

  async #frameIn(protocol: Protocol, targetId: string): Promise<DrivenWindow | undefined> {
    const session = await attach(protocol, targetId)
    let frame: DrivenWindow | undefined
    session.on('Runtime.executionContextCreated', ({ context: { id, auxData } }) => {
      if (auxData?.isDefault && auxData.frameId !== targetId) frame = new DrivenWindow(session, id)
    })
    await this.#collectErrors(session)
    return frame
  }

  async #readyWindows(): Promise<DrivenWindow[]> {
    try {
      const protocol = await this.#connect()
      const { targetInfos } = await protocol.browser.send('Target.getTargets')
      this.#lastSeen = `Chromium has: ${targetInfos.map(({ type, url }) => `${type} ${url}`).join(', ')}`
      // The first start installs the pages, which takes a page of Chromium's own.
      const pages = targetInfos.filter(({ url }) => /^isolated-app:(?!.*\/\.well-known\/)/.test(url))
      for (const id of this.#windows.keys()) {
        if (!pages.some(({ targetId }) => targetId === id)) this.#windows.delete(id)
      }
      for (const { targetId } of pages) {
        if (this.#windows.has(targetId)) continue
        const session = await attach(protocol, targetId)
        this.#windows.set(targetId, { window: new DrivenWindow(session), session })
      }
    } catch (error) {
      // Chromium is not there yet, or has just ended.
      this.#lastSeen = String(error)
      this.#protocol = undefined
      this.#windows.clear()
      return []
    }
    const ready: DrivenWindow[] = []
    for (const known of [...this.#windows.values()]) {
      if (!(await known.window.isLoaded())) continue
      known.listening ??= this.#collectErrors(known.session)
      await known.listening
      ready.push(known.window)
    }
    return ready
  }

  /** Chromium first repeats what the present document has reported so far. */
  async #collectErrors(session: Session): Promise<void> {
    const core = this.process
    const report = (text: string) => {
      if (core !== this.#killedCore) this.pageErrors.push(text)
    }
    session.on('Runtime.exceptionThrown', ({ exceptionDetails }) => {
      report(exceptionDetails.exception?.description ?? exceptionDetails.text)
    })
    session.on('Runtime.consoleAPICalled', ({ type, args }) => {
      const text = args.map(arg => arg.value ?? arg.description).join(' ')
      // Chromium's own words about loads that have failed in a site.
      if (text.startsWith('<controlledframe>')) return
      if (type === 'error' || type === 'warning') report(text)
    })
    session.on('Log.entryAdded', ({ entry: { level, text } }) => {
      // Without a display Chromium reads every canvas back, and warns of its own doing.
      if (text.includes('GPU stall due to ReadPixels')) return
      // Versions before the present one lack a feature that sites may use.
      if (text.includes('Origin trial controlled feature not enabled')) return
      // Its advice to whoever has made a site.
      if (/^Mixed Content: |does not have a valid SSL certificate/.test(text)) return
      if (level === 'error' || level === 'warning') report(text)
    })
    // A window may close at any moment.
    await Promise.allSettled([session.send('Runtime.enable'), session.send('Log.enable')])
  }

  #connect(): Promise<Protocol> {
    if (this.#protocol) return this.#protocol
    const address = debuggingAddress(this.home)
    if (!address || address === this.#earlierAddress) throw new Error('Chromium does not listen yet.')
    this.#protocol = connectProtocol(address)
    return this.#protocol
  }
}

/** Chromium leaves it in the temporary folder when it is ended by force. */
async function removeSocketFolder(home: string): Promise<void> {
  const socket = await readlink(join(home, PROFILE, 'SingletonSocket')).catch(() => undefined)
  if (socket) await rm(dirname(socket), { recursive: true, force: true })
}

async function attach(protocol: Protocol, targetId: string): Promise<Session> {
  const { sessionId } = await protocol.browser.send('Target.attachToTarget', { targetId, flatten: true })
  return answeredSession(protocol, sessionId)
}

/** Chromium writes it down at every start. A port that is chosen beforehand may be taken until it listens. */
function debuggingAddress(home: string): string | undefined {
  const file = join(home, PROFILE, 'DevToolsActivePort')
  const [port, path] = existsSync(file) ? readFileSync(file, 'utf8').split('\n') : []
  return path && `ws://127.0.0.1:${port}${path}`
}
