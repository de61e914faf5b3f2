import { createStore } from 'zustand/vanilla'
import { shownErrorMessage } from '../../../domain/error-message'
import type { DirectoryListing, FileEntry } from '../../../domain/files/file-records'
import {
  entryMatchesInput,
  type FolderProposal,
  folderToListForInput,
  newFolderProposal,
} from '../../../domain/files/folder-completion'
import {
  childFilePath,
  cleanFilePath,
  parentFolderPath,
  trimTrailingSeparators,
  withTrailingSeparator,
} from '../../../domain/files/paths'
import { resolveTypedPath } from '../../../domain/files/typed-path'
import { t } from '../../../locales/i18n'

interface FolderBrowsingState {
  /** The folder that the user is in, null before the first answer. */
  listing: DirectoryListing | null
  /** What stands in the path field. */
  text: string
  /** The folder from which a relative path in the field leads on. */
  start: string
  /** Empty until it has been asked for. */
  home: string
  /** The row that the arrow keys have reached. */
  activeIndex: number | null
  phase: 'ready' | 'loading' | 'creating'
  error: string | null
}

/** Walks through the folders of the shown machine, and makes new ones. */
export class FolderBrowsing {
  readonly store = createStore<FolderBrowsingState>(() => ({
    listing: null,
    text: '',
    start: '/',
    home: '',
    activeIndex: null,
    phase: 'ready',
    error: null,
  }))
  #newestRequest = 0
  /** The folder that was asked for last, also one that could not be listed. */
  #asked = ''
  /** Typing opens folders, and the Enter that ends it may come before their answer. */
  #opening: Promise<void> | undefined

  /** Lists a folder. The empty path is the home folder. */
  open(path: string): Promise<void> {
    this.#opening = this.#go('loading', () => this.#list(path))
    return this.#opening
  }

  /** Narrows the rows down, and lists each folder that the text comes to. */
  type(text: string): void {
    this.store.setState({ text, activeIndex: null })
    void this.#followText()
  }

  /** Goes where the active row or the path field says. */
  async submit(): Promise<void> {
    await this.#opening
    const state = this.store.getState()
    if (state.phase !== 'ready') return
    const { folders, newFolder } = folderRows(state)
    const folder = state.activeIndex === null ? undefined : folders[state.activeIndex]
    if (folder) await this.open(folder.path)
    else if (newFolder && state.activeIndex !== null) await this.create(newFolder)
    else await this.#go('loading', () => listTypedFolder(state))
  }

  /** The chosen folder, as soon as what was typed has been followed. */
  async chooseFolder(): Promise<string | undefined> {
    await this.#opening
    return chosenFolder(this.store.getState())
  }

