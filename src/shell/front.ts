import { homedir } from 'node:os'
import { basename, dirname } from 'node:path'
import type { AppWindow } from './app-window'
import { hear } from './channel'
import { askUser } from './dialogs/ask-user'
import { isInReach, isThere } from './dialogs/path-listing'
import type { Item } from './menu-item'
import type { HudModel, PathChoiceModel, QuestionModel, ShellWords } from './page/dialog-model'
import { menuStroke, windowOf } from './window/application-window'
import { changeFrameSetup } from './window/frame-scripts'
import { DrawnMenu } from './window/menu'
import { changeSharedSetup } from './window/window-page'

export interface Question extends QuestionModel {
  /** The window that the question stands in; without one it has a small window of its own. */
  over?: AppWindow
}

export interface PathChoice {
  over?: AppWindow
  title: string
  button: string
  from?: string
  take: 'files' | 'folder' | 'any'
  several?: boolean
}

interface TargetChoice {
  over?: AppWindow
  title: string
  button: string
  proposal: string
}

let menuBar = new DrawnMenu([], '')
/** Where the user has last chosen files for a site. */
let lastUploadFolder: string | undefined
let words: ShellWords = {
  language: '',
  cancel: '',
  newFolder: '',
  folderName: '',
  parentFolder: '',
  fileName: '',
  path: '',
  replace: '',
  replaceQuestion: '',
  ok: '',
  username: '',
  password: '',
  moreDownloads: '',
  programs: '',
  sendAgain: '',
  upload: '',
}

/** Does what the user chooses in the menu bar. */
export function serveMenuBar(): void {
  menuStroke.on(({ window, stroke }) => menuBar.actOnStroke(stroke, window))
  hear('shell:menu-item', ({ window }, id) => menuBar.act(id as number, windowOf(window)))
}

export function setWords(shellWords: ShellWords): void {
  words = shellWords
  const { language, ok, cancel, username, password, moreDownloads, programs, sendAgain } = shellWords
  changeSharedSetup({
    words: { language, ok, cancel, username, password, moreDownloads, programs, sendAgain },
  })
}

/** Replaces the whole menu bar. */
export function setMenuBar(menus: Item[]): void {
  menuBar = new DrawnMenu(menus, words.language)
  changeSharedSetup({ menus: menuBar.entries })
  changeFrameSetup({ menu: menuBar.strokes })
}

/** Opens a menu at the pointer and gives the index of the chosen item. */
export async function popUp(window: AppWindow, items: Item[]): Promise<number | null> {
  const menu = new DrawnMenu(items, words.language)
  const id = (await askUser(window, 'shell:pop-up', menu.entries)) as number | null | undefined
  if (id === null || id === undefined) return null
  menu.act(id, windowOf(window))
  return id
}

/** Asks the user and gives the index of a button. */
export async function question({ over, ...model }: Question): Promise<number> {
  return ((await askUser(over, 'shell:question', model)) as number | undefined) ?? model.escape
}

export function choose({ over, several = false, ...choice }: PathChoice): Promise<string[]> {
  return askForPaths(over, { ...choice, several })
}

/** Lets the user choose the files that a site gets. */
export async function chooseForSite(over: AppWindow, host: string, several: boolean): Promise<string[]> {
  const { upload } = words
  const title = host === '' ? upload : `${upload} · ${host}`
  const paths = await askForPaths(over, {
    title,
    button: upload,
    from: lastUploadFolder,
    take: 'files',
    several,
    isSudden: true,
  })
  if (paths[0] !== undefined) lastUploadFolder = dirname(paths[0])
  return paths
}

/** Lets the user name a file to be written, and asks before it gives the name of one that exists. */
export async function chooseTarget(choice: TargetChoice): Promise<string | null> {
  const { over, title, button, proposal } = choice
  const place = { from: dirname(proposal), name: basename(proposal) }
  const [path] = await askForPaths(over, { title, button, ...place, take: 'files', several: false })
  if (path === undefined) return null
  if (!(await isThere(path))) return path
  const answer = await question({
    over,
    tone: 'warning',
    message: words.replaceQuestion,
    detail: path,
    buttons: [words.cancel, words.replace],
    enter: 0,
    escape: 0,
  })
  return answer === 1 ? path : chooseTarget({ ...choice, proposal: path })
}

async function askForPaths(
  over: AppWindow | undefined,
  choice: Omit<PathChoiceModel, 'from' | 'words'> & { from?: string },
): Promise<string[]> {
  // Not every account has a folder for downloads, and that may lie on a drive that has gone.
  const from = choice.from && (await isInReach(choice.from)) ? choice.from : homedir()
  const model: PathChoiceModel = { ...choice, from, words }
  return ((await askUser(over, 'shell:choose-paths', model)) as string[] | undefined) ?? []
}

/** Shows where the user has got to, above everything in the window. */
export function showHud(window: AppWindow, model: HudModel): void {
  windowOf(window).contents.tell('shell:hud', model)
}
