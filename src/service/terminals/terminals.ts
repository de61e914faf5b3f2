import { randomUUID } from 'node:crypto'
import { constants } from 'node:fs'
import { access } from 'node:fs/promises'
import { setTimeout as sleep } from 'node:timers/promises'
import type { ProgramStatus } from '../../domain/agents/program-status'
import { errorMessage } from '../../domain/error-message'
import type { ServiceSettings } from '../../domain/machines/service-settings'
import type { InputMarker, PaneSize, TerminalAppearance } from '../../domain/terminals/terminal-requests'
import { TYPING_PAUSE_MS } from '../../domain/typing-pause'
import { askDisk } from '../../infrastructure/ask-disk'
import type { Announcements } from '../connections/announcements'
import { requireFolder } from '../files/require-folder'
import type { FinishedCommand, HeldTerminal, KeeperEvent, KeeperLink, RunningKeeper } from '../keeper-link'
import { entityNotFound, type Failure, fileFailure, timedOut, withinTime } from '../requests/failure'
import type { Encoded } from '../requests/requests'
import { findShell, followAccount } from '../settings/service-settings'
import type { StateFile } from '../state/state-file'
import type { Layout } from '../workspaces/layout'
import { newTab } from '../workspaces/new-tab'
import type { Pane } from './pane'
import { requireSize } from './require-size'
import { terminalEnvironment } from './terminal-environment'

const KEEPER_SILENT_MS = 5000
/** On a slow or busy machine the first terminal waits for a keeper that has to start. */
const KEEPER_STARTING_MS = 10_000
/** A disk that has to wake up may take some seconds. Whoever waits for a terminal gives up later than this. */
const FIRST_LOOK_MS = 3000
const FOLDER_PAUSE_MS = 2000

export interface KeeperAccess {
  /** Settles when there is a link, however long that takes. */
  reach(): Promise<KeeperLink>
  /** Keepers of other builds run on for as long as they hold terminals. */
  isOfThisBuild(keeper: RunningKeeper): boolean
}

export interface ProgramListener {
  /** Without a status when no agent runs in the pane. */
  statusChanged(pane: Pane, status: ProgramStatus | undefined): void
  commandFinished(pane: Pane): void
}

type CommandListener = (pane: Pane, told: 'started' | 'prompted' | FinishedCommand) => void

/**
 * The panes' terminals. The session keeper holds them, so they outlive this process; this finds them again, starts
 * shells where there are none, and passes on what terminals say.
 */
export class Terminals {
  private link: KeeperLink | undefined
  /** Settles when every pane has its terminal, or the reason why not. */
  private restored: Promise<void>
  /** What is typed then is meant for programs that may have ended, and not for the shells that follow them. */
  private isKeeperLost = false
  /** Panes that have been without a program. Their users type on for a moment, and it would run in the new shells. */
  private readonly bereft = new WeakSet<Pane>()
  private readonly typedAt = new WeakMap<Pane, number>()
  private readonly starting = new Set<Pane>()
  /** Of panes whose shells start as soon as these are there. */
  private readonly lateFolders = new WeakMap<Pane, 'awaited' | 'found'>()
  /** Clients have been refused terminals that are still to come, and ask again only when they are told. */
  private isOverdue = false
  private passOn: (link: KeeperLink, viewId: string, frame: Encoded) => void = () => {}
  private tellLost: (count: number) => void = () => {}
  private programs: ProgramListener | undefined
  private readonly commandListeners = new Set<CommandListener>()
  /** To be ended also when the keeper is away just now. */
  private readonly unwanted = new Set<string>()
  /** New shells answer programs as the last configured terminal does, until their own pane is shown. */
  private appearance: TerminalAppearance | undefined
  /** Shells are started for the first client: when the machine starts, its user's desktop is not there yet. */
  private phase: 'awake' | 'asleep' | 'closed' = 'asleep'

  constructor(
    private readonly keeper: KeeperAccess,
    private readonly layout: Layout,
    private readonly settings: StateFile<ServiceSettings>,
    private readonly announcements: Announcements,
  ) {
    this.restored = this.restore()
  }

  /**
   * Runs a shell in a new pane, which `place` then puts into the layout. When that is not possible any more the
   * shell ends again.
   */
  async start<Result>(
    folder: string,
    rows: number,
    columns: number,
    place: (pane: Pane) => Result,
  ): Promise<Result> {
    requireSize({ rows, columns })
    await requireShellFolder(folder)
    if (!this.link) await this.untilRestored(KEEPER_STARTING_MS)
    const terminal: Pane['terminal'] = { phase: 'awaited' }
    const pane: Pane = { id: randomUUID(), title: '', folder, rows, columns, appKind: 'shell', terminal }
    this.starting.add(pane)
    try {
      await this.openShell(pane).catch(async error => {
        // The keeper of a former build ends with its last terminal, which may be just now.
        if (this.link) throw error
        await this.untilRestored()
        await this.openShell(pane)
      })
      return place(pane)
    } catch (error) {
      this.end(pane)
      throw error
    } finally {
      this.starting.delete(pane)
    }
  }

