/** A question as the page draws it. */
export interface QuestionModel {
  tone: 'info' | 'question' | 'warning' | 'error'
  title?: string
  message: string
  detail?: string
  buttons: string[]
  /** The index of the button that Return presses. */
  enter: number
  /** The index that Escape and closing the question stand for. */
  escape: number
}

/** A choice of paths as the page draws it. */
export interface PathChoiceModel {
  title: string
  button: string
  from: string
  take: 'files' | 'folder' | 'any'
  several: boolean
  /** A site has opened it, which its user may not have expected. */
  isSudden?: boolean
  /** With it the user names a file that is to be written, and this is the proposal. */
  name?: string
  words: ShellWords
}

/** The few words that the shell draws by itself, in the user's language. */
export interface ShellWords {
  /** The tag of the language that they and all questions are in. */
  language: string
  cancel: string
  newFolder: string
  folderName: string
  parentFolder: string
  fileName: string
  path: string
  replace: string
  replaceQuestion: string
  /** For what sites ask the user. */
  ok: string
  username: string
  password: string
  moreDownloads: string
  /** A site wants to call those of the user's computer. */
  programs: string
  /** Loading a page anew would send a form a second time. */
  sendAgain: string
  /** Also for giving them files. */
  upload: string
}

export interface FolderListing {
  /** The folder's full path. */
  folder: string
  /** Absent at the top. */
  parent?: string
  entries: FolderEntry[]
  /** The name of the entry that was asked for, when the path was not a folder's. */
  chosen?: string
}

export interface FolderEntry {
  name: string
  path: string
  isFolder: boolean
}

/** Names where the user has got to. */
export interface HudModel {
  title: string
  label: string
}
