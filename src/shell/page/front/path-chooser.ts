/*
 * Shows a dialog in which the user walks through folders and picks entries, and answers with their
 * paths. The core supplies the folders: an answer passes through `#load` to `#show`, which redraws
 * the list and sets the choice. `#choose` alone changes the choice, and brings the rows, the name
 * field and the confirm button into line with it. Text in the path or new folder field waits until
 * Enter or a button enters it. Such text and chosen entries exclude each other, since either
 * clears the other.
 */
import { comparableText, readsAlike } from '../../../domain/comparable-text'
import { fileNameStem } from '../../../domain/files/file-names'
import { childFilePath } from '../../../domain/files/paths'
import { answerCore, askCore } from '../core-connection'
import type { FolderEntry, FolderListing, PathChoiceModel } from '../dialog-model'
import { type DialogParts, showDialog } from './dialog'
import { element } from './element'

/** After such a rest, a letter begins another name. */
const TYPING_REST_MS = 1000

/** Lets the user choose files and folders, and answers with their paths; none when it is cancelled. */
export function answerPathChoices(): void {
  answerCore('shell:choose-paths', async (model: PathChoiceModel) => {
    // Fetched before there is a dialog, so that `draw` can fill the list at once.
    const listing = await listFolder(model.from)
    return showDialog<string[]>(finish => new PathChooser(model, finish).draw(listing))
  })
}

function listFolder(path: string): Promise<FolderListing> {
  return askCore('shell:list-folder', path) as Promise<FolderListing>
}

class PathChooser {
  readonly #model: PathChoiceModel
  readonly #finish: (paths: string[]) => void
  readonly #path = element('input', { className: 'field', spellcheck: false })
  readonly #newFolder = element('input', { className: 'field', spellcheck: false })
  readonly #name = element('input', { className: 'field', spellcheck: false })
  readonly #list = element('div', { className: 'path-list', role: 'listbox', tabIndex: 0 })
  readonly #confirm = element('button', { className: 'button is-primary' })
  #listing: FolderListing = { folder: '', entries: [] }
  /**
   * In the order of the rows, by whose index an entry is found.
   */
  #shown: FolderEntry[] = []
  /**
   * In the order of choosing: the first anchors a range made with Shift, the last is where the
   * arrow keys go on from.
   */
  #chosen: FolderEntry[] = []
  #showsHidden = false
  /** The beginning of the name that is being typed. */
  #typed = ''
  #typedAt = 0