  /** The terminal's processes get some seconds to end by themselves. */
  end(pane: Pane): void {
    if ('terminalId' in pane.terminal) this.endTerminal(pane.terminal.terminalId)
    this.programs?.statusChanged(pane, undefined)
  }

  /** `arriving` is called just before the terminal gets it. The keeper may still have to be found until then. */
  async input(pane: Pane, data: Uint8Array, marker?: InputMarker, arriving = () => {}): Promise<void> {
    const now = performance.now()
    const hasPaused = now - (this.typedAt.get(pane) ?? Number.NEGATIVE_INFINITY) > TYPING_PAUSE_MS
    this.typedAt.set(pane, now)
    if (pane.terminal.phase === 'awaited' && !this.isKeeperLost) await this.untilRestored()
    const { terminal } = pane
    if (terminal.phase !== 'running' || (this.bereft.has(pane) && !hasPaused)) throw entityNotFound()
    if ((marker?.terminalId ?? terminal.terminalId) !== terminal.terminalId) {
      this.bereft.add(pane)
      throw entityNotFound()
    }
    this.bereft.delete(pane)
    return this.ask(link => {
      arriving()
      return link.input(terminal.terminalId, data, marker)
    })
  }

  /** Sizes of other panes, or of panes that have gone meanwhile, mean nothing. */
  async resize(panes: readonly Pane[], sizes: readonly PaneSize[]): Promise<void> {
    const resized = sizes.flatMap(({ paneId, rows, columns }) =>
      panes.filter(({ id }) => id === paneId).map(pane => ({ pane, rows, columns })),
    )
    if (resized.some(({ pane }) => pane.terminal.phase === 'awaited')) await this.untilRestored()
    const terminalSizes = resized.flatMap(({ pane: { terminal }, rows, columns }) =>
      'terminalId' in terminal ? [{ terminalId: terminal.terminalId, rows, columns }] : [],
    )
    await this.ask(link => link.resize(terminalSizes))
    for (const { pane, rows, columns } of resized) Object.assign(pane, { rows, columns })
    this.layout.paneResized()
  }

  /** Whether something other than the pane's shell has the foreground. */
  async runsProgram({ terminal }: Pane): Promise<boolean> {
    return terminal.phase === 'running' && this.ask(link => link.runsProgram(terminal.terminalId))
  }

  /** Whether closing the pane would end more than its shell. */
  async holdsProgram({ terminal }: Pane): Promise<boolean> {
    return terminal.phase === 'running' && this.ask(link => link.holdsProgram(terminal.terminalId))
  }

  /** What an earlier run of the service has had kept with the pane's terminal. */
  noteOf({ terminal }: Pane): string {
    if (terminal.phase !== 'running') return ''
    return this.link?.held.find(({ terminalId }) => terminalId === terminal.terminalId)?.note ?? ''
  }

  /** Has the keeper keep a text for as long as the pane's terminal. Nothing waits for a disk. */
  keepNote({ terminal }: Pane, note: string): void {
    if (terminal.phase === 'running') this.link?.keepNote(terminal.terminalId, note)
  }

  async configureAppearance(pane: Pane, appearance: TerminalAppearance): Promise<void> {
    this.appearance = appearance
    const terminalId = await this.terminalOf(pane)
    await this.ask(link => link.configureAppearance(terminalId, appearance))
  }

  /** A keeper that is away hears of it when it is back. */
  applyScrollback(): void {
    this.link?.setScrollback(this.settings.value.scrollbackLines).catch(() => {})
  }

  /** Frames are encoded pictures of what changed in a view. */
  onFrame(passOn: (link: KeeperLink, viewId: string, frame: Encoded) => void): void {
    this.passOn = passOn
  }

  /** How many terminals have ended because their keeper did. */
  onLost(tellLost: (count: number) => void): void {
    this.tellLost = tellLost
  }

  onProgram(listener: ProgramListener): void {
    this.programs = listener
  }

  /** Only shells that mark their prompts tell of this. */
  onCommand(listener: CommandListener): void {
    this.commandListeners.add(listener)
  }

  /** The last lines, with what has left the screen. */
  async text(pane: Pane, rows: number): Promise<string> {
    const terminalId = await this.terminalOf(pane)
    return this.ask(link => link.text(terminalId, rows))
  }

