import { hostname } from 'node:os'
import { appKindOf, programName } from '../../../domain/terminals/app-kind'
import { terminalTitle } from '../../../domain/terminals/terminal-title'
import {
  type ForegroundProcess,
  findFolderOfProcess,
  findForegroundProcess,
} from '../programs/foreground-process'
import { BEGINNING } from '../programs/pty'

const LONGEST_TITLE = 200
/** They would turn around the text that a title stands in. */
const DIRECTION_MARKS = /[\u202a-\u202e\u2066-\u2069]/g
/** A program that was just typed needs a moment until it has the foreground. */
const SETTLED_AFTER_MS = 100
const LOOK_EVERY_MS = 1000
const HURRIED_LOOK_EVERY_MS = 50

export interface TerminalStatus {
  title: string
  folder: string
  /** The foreground program by the names that tab icons know, else "terminal" when it shows one, or "shell". */
  appKind: string
}

/**
 * Keeps what a terminal's tab shows of it. The system tells nobody when another program gets the foreground, so this
 * looks shortly after the terminal was active, once a second at most, and does nothing at rest. Titles wait for the
 * same moment, since some programs animate theirs.
 */
export class StatusWatch {
  readonly status: TerminalStatus
  /** The title that a program has set. */
  ownTitle = ''
  private told: TerminalStatus
  /** The shell tells its folder itself. */
  private isFolderTold = false
  /** The command line of the shell that does, as soon as it is known. */
  private teller: string | undefined
  private activeAt = 0
  private lookedAt = Number.NEGATIVE_INFINITY
  private timer: NodeJS.Timeout | undefined
  private isLooking = false
  private foreground: ForegroundProcess | undefined
  private isHurried = false
  private isClosed = false

  constructor(
    private readonly processId: number,
    folder: string,
    private readonly changed: (changes: Partial<TerminalStatus>) => void,
    private readonly saw: (foreground: ForegroundProcess | undefined, lookedAt: number) => Promise<void>,
  ) {
    this.status = { title: '', folder, appKind: 'shell' }
    this.told = { ...this.status }
  }

  setTitle(title: string): void {
    this.ownTitle = showable(title)
  }

  setFolder(folder: string): void {
    this.isFolderTold = true
    this.status.folder = folder
  }

  /** To be called with everything that comes from the program or goes to it. */
  noteActivity(): void {
    this.activeAt = performance.now()
    if (this.timer || this.isClosed) return
    const wait = Math.max(this.lookedAt + LOOK_EVERY_MS - this.activeAt, SETTLED_AFTER_MS)
    this.timer = setTimeout(() => this.look(), wait)
  }

  /** For when there is reason to think that another program has the foreground. */
  hurry(): void {
    if (this.isHurried || this.isClosed) return
    this.isHurried = true
    if (!this.isLooking) this.lookSoon()
  }

  close(): void {
    this.isClosed = true
    clearTimeout(this.timer)
  }

  private lookSoon(): void {
    clearTimeout(this.timer)
    const wait = this.lookedAt + HURRIED_LOOK_EVERY_MS - performance.now()
    this.timer = setTimeout(() => this.look(), Math.max(wait, 0))
  }

  private async look(): Promise<void> {
    this.isLooking = true
    this.isHurried = false
    this.lookedAt = performance.now()
    const foreground = await findForegroundProcess(this.processId, this.foreground)
    this.foreground = foreground
    await this.saw(foreground, this.lookedAt)
    if (this.isFolderTold && foreground?.processId === this.processId) {
      // After `exec zsh` there is another shell, which may tell nothing.
      const shell = foreground.words.join(' ')
      this.isFolderTold = (this.teller ?? shell) === shell
      this.teller = this.isFolderTold ? shell : undefined
    }
    const isKnown = this.isFolderTold || foreground?.words.includes(BEGINNING)
    const folder = isKnown ? undefined : await findFolderOfProcess(this.processId)
    if (this.isClosed) return
    this.isLooking = false
    this.timer = undefined
    if (this.isHurried) this.lookSoon()
    else if (this.activeAt > this.lookedAt - SETTLED_AFTER_MS) this.noteActivity()
    this.status.appKind = appKindOf(foreground?.words ?? [])
    // The shell may have told a newer one since.
    if (folder !== undefined && !this.isFolderTold) this.status.folder = folder
    // Some profiles start tmux in place of the shell.
    const isShell = ['shell', 'terminal'].includes(this.status.appKind)
    const isAtPrompt = !foreground || (foreground.hasLeaderWords && isShell)
    const program = isAtPrompt ? '' : programName(foreground.words)
    this.status.title = showable(
      terminalTitle(this.ownTitle, { host: hostname(), folder: this.status.folder, program }),
    )
    this.tellChanges()
  }

  private tellChanges(): void {
    const { status, told } = this
    const changes: Partial<TerminalStatus> = {}
    for (const name of ['title', 'folder', 'appKind'] as const) {
      if (status[name] !== told[name]) changes[name] = status[name]
    }
    this.told = { ...status }
    if (Object.keys(changes).length > 0) this.changed(changes)
  }
}

function showable(title: string): string {
  const characters = [...title.replace(DIRECTION_MARKS, '').slice(0, LONGEST_TITLE * 2)]
  return characters.slice(0, LONGEST_TITLE).join('')
}
