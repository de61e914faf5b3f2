import { spawn } from 'node:child_process'
import { dirname } from 'node:path'
import { pathToFileURL } from 'node:url'
import { mailLink } from '../domain/browser/mail-link'
import { findProgram } from '../infrastructure/find-program'
import type { AppWindow } from './app-window'
import type { Display } from './display'
import { inTime } from './in-time'
import type { On } from './subscription'
import { watchWaking } from './waking'
import { askAnyPage, windowOf } from './window/application-window'

/** Chromium never answers when the program that has filled the clipboard ends just then. */
const LONGEST_READING_MS = 5000

/** Only pages reach the clipboard, so it needs an open window. */
export const clipboard = {
  async writeText(text: string): Promise<void> {
    await askAnyPage('shell:write-text', text)
  },
  async writeImage(png: Uint8Array): Promise<void> {
    await askAnyPage('shell:write-image', png)
  },
  async readImage(): Promise<Uint8Array | null> {
    const image = await inTime(askAnyPage('shell:read-image'), LONGEST_READING_MS)
    return (image ?? null) as Uint8Array | null
  },
}

/** Makes a Mac ask its user, who decides for the program that records: Chromium. */
export async function canRecord(window: AppWindow): Promise<boolean> {
  return (await windowOf(window).contents.ask('shell:can-record')) === true
}

/** Opens a web address in the user's browser; other addresses open nothing. */
export async function openAddress(url: string): Promise<void> {
  if (/^https?:\/\//i.test(url)) await openWithDesktop(url)
}

/** Opens a new mail in the user's program for them, with what a site may write into it. */
export async function writeMail(link: string): Promise<void> {
  const mail = mailLink(link)
  if (mail) await openWithDesktop(mail)
}

export function openFile(path: string): Promise<void> {
  return openWithDesktop(path)
}

/** Shows an entry in the file manager. */
export async function reveal(path: string): Promise<void> {
  if (process.platform === 'darwin') return openWithDesktop(path, '-R')
  const { callBus } = await import('./session-bus')
  // Without a file manager on the bus, the entry's folder opens and nothing is selected.
  await callBus(FILE_MANAGER, 'ShowItems', 'ass', [pathToFileURL(path).href], '').catch(() =>
    openWithDesktop(dirname(path)),
  )
}

const FILE_MANAGER = {
  destination: 'org.freedesktop.FileManager1',
  path: '/org/freedesktop/FileManager1',
  interface: 'org.freedesktop.FileManager1',
}

/** The computer has resumed, or the screen has been unlocked. */
export const woke: On<'resumed' | 'unlocked'> = watchWaking

/** The displays, the primary one first. Only pages know them, so it needs an open window. */
export async function displays(): Promise<Display[]> {
  return (await askAnyPage('shell:displays')) as Display[]
}

/** On some desktops the opener lives as long as the program it has started. */
const FAILURE_LIMIT_MS = 1000

async function openWithDesktop(target: string, ...flags: string[]): Promise<void> {
  const program = await findProgram(process.platform === 'darwin' ? 'open' : 'xdg-open')
  const opener = spawn(program, [...flags, target], {
    detached: true,
    stdio: 'ignore',
  })
  opener.unref()
  return new Promise((resolve, reject) => {
    setTimeout(resolve, FAILURE_LIMIT_MS)
    opener.on('error', reject)
    opener.on('exit', status => {
      if (status === 0) resolve()
      else reject(new Error(`The desktop could not open ${target}.`))
    })
  })
}