  /** Whether the key is the secret that the pane's programs were given. */
  async hasPaneKey(pane: Pane, key: string): Promise<boolean> {
    if (pane.terminal.phase === 'failed') return false
    const terminalId = await this.terminalOf(pane)
    return this.ask(link => link.hasPaneKey(terminalId, key))
  }

  /** The id under which the keeper knows the pane's terminal, once it is there. */
  async terminalOf(pane: Pane): Promise<string> {
    if (pane.terminal.phase === 'awaited') await this.untilRestored()
    if ('terminalId' in pane.terminal) return pane.terminal.terminalId
    throw entityNotFound()
  }

  ask<Answer>(call: (link: KeeperLink) => Promise<Answer>): Promise<Answer> {
    if (!this.link) throw timedOut()
    return withinTime(call(this.link), KEEPER_SILENT_MS)
  }

  /** Ends every shell until somebody needs them again. */
  sleep(): void {
    this.phase = 'asleep'
    for (const pane of this.layout.record.panes) {
      this.end(pane)
      pane.terminal = { phase: 'awaited' }
    }
  }

  wake(): void {
    if (this.phase !== 'asleep') return
    this.phase = 'awake'
    this.restored = this.restored.then(() => this.startShells())
  }

  close(): void {
    this.phase = 'closed'
    this.link?.close()
  }

  private async restore(): Promise<void> {
    const link = await this.keeper.reach()
    // The next service already keeps the layout.
    if (this.phase === 'closed') return link.close()
    this.link = link
    if (!this.keeper.isOfThisBuild(link.keeper)) link.endWhenEmpty()
    for (const terminal of link.held) this.adopt(terminal)
    // What happened while there was no link is told now, about terminals that are known again.
    link.onEvent(event => this.hear(link, event))
    link.onClosed(() => this.lose())
    this.applyScrollback()
    await this.startShells()
  }

  private lose(): void {
    this.link = undefined
    if (this.phase === 'closed') return
    const running = this.layout.record.panes.flatMap(({ terminal }) =>
      terminal.phase === 'running' ? [terminal.terminalId] : [],
    )
    for (const pane of this.layout.record.panes) {
      if (pane.terminal.phase === 'running') this.bereft.add(pane)
      pane.terminal = { phase: 'awaited' }
    }
    this.isKeeperLost = true
    this.restored = this.restore().then(() => {
      this.isKeeperLost = false
      this.announcements.tellStateChanged('RESYNC_REQUIRED')
      const lost = running.filter(id => !this.link?.held.some(({ terminalId }) => terminalId === id))
      if (lost.length > 0) this.tellLost(lost.length)
    })
  }

  private adopt(held: HeldTerminal): void {
    const { terminalId, paneId, title, folder, appKind, rows, columns } = held
    if (this.unwanted.has(terminalId)) {
      this.endTerminal(terminalId)
      return
    }
    const terminal: Pane['terminal'] =
      held.exitCode === undefined ? { phase: 'running', terminalId } : { phase: 'exited', terminalId }
    const known = this.layout.record.panes.find(({ id }) => id === paneId)
    const pane = Object.assign(known ?? { id: paneId }, { title, folder, appKind, rows, columns, terminal })
    this.bereft.delete(pane)
    if (known) this.layout.paneChanged()
    else this.layout.addTab(newTab('', pane), pane)
    this.programs?.statusChanged(pane, held.programStatus ?? undefined)
  }

  private async startShells(): Promise<void> {
    const awaited = this.layout.record.panes.filter(
      pane => pane.terminal.phase === 'awaited' && this.lateFolders.get(pane) !== 'awaited',
    )
    for (const pane of awaited) this.programs?.statusChanged(pane, undefined)
    if (this.phase !== 'awake') return
    await Promise.all(
      awaited.map(async pane => {
        try {
          const isLate = this.lateFolders.delete(pane)
          if (isLate || (await this.hasFolder(pane))) await this.openShell(pane)
          // A question about the folder may have taken the beginning of a line, and goes only now.
          if (isLate) this.typedAt.set(pane, performance.now())
          // Somebody may have closed it meanwhile.
          if (!this.layout.record.panes.includes(pane)) this.end(pane)
        } catch (error) {
          // Without a link the pane is awaited again, and the next link brings its shell.
          if (!this.link) return
          this.end(pane)
          pane.terminal = { phase: 'failed', reason: errorMessage(error) }
        }
        this.layout.paneChanged()
      }),
    )
    if (this.isOverdue) this.announcements.tellStateChanged('RESYNC_REQUIRED')
    this.isOverdue = false
  }