  constructor(model: PathChoiceModel, finish: (paths: string[]) => void) {
    this.#model = model
    this.#finish = finish
    this.#list.ariaMultiSelectable = String(model.several)
    this.#path.ariaLabel = model.words.path
    this.#newFolder.ariaLabel = model.words.folderName
    this.#newFolder.placeholder = model.words.folderName
    this.#newFolder.onblur = () => {
      if (!this.#newFolder.value) this.#newFolder.remove()
    }
    this.#name.ariaLabel = model.words.fileName
    this.#name.placeholder = model.words.fileName
    this.#name.value = model.name ?? ''
    this.#name.setSelectionRange(0, fileNameStem(this.#name.value, false).length)
    this.#path.oninput = () => {
      // Otherwise `#enterTyped` would take the new folder's name and pass over the path.
      this.#newFolder.remove()
      this.#choose([])
    }
    for (const field of [this.#newFolder, this.#name]) field.oninput = () => this.#choose([])
    this.#confirm.textContent = model.button
    this.#confirm.onclick = async () => {
      // Typed text is entered first, and the dialog stays open if that fails. If a folder is
      // wanted, no name is asked for and the new listing brings no choice, the folder just entered
      // becomes the answer.
      if (this.#hasTyped && !(await this.#enterTyped())) return
      // A typed folder is no answer where files are wanted.
      if (!this.#confirm.disabled) this.#takeChosen()
    }
  }

  draw(listing: FolderListing): DialogParts {
    const { title, words, isSudden } = this.#model
    this.#show(listing)
    const up = element(
      'button',
      { className: 'button', title: words.parentFolder, ariaLabel: words.parentFolder },
      '↑',
    )
    // Without a parent, the same folder is read again.
    up.onclick = () => this.#go(this.#listing.parent ?? this.#listing.folder)
    const newFolder = element('button', { className: 'button' }, words.newFolder)
    newFolder.onclick = async () => {
      // A typed path is entered before, so that the new folder is made in the folder it names.
      if (!this.#hasTyped || (await this.#enterTyped())) this.#nameNewFolder()
    }
    const cancel = element('button', { className: 'button' }, words.cancel)
    cancel.onclick = () => this.#finish([])
    return {
      className: 'path-chooser',
      contents: [
        element('h2', {}, title),
        element('header', {}, up, this.#path),
        this.#list,
        ...(this.#asksForName ? [this.#name] : []),
        element('footer', {}, newFolder, cancel, this.#confirm),
      ],
      focus: this.#asksForName ? this.#name : this.#list,
      takeKey: event => this.#takeKey(event),
      isSudden,
    }
  }

  get #asksForName(): boolean {
    return this.#model.name !== undefined
  }

  #show(listing: FolderListing): void {
    this.#listing = listing
    this.#typed = ''
    this.#list.ariaLabel = listing.folder
    this.#shown = listing.entries.filter(({ name }) => this.#showsHidden || !name.startsWith('.'))
    this.#list.replaceChildren(...this.#shown.map(entry => this.#row(entry)))
    // Must come before `#choose`: with the old path still in the field, `#hasTyped` would keep the
    // confirm button enabled.
    this.#forgetTyped()
    // Looks among hidden entries too, so one of them can be chosen while no row shows it.
    const { entries, chosen = '' } = listing
    const entry =
      entries.find(({ name }) => name === chosen) ?? entries.find(({ name }) => readsAlike(name, chosen))
    this.#choose(entry ? [entry] : [])
    this.#list.focus()
  }

  /** What the list shows or has chosen takes the place of what waits to be entered. */
  #forgetTyped(): void {
    this.#path.value = this.#listing.folder
    this.#newFolder.remove()
    for (const field of [this.#path, this.#newFolder]) field.ariaInvalid = 'false'
  }

  #row(entry: FolderEntry): HTMLElement {
    const row = element(
      'div',
      { className: entry.isFolder ? 'path is-folder' : 'path', role: 'option', title: entry.path },
      entry.name,
    )
    row.onclick = ({ ctrlKey, metaKey, shiftKey }) => {
      if (shiftKey) this.#choose(this.#upTo(entry))
      else this.#choose(ctrlKey || metaKey ? this.#toggled(entry) : [entry])
    }
    row.ondblclick = () => this.#open(entry)
    return row
  }

  #toggled(entry: FolderEntry): FolderEntry[] {
    if (!this.#model.several) return [entry]
    const others = this.#chosen.filter(other => other !== entry)
    // If nothing was taken out, the entry was not chosen yet and goes to the end: with A and B
    // chosen, B leaves A, while C gives A, B, C.
    return others.length < this.#chosen.length ? others : [...others, entry]
  }

  /** All from the first chosen one, which stays the first. */
  #upTo(entry: FolderEntry): FolderEntry[] {
    const from = this.#shown.indexOf(this.#chosen[0] ?? entry)
    const to = this.#shown.indexOf(entry)
    if (!this.#model.several) return [entry]
    // From a first chosen row 4 up to row 1, the slice 1 to 4 is reversed to 4, 3, 2, 1, so that
    // row 4 stays the anchor of the next range.
    return from < to ? this.#shown.slice(from, to + 1) : this.#shown.slice(to, from + 1).reverse()
  }

  /**
   * Typing calls this with an empty choice, which also works out anew whether the confirm button
   * is enabled.
   */
  #choose(wanted: FolderEntry[]): void {
    // A folder among files could not be entered.
    const isMixed = wanted.length > 1 && this.#model.take === 'files'
    const entries = isMixed ? wanted.filter(({ isFolder }) => !isFolder) : wanted
    this.#chosen = entries
    // This also takes the new folder's field out of the list, where it stands first and would
    // shift the rows against `#shown`.
    if (entries.length > 0) this.#forgetTyped()
    for (const [index, row] of [...this.#list.children].entries()) {
      row.ariaSelected = String(entries.includes(this.#shown[index]!))
    }
    // The last chosen one is current. With none, `indexOf` gives -1, no child is found, and the
    // list gets null.
    const current = this.#list.children[this.#shown.indexOf(entries.at(-1)!)]
    current?.scrollIntoView({ block: 'nearest' })
    this.#list.ariaActiveDescendantElement = current ?? null
    // Comes before the test of the name below. A chosen folder leaves the name as it was.
    if (entries[0]?.isFolder === false) this.#name.value = entries[0].name
    // Empty, '.', '..' and whatever holds a slash do not count as a name; '...' and '.a' do.
    const isNamed = this.#asksForName && !/^\.{0,2}$|\//.test(this.#name.value)
    const isEmpty = entries.length === 0 && !isNamed && !this.#hasTyped
    // Where a folder can be the answer, the open one will do, so the button stays enabled.
    this.#confirm.disabled = isEmpty && this.#model.take === 'files'
  }

  /**
   * A file is chosen already by the clicks or keys that led here, and the whole choice becomes the
   * answer.
   */
  #open(entry: FolderEntry): void {
    if (entry.isFolder) this.#go(entry.path)
    else this.#takeChosen()
  }

  /** Without a chosen entry the folder itself is meant. */
  #takeChosen(): void {
    const { take } = this.#model
    const [first] = this.#chosen
    // A folder is opened where files are wanted. A file is dropped where a folder is wanted, so
    // that the next confirmation no longer finds it.
    if (first?.isFolder && take === 'files') this.#go(first.path)
    else if (first && !first.isFolder && take === 'folder') this.#choose([])
    else if (this.#asksForName) this.#takeName()
    else this.#finish(first ? this.#chosen.map(({ path }) => path) : [this.#listing.folder])
  }

  /** A folder of that name is entered, since no file can replace it. */
  #takeName(): void {
    const { folder, entries } = this.#listing
    const path = childFilePath(folder, this.#name.value)
    if (entries.some(entry => entry.isFolder && entry.path === path)) this.#go(path)
    else this.#finish([path])
  }

  get #newFolderName(): string {
    // The field keeps its text when it is removed, so it counts only while it is in the list.
    return this.#newFolder.isConnected ? this.#newFolder.value : ''
  }

  /** Whether a path or a new folder's name waits to be entered. */
  get #hasTyped(): boolean {
    return this.#newFolderName !== '' || this.#path.value !== this.#listing.folder
  }

  #enterTyped(): Promise<boolean> {
    const name = this.#newFolderName
    if (name === '') return this.#go(this.#path.value)
    return this.#load(this.#newFolder, 'shell:make-folder', this.#listing.folder, name)
  }

  #go(path: string): Promise<boolean> {
    // A failure marks the path field, even when the folder was opened from the list and not typed.
    return this.#load(this.#path, 'shell:list-folder', path, this.#listing.folder)
  }

  #nameNewFolder(): void {
    this.#list.prepend(this.#newFolder)
    this.#newFolder.value = ''
    this.#newFolder.focus()
  }

