import { randomBytes } from 'node:crypto'
import type { WebSocket } from 'ws'
import { asOne } from '../../domain/as-one'
import type { WindowRole } from '../app-window'
import type { Session } from '../chromium/protocol'
import { PAGE_HOST } from '../chromium/web-app'
import { Connection, DocumentEnded, type Services } from '../messages/connection'
import { createEvent } from '../subscription'
import { injectedScript } from './injected-script'
import { PacedPushes } from './paced-pushes'
import type { PageSetup } from './page-setup'

export type Scheme = 'system' | 'light' | 'dark'

const pages = new Set<WindowPage>()
let lastNumber = 0
let scheme = ''
/** Empty where Chromium knows it. */
let systemScheme = ''

/** The setup that all pages share. */
const sharedSetup: Omit<PageSetup, 'address' | 'scale'> = {
  presets: {},
  menus: [],
  words: {
    language: '',
    ok: 'OK',
    cancel: '',
    username: '',
    password: '',
    moreDownloads: '',
    programs: '',
    sendAgain: '',
  },
  mainWindows: 0,
}

/** The document side of an application window: its first script and its connection, over all reloads. */
export class WindowPage {
  /** A new document has connected; what it asks comes later. */
  readonly documentStarted = createEvent()
  readonly number = ++lastNumber
  readonly token = randomBytes(24).toString('hex')
  readonly #ended = createEvent()
  readonly #role: WindowRole
  readonly #services: Services
  #session: Session | undefined
  #script: Promise<string | undefined> | undefined
  #connection: Connection | undefined
  #paced: PacedPushes | undefined
  #scale = 1
  /** Since the last document connected. The next one may have begun with the setup of before. */
  #changed: Partial<PageSetup> = {}

  constructor(role: WindowRole, services: Services) {
    this.#role = role
    this.#services = services
    pages.add(this)
  }

  /** Prepares the page while it waits. */
  attach(session: Session): void {
    this.#session = session
    session.send('Page.enable')
    this.#script = undefined
    this.#replaceScript()
    this.applyScheme()
    this.#reloadIfMissed(session)
  }

  applyScheme(): void {
    const features = [{ name: 'prefers-color-scheme', value: scheme || systemScheme }]
    this.#session?.send('Emulation.setEmulatedMedia', { features })
  }

  scale(factor: number): void {
    this.#scale = factor
    this.changeSetup({ scale: factor })
  }