  private async hasFolder(pane: Pane): Promise<boolean> {
    const failure = await withinTime(folderFailure(pane), FIRST_LOOK_MS).catch(timedOut)
    if (!failure) return true
    // On a drive that does not answer it is not missing.
    if (failure.code !== 'TIMED_OUT') pane.terminal = { phase: 'failed', reason: errorMessage(failure) }
    void this.startWithFolder(pane)
    return false
  }

  /** Many a drive is there, or answers, only some time after its machine has started. */
  private async startWithFolder(pane: Pane): Promise<void> {
    this.lateFolders.set(pane, 'awaited')
    this.bereft.add(pane)
    const isWanted = () => this.phase !== 'closed' && this.layout.record.panes.includes(pane)
    while (isWanted() && (await folderFailure(pane))) await sleep(FOLDER_PAUSE_MS, undefined, { ref: false })
    if (!isWanted()) return
    this.lateFolders.set(pane, 'found')
    if (pane.terminal.phase === 'failed') pane.terminal = { phase: 'awaited' }
    this.restored = this.restored.then(() => {
      this.isOverdue = true
      return this.startShells()
    })
  }

  private async openShell(pane: Pane): Promise<void> {
    const environment = await terminalEnvironment()
    const { id: paneId, folder, rows, columns } = pane
    await followAccount(this.settings)
    const program = await findShell(this.settings.value)
    const { scrollbackLines } = this.settings.value
    const terminalId = randomUUID()
    // Set before the keeper answers, since the shell may speak at once.
    pane.terminal = { phase: 'running', terminalId }
    pane.appKind = 'shell'
    pane.title = ''
    await this.ask(link =>
      link.open({
        paneId,
        terminalId,
        program,
        arguments: [],
        folder,
        environment,
        rows,
        columns,
        scrollbackLines,
        appearance: this.appearance,
      }),
    )
  }

  private endTerminal(terminalId: string): void {
    this.unwanted.add(terminalId)
    this.link?.end(terminalId).then(
      () => this.unwanted.delete(terminalId),
      () => {},
    )
  }

  private hear(link: KeeperLink, event: KeeperEvent): void {
    if (event.kind === 'frame') {
      this.passOn(link, event.viewId, event.frame)
      return
    }
    const pane = this.paneOf(event.terminalId)
    if (pane) this.note(pane, event)
    if ('eventId' in event) link.acknowledge(event.eventId)
  }

  private note(pane: Pane, event: Exclude<KeeperEvent, { kind: 'frame' }>): void {
    const { terminalId } = event
    switch (event.kind) {
      case 'exited':
        pane.terminal = { phase: 'exited', terminalId }
        this.layout.paneChanged()
        this.programs?.statusChanged(pane, undefined)
        this.announcements.tell({ terminalExited: { paneId: pane.id, exitCode: event.exitCode } })
        return
      case 'commandStarted':
        for (const listener of this.commandListeners) listener(pane, 'started')
        return
      case 'prompted':
        for (const listener of this.commandListeners) listener(pane, 'prompted')
        return
      case 'commandFinished': {
        const { command, durationMs } = event
        this.programs?.commandFinished(pane)
        for (const listener of this.commandListeners) listener(pane, event)
        this.announcements.tell({
          terminalTaskCompleted: { paneId: pane.id, terminalId, command, durationMs },
        })
        return
      }
      case 'title':
        // Not stored: agents animate theirs, and the keeper tells the present one.
        pane.title = event.title
        this.announcements.namesChanged()
        return
      case 'folder':
        pane.folder = event.folder
        this.layout.paneMoved()
        return
      case 'foregroundProgram':
        pane.appKind = event.appKind
        this.announcements.namesChanged()
        return
      case 'programStatus':
        this.programs?.statusChanged(pane, event.status ?? undefined)
        return
      case 'bell':
        return
    }
  }

  private paneOf(terminalId: string): Pane | undefined {
    const panes = [...this.layout.record.panes, ...this.starting]
    return panes.find(({ terminal }) => 'terminalId' in terminal && terminal.terminalId === terminalId)
  }

  private untilRestored(longestMs = KEEPER_SILENT_MS): Promise<void> {
    return withinTime(this.restored, longestMs).catch(error => {
      this.isOverdue = true
      throw error
    })
  }
}

/** The keeper takes any folder, and only the terminal's screen would tell why nothing starts there. */
async function requireShellFolder(folder: string): Promise<void> {
  await requireFolder(folder)
  const mayEnter = askDisk(folder, () => access(folder, constants.X_OK))
  await mayEnter.catch(error => Promise.reject(fileFailure(error, folder)))
}

function folderFailure({ folder }: Pane): Promise<Failure | undefined> {
  return requireShellFolder(folder).then(
    () => undefined,
    failure => failure,
  )
}