  /** Shows the listing that the core answers with. Otherwise marks the field whose text was no good, and is false. */
  async #load(field: HTMLInputElement, request: string, ...paths: string[]): Promise<boolean> {
    // When two folders are opened in quick succession, the first answer puts another path into the
    // field, and the second is dropped.
    const text = field.value
    try {
      const listing = (await askCore(request, ...paths)) as FolderListing
      // Meanwhile the user may have typed on, or closed the dialog.
      if (!field.isConnected || field.value !== text) return false
      this.#show(listing)
      return true
    } catch {
      field.ariaInvalid = 'true'
      return false
    }
  }

  #takeKey(event: KeyboardEvent): void {
    // Asks the shadow root, because the document would name only its host. Read before the list
    // handles the key, so that a focus moved by that does not make one Enter count twice.
    const { activeElement } = this.#list.getRootNode() as ShadowRoot
    if (activeElement === this.#list) this.#takeListKey(event)
    if (event.key === 'Escape') this.#finish([])
    // Enter on a button is left to the button itself.
    if (event.key !== 'Enter') return
    if (activeElement === this.#name) this.#confirm.click()
    if (activeElement === this.#path || activeElement === this.#newFolder) this.#enterTyped()
  }

  #takeListKey({ key, ctrlKey, metaKey, shiftKey, timeStamp }: KeyboardEvent): void {
    const hasCommand = ctrlKey || metaKey
    // With nothing chosen this is -1: down goes to 0, and up to -2, which `move` raises to 0.
    const at = this.#shown.indexOf(this.#chosen.at(-1)!)
    const move = (to: number) => {
      // In an empty list the index becomes -1, which finds no entry.
      const entry = this.#shown[Math.min(Math.max(to, 0), this.#shown.length - 1)]
      if (entry) this.#choose(shiftKey ? this.#upTo(entry) : [entry])
    }
    if (key === 'ArrowDown') move(at + 1)
    else if (key === 'ArrowUp') move(at - 1)
    else if (key === 'Home') move(0)
    else if (key === 'End') move(this.#shown.length)
    else if (key === 'Enter' && this.#chosen[0]) this.#open(this.#chosen[0])
    else if (key === 'Enter') this.#confirm.click()
    else if (key === 'Backspace' && this.#listing.parent) this.#go(this.#listing.parent)
    else if (key === 'a' && hasCommand && this.#model.several) this.#choose(this.#shown)
    else if (key === 'h' && ctrlKey) {
      this.#showsHidden = !this.#showsHidden
      // Draws the same listing again, which also puts the choice back to the one it came with.
      this.#show(this.#listing)
    } else if (key.length === 1 && !hasCommand) {
      // An 'r' at 5000 and an 'e' at 5600 look for 're'; with the 'e' at 6200 the search begins
      // again with 'e'.
      const isNewName = timeStamp - this.#typedAt > TYPING_REST_MS
      this.#typed = (isNewName ? '' : this.#typed) + key
      this.#typedAt = timeStamp
      const found = this.#shown.find(({ name }) =>
        comparableText(name).startsWith(comparableText(this.#typed)),
      )
      if (found) this.#choose([found])
    }
  }
}
