import { createStore } from 'zustand/vanilla'
import { shownErrorMessage } from '../../../domain/error-message'
import type { DirectoryListing, FileEntry } from '../../../domain/files/file-records'
import {
  entryMatchesInput,
  type FolderProposal,
  folderToListForInput,
  newFolderProposal,
} from '../../../domain/files/folder-completion'
import { withTrailingSeparator } from '../../../domain/files/paths'
import { resolveTypedPath } from '../../../domain/files/typed-path'
import { t } from '../../../locales/i18n'

interface FolderBrowsingState {
  /** The folder that the user is in, null before the first answer. */
  listing: DirectoryListing | null
  /** What stands in the path field. */
  text: string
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
    activeIndex: null,
    phase: 'ready',
    error: null,
  }))
  #newestRequest = 0
  /** Typing opens folders, and the Enter that ends it may come before their answer. */
  #opening: Promise<void> | undefined

  /** Lists a folder. The empty path is the home folder. */
  open(path: string): Promise<void> {
    this.#opening = this.#go('loading', () => quilfen.listDirectory(path))
    return this.#opening
  }

  /** Narrows the rows down, and goes up as soon as the folder's own path is being erased. */
  type(text: string): void {
    const { listing } = this.store.getState()
    const ancestor = listing && folderToListForInput(listing.path, text)
    if (ancestor) void this.open(ancestor)
    // After that, so that the text stays.
    this.store.setState({ text, activeIndex: null })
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

  /** The folder that the path field names, also one that was only typed. Where there is none, the error says why. */
  async chooseFolder(): Promise<string | undefined> {
    await this.#opening
    const state = this.store.getState()
    const shown = state.listing?.path
    if (shown && state.text === withTrailingSeparator(shown)) return shown
    await this.#go('loading', () => listTypedFolder(state))
    const { listing, phase, error } = this.store.getState()
    return phase === 'ready' && error === null ? listing?.path : undefined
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

  /** Only the newest request may say how it went. What is typed meanwhile stays in the path field. */
  async #go(phase: 'loading' | 'creating', list: () => Promise<DirectoryListing>): Promise<void> {
    const request = ++this.#newestRequest
    const { text } = this.store.getState()
    this.store.setState({ phase, error: null })
    let change: Partial<FolderBrowsingState>
    try {
      const listing = await list()
      change = { listing, activeIndex: null }
      if (this.store.getState().text === text) change.text = withTrailingSeparator(listing.path)
    } catch (failure) {
      change = { error: shownErrorMessage(failure) }
    }
    if (request === this.#newestRequest) this.store.setState({ ...change, phase: 'ready' })
  }
}

/** What `chooseFolder` would look for. Nothing while the rows are not there. */
export function namedFolder({ phase, listing, text }: FolderBrowsingState): string | undefined {
  if (phase !== 'ready' || !listing) return undefined
  return text === withTrailingSeparator(listing.path) ? listing.path : text.trim() || undefined
}

interface FolderRows {
  folders: readonly FileEntry[]
  /** The folder that the text would make. It is offered only when no folder matches. */
  newFolder: FolderProposal | null
}

/** What can be chosen now. Only folders can, but a file's name is taken as well. */
export function folderRows({ listing, text, phase }: FolderBrowsingState): FolderRows {
  if (!listing || phase === 'loading') return { folders: [], newFolder: null }
  const { path, entries } = listing
  const folders = entries.filter(entry => entry.isDirectory && entryMatchesInput(path, entry.path, text))
  const takenPaths = entries.map(entry => entry.path)
  return { folders, newFolder: folders.length > 0 ? null : newFolderProposal(path, text, takenPaths) }
}

async function listTypedFolder({ listing, text }: FolderBrowsingState): Promise<DirectoryListing> {
  const isInHome = text.trimStart().startsWith('~')
  const home = isInHome ? (await quilfen.listDirectory('')).path : '/'
  const path = resolveTypedPath(text, listing?.path ?? '/', home)
  const { isDirectory } = await quilfen.statPath(path)
  if (!isDirectory) throw new Error(t('files.browser.chooseFolder'))
  return quilfen.listDirectory(path)
}
