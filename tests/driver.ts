import { type ChildProcess, spawn } from 'node:child_process'
import { randomUUID } from 'node:crypto'
import { existsSync, mkdirSync, mkdtempSync, readFileSync, writeFileSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { type AddressInfo, createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { fileURLToPath } from 'node:url'
import type { Protocol } from '../src/shell/chromium/protocol'
import { connectProtocol } from './driver/connect-protocol'
import { DrivenWindow } from './driver/driven-window'
import { keepInstallation, restoreInstallation } from './driver/installed-pages'
import { endProcessesWith } from './driver/processes'

const PROGRAM = fileURLToPath(new URL('../dist/app/core/start.js', import.meta.url))
const LIMIT_MS = 30_000

export interface AppOptions {
  /** The user's home folder; a fresh one when left out. */
  home?: string
  /** Opens real windows on the display of the environment. */
  display?: boolean
  /** The words of the start, such as a folder to open. */
  words?: string[]
  /** Another core than the product's. */
  program?: string
  chromiumFlags?: string[]
}

/** Starts the built application with a home folder of its own. */
export async function startApp(options: AppOptions = {}): Promise<DrivenApp> {
  const home = options.home ?? mkdtempSync(join(tmpdir(), 'quillfen-home-'))
  if (options.home === undefined) restoreInstallation(home)
  const port = await freePort()
  const mark = `QUILLFEN_TEST_RUN=${randomUUID()}`
  const { program = PROGRAM, words = [], display = false, chromiumFlags = [] } = options
  const flags = [`--remote-debugging-port=${port}`, ...(display ? [] : ['--headless=new']), ...chromiumFlags]
  const child = spawn(process.execPath, [program, ...words], {
    cwd: home,
    env: environment(home, display, flags, mark),
    stdio: ['ignore', 'pipe', 'pipe'],
  })
  return new DrivenApp(child, port, mark, home, options.home === undefined)
}

export class DrivenApp {
  readonly home: string
  readonly process: ChildProcess
  /** The exit status; null when a signal has ended the core. */
  readonly exited: Promise<number | null>
  /** What the core has written so far. */
  output = ''
  /** What the pages have reported as errors or warnings, from the moment on that a scenario has asked for their window. */
  readonly pageErrors: string[] = []
  readonly #port: number
  readonly #mark: string
  readonly #isOwnHome: boolean
  readonly #windows = new Map<string, DrivenWindow>()
  #protocol: Promise<Protocol> | undefined

  constructor(child: ChildProcess, port: number, mark: string, home: string, isOwnHome: boolean) {
    this.process = child
    this.#port = port
    this.#mark = mark
    this.home = home
    this.#isOwnHome = isOwnHome
    this.exited = new Promise(resolve => child.on('exit', resolve))
    for (const stream of [child.stdout, child.stderr]) {
      stream?.on('data', data => {
        this.output += data
      })
    }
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
        throw new Error(`The application shows ${windows.length} of ${wanted} windows.\n${this.output}`)
      }
      await sleep(20)
    }
  }

  /** The newest frame or site in a page of its own process: "iframe" in a window, "webview" in a browser pane. */
  async embedded(type: 'iframe' | 'webview'): Promise<DrivenWindow> {
    const protocol = await this.#connect()
    const { targetInfos } = await protocol.browser.send('Target.getTargets', { filter: [{ type }] })
    const target = targetInfos[0]
    if (!target) throw new Error(`No ${type} is open.`)
    return this.#attach(protocol, target.targetId)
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
    await endProcessesWith(this.#mark)
    keepInstallation(this.home)
    // Chromium's last processes may still be writing into their profile.
    if (this.#isOwnHome) await rm(this.home, { recursive: true, force: true, maxRetries: 10 })
  }

  /** The same, and fails when the pages have reported an error. */
  async stopAndCheck(): Promise<void> {
    const errors = [...this.pageErrors]
    await this.stop()
    if (errors.length > 0) throw new Error(`A page has reported:\n${errors.join('\n')}`)
  }

  async #readyWindows(): Promise<DrivenWindow[]> {
    try {
      const protocol = await this.#connect()
      const { targetInfos } = await protocol.browser.send('Target.getTargets')
      // The first start installs the pages, which takes a page of Chromium's own.
      const pages = targetInfos.filter(({ url }) => /^isolated-app:(?!.*\/\.well-known\/)/.test(url))
      for (const id of this.#windows.keys()) {
        if (!pages.some(({ targetId }) => targetId === id)) this.#windows.delete(id)
      }
      for (const { targetId } of pages) {
        if (!this.#windows.has(targetId)) this.#windows.set(targetId, await this.#attach(protocol, targetId))
      }
    } catch {
      // Chromium is not there yet, or has just ended.
      this.#protocol = undefined
      this.#windows.clear()
      return []
    }
    const windows = [...this.#windows.values()]
    const ready = await Promise.all(windows.map(window => window.isLoaded()))
    return windows.filter((_, index) => ready[index])
  }

  async #attach(protocol: Protocol, targetId: string): Promise<DrivenWindow> {
    const { sessionId } = await protocol.browser.send('Target.attachToTarget', { targetId, flatten: true })
    const session = protocol.session(sessionId)
    session.on('Runtime.exceptionThrown', ({ exceptionDetails }) => {
      this.pageErrors.push(exceptionDetails.exception?.description ?? exceptionDetails.text)
    })
    session.on('Runtime.consoleAPICalled', ({ type, args }) => {
      if (type === 'error' || type === 'warning') {
        this.pageErrors.push(args.map(arg => arg.value ?? arg.description).join(' '))
      }
    })
    session.on('Log.entryAdded', ({ entry: { level, text } }) => {
      // Without a display Chromium reads every canvas back, and warns of its own doing.
      if (text.includes('GPU stall due to ReadPixels')) return
      if (level === 'error' || level === 'warning') this.pageErrors.push(text)
    })
    await Promise.all([session.send('Runtime.enable'), session.send('Log.enable')])
    return new DrivenWindow(session)
  }

  #connect(): Promise<Protocol> {
    this.#protocol ??= connectBrowser(this.#port)
    return this.#protocol
  }
}

async function connectBrowser(port: number): Promise<Protocol> {
  const answer = await fetch(`http://127.0.0.1:${port}/json/version`)
  const { webSocketDebuggerUrl } = (await answer.json()) as { webSocketDebuggerUrl: string }
  return connectProtocol(webSocketDebuggerUrl)
}

const OPENED_LOG = '.opened'

function environment(home: string, display: boolean, flags: string[], mark: string): NodeJS.ProcessEnv {
  const inherited = Object.entries(process.env).filter(
    ([name]) => !name.startsWith('XDG_') && (display || !/^(WAYLAND_)?DISPLAY$/.test(name)),
  )
  const [markName, markValue] = mark.split('=') as [string, string]
  return {
    ...Object.fromEntries(inherited),
    HOME: home,
    PATH: `${desktopStandIn(home)}:${process.env.PATH}`,
    QUILLFEN_CHROMIUM_FLAGS: flags.join(' '),
    [markName]: markValue,
  }
}

/** Nothing that a scenario opens may reach the desktop of the person who runs it. */
function desktopStandIn(home: string): string {
  const folder = join(home, '.stand-ins')
  mkdirSync(folder, { recursive: true })
  writeFileSync(join(folder, 'xdg-open'), `#!/bin/sh\necho "$1" >> "$HOME/${OPENED_LOG}"\n`, { mode: 0o755 })
  return folder
}

function freePort(): Promise<number> {
  const server = createServer()
  return new Promise(resolve => {
    server.listen(0, '127.0.0.1', () => {
      const { port } = server.address() as AddressInfo
      server.close(() => resolve(port))
    })
  })
}