  changeSetup(changed: Partial<PageSetup>): void {
    Object.assign(this.#changed, changed)
    this.#replaceScript()
    this.tell('shell:setup', changed)
  }

  /** Waits for the page while it loads. */
  async ask(channel: string, ...args: unknown[]): Promise<unknown> {
    if (!this.#connection && pages.has(this)) await this.#untilDocument()
    if (!this.#connection) throw new DocumentEnded('The page has ended.')
    return this.#connection.ask(channel, args)
  }

  /** Asks while the page believes that it has the keyboard, wherever that is. */
  async askWithFocus(channel: string, ...args: unknown[]): Promise<unknown> {
    this.#session?.send('Emulation.setFocusEmulationEnabled', { enabled: true })
    try {
      return await this.ask(channel, ...args)
    } finally {
      this.#session?.send('Emulation.setFocusEmulationEnabled', { enabled: false })
    }
  }

  /** The local path of a file that the page holds under a number. */
  async pathOfFile(number: number): Promise<string> {
    const { path } = await this.#withHeldFile(number, (session, objectId) =>
      session.send('DOM.getFileInfo', { objectId }),
    )
    return path
  }

  /** Puts local files into the input that the page holds under a number. */
  async chooseFiles(number: number, files: string[]): Promise<void> {
    await this.#withHeldFile(number, (session, objectId) =>
      session.send('DOM.setFileInputFiles', { objectId, files }),
    )
  }

  /** Does nothing while the page loads. */
  tell(channel: string, ...args: unknown[]): void {
    this.#connection?.tell(channel, args)
  }

  tellNewest(channel: string, subject: string, value: unknown): void {
    this.#paced?.push(subject, () => this.tell(channel, value))
  }

  /** Takes the connection of a new document. */
  readonly accept = (socket: WebSocket): void => {
    const connection = new Connection(data => socket.send(data), this.#services)
    this.#connection?.end('The page has been reloaded.')
    this.#connection = connection
    this.#paced = new PacedPushes(() => connection.ask('shell:keep-pace', []))
    socket.on('message', (data: Buffer, isBinary) => {
      connection.receive(
        isBinary ? new Uint8Array(data.buffer, data.byteOffset, data.length) : data.toString(),
      )
    })
    socket.on('error', () => {})
    socket.on('close', () => {
      connection.end('The page has ended.')
      if (this.#connection === connection) this.#connection = undefined
    })
    this.tell('shell:setup', this.#changed)
    this.#changed = {}
    this.documentStarted.emit()
  }

  end(): void {
    pages.delete(this)
    this.#connection?.end('The page has ended.')
    this.#connection = undefined
    this.#ended.emit()
  }

  async #withHeldFile<Result>(
    number: number,
    work: (session: Session, objectId: string) => Promise<Result>,
  ): Promise<Result> {
    const session = this.#session!
    const { result } = await session.send('Runtime.evaluate', {
      expression: `pageShell.heldFiles.get(${number})`,
    })
    const objectId = result.objectId!
    return work(session, objectId).finally(() => session.send('Runtime.releaseObject', { objectId }))
  }

  #untilDocument(): Promise<void> {
    return new Promise(resolve => {
      const hear = () => {
        off()
        resolve()
      }
      const off = asOne(this.documentStarted.on(hear), this.#ended.on(hear))
    })
  }

  async #replaceScript(): Promise<void> {
    const session = this.#session
    const earlier = this.#script
    this.#script = session
      ?.send('Page.addScriptToEvaluateOnNewDocument', { source: firstScript(this.#role, this.#setup()) })
      .then(
        ({ identifier }) => identifier,
        () => undefined,
      )
    const identifier = await earlier
    if (identifier) session?.send('Page.removeScriptToEvaluateOnNewDocument', { identifier })
  }

  /** On a busy machine Chromium sometimes shows the first document without waiting for the first script. */
  async #reloadIfMissed(session: Session): Promise<void> {
    await this.#script
    session.send('Runtime.evaluate', {
      expression: `if (location.protocol === 'isolated-app:' && !globalThis.pageShell) location.reload()`,
    })
  }

  #setup(): PageSetup {
    return { ...sharedSetup, address: `ws://${PAGE_HOST}/${this.token}`, scale: this.#scale }
  }
}

export function findPage(wanted: (page: WindowPage) => boolean): WindowPage | undefined {
  return [...pages].find(wanted)
}

/** Changes the setup of all pages, present and future. */
export function changeSharedSetup(changed: Partial<typeof sharedSetup>): void {
  Object.assign(sharedSetup, changed)
  for (const page of pages) page.changeSetup(changed)
}

/** Empty for the system's own. */
export function chosenScheme(): string {
  return scheme
}

export function changeScheme(chosen: Scheme): void {
  scheme = chosen === 'system' ? '' : chosen
  for (const page of pages) page.applyScheme()
}

export function replaceSystemScheme(known: '' | 'light'): void {
  systemScheme = known
  for (const page of pages) page.applyScheme()
}

/**
 * All frames of the window run this script, and only the window's own page may learn something from it. A document
 * that begins while the script is replaced gets the old one and the new one.
 */
function firstScript(role: WindowRole, setup: PageSetup): string {
  const isPanel = role === 'panel'
  const isPage = isPanel ? 'top !== self && top === parent' : 'top === self'
  const script = injectedScript(isPanel ? 'panel-script' : 'first-script')
  return `if (${isPage} && !globalThis.pageShell) { const shellSetup = ${JSON.stringify(setup)};\n${script}\n}`
}