  async create({ path }: FolderProposal): Promise<void> {
    if (this.store.getState().phase !== 'ready') return
    await this.#go('creating', async () => {
      await quilfen.createDirectory(path)
      return quilfen.listDirectory(path)
    })
  }

  moveActiveRow(direction: 1 | -1): void {
    const state = this.store.getState()
    const { folders, newFolder } = folderRows(state)
    const count = folders.length + (newFolder ? 1 : 0)
    const start = state.activeIndex ?? (direction > 0 ? -1 : 0)
    if (count > 0) this.store.setState({ activeIndex: (start + direction + count) % count })
  }

  /** Writes the first matching folder, or the active one, into the path field. False when it stands there. */
  complete(): boolean {
    const state = this.store.getState()
    const folder = folderRows(state).folders[state.activeIndex ?? 0]
    const text = folder && withTrailingSeparator(folder.path)
    if (!text || text === state.text) return false
    this.store.setState({ text, activeIndex: null })
    return true
  }

  /** Forgets what is under way. */
  leave(): void {
    this.#newestRequest++
  }

  /** Lists the folder that the text has come to. */
  async #followText(): Promise<void> {
    const state = this.store.getState()
    if (!state.listing) return
    const isHomeUnknown = isInHome(state.text) && state.home === ''
    const folder = isHomeUnknown ? '' : folderToListForInput(this.#asked, typedPath(state))
    if (folder === null) return
    this.#opening = this.#go('loading', () => this.#list(folder), 'followsText')
    await this.#opening
  }

  async #list(folder: string): Promise<DirectoryListing> {
    this.#asked = folder
    const listing = await quilfen.listDirectory(folder)
    if (folder === '') this.store.setState({ home: listing.path })
    return listing
  }

  /** Only the newest request may say how it went. What is typed meanwhile stays in the path field. */
  async #go(
    phase: 'loading' | 'creating',
    list: () => Promise<DirectoryListing>,
    reason: 'followsText' | 'leavesFolder' = 'leavesFolder',
  ): Promise<void> {
    const request = ++this.#newestRequest
    const { text } = this.store.getState()
    this.store.setState({ phase, error: null })
    try {
      const listing = await list()
      if (request !== this.#newestRequest) return
      const now = this.store.getState()
      const follows = reason === 'followsText'
      this.#asked = listing.path
      this.store.setState({
        listing,
        start: follows && isRelative(now.text) ? now.start : listing.path,
        text: follows || now.text !== text ? now.text : withTrailingSeparator(listing.path),
        activeIndex: null,
        phase: 'ready',
      })
      await this.#followText()
    } catch (failure) {
      if (request === this.#newestRequest) {
        this.store.setState({ phase: 'ready', error: shownErrorMessage(failure) })
      }
    }
  }
}

/** The listed folder, or one in it whose whole name has been typed. None while the text leads elsewhere. */
export function chosenFolder(state: FolderBrowsingState): string | undefined {
  const { listing, phase } = state
  if (!listing || phase !== 'ready') return undefined
  const typed = trimTrailingSeparators(typedPath(state))
  const { path, entries } = listing
  if (entries.some(entry => entry.isDirectory && entry.path === typed)) return typed
  return typed === path || parentFolderPath(typed) === path ? path : undefined
}

interface FolderRows {
  folders: readonly FileEntry[]
  /** The folder that the text would make. It is offered only when no folder matches. */
  newFolder: FolderProposal | null
}

/** What can be chosen now. Only folders can, but a file's name is taken as well. */
export function folderRows(state: FolderBrowsingState): FolderRows {
  const { listing, phase } = state
  if (!listing || phase === 'loading') return { folders: [], newFolder: null }
  const { path, entries } = listing
  const typed = typedPath(state)
  const folders = entries.filter(entry => entry.isDirectory && entryMatchesInput(path, entry.path, typed))
  const takenPaths = entries.map(entry => entry.path)
  return { folders, newFolder: folders.length > 0 ? null : newFolderProposal(path, typed, takenPaths) }
}

/** The path in the field as far as it has come. Behind its last slash stands the start of a name. */
function typedPath({ text, start, home }: FolderBrowsingState): string {
  const typed = text.trim()
  const path = isInHome(text) ? home + typed.slice(1) : isRelative(text) ? childFilePath(start, typed) : typed
  const nameAt = path.lastIndexOf('/') + 1
  return childFilePath(cleanFilePath(path.slice(0, nameAt)), path.slice(nameAt))
}

function isRelative(text: string): boolean {
  return !/^\s*[/~]/.test(text)
}

function isInHome(text: string): boolean {
  return /^\s*~(?:\/|\s*$)/.test(text)
}

async function listTypedFolder({ text, start }: FolderBrowsingState): Promise<DirectoryListing> {
  const home = isInHome(text) ? (await quilfen.listDirectory('')).path : '/'
  const path = resolveTypedPath(text, start, home)
  const { isDirectory } = await quilfen.statPath(path)
  if (!isDirectory) throw new Error(t('files.browser.chooseFolder'))
  return quilfen.listDirectory(path)
}
