import { LONGEST_PATH } from '../../files/clean-path'
import type { Emulator } from '../emulator/emulator'

const PROMPT_AND_COMMAND = 133
const FOLDER = 7

export interface ShellMarksListener {
  folderChanged(folder: string): void
  commandStarted(): void
  /** Not every shell knows the text of the command. */
  commandFinished(command: string, durationMs: number, exitCode: number): void
  /** The process groups of what the shell runs in the background, or has suspended. */
  prompted(jobs: number[]): void
}

/**
 * Shells started by `startLoginShell` mark their prompts and commands. The marks carry the pane's key, since any file
 * that a program prints may hold marks, too. The mark of the folder is a common one without a key: it counts while the
 * shell itself speaks.
 */
export function hearShellMarks(emulator: Emulator, paneKey: string, listener: ShellMarksListener): void {
  let isPrompting = false
  let command: { text: string; startedAt: number } | undefined

  emulator.onOperatingSystemCommand(PROMPT_AND_COMMAND, mark => {
    const [kind, key, ...text] = mark.split(';')
    if (key !== paneKey) return true
    if (kind === 'C') {
      isPrompting = false
      command = { text: text.join(';').trim(), startedAt: performance.now() }
      listener.commandStarted()
    } else if (kind === 'D') {
      const [exitCode, jobs = ''] = text
      isPrompting = true
      listener.prompted((jobs.match(/\d+/g) ?? []).map(Number))
      if (command) {
        const durationMs = Math.round(performance.now() - command.startedAt)
        listener.commandFinished(command.text, durationMs, Number(exitCode))
      }
      command = undefined
    }
    return true
  })

  emulator.onOperatingSystemCommand(FOLDER, address => {
    const folder = isPrompting ? folderOf(address) : undefined
    if (folder && folder.length <= LONGEST_PATH) listener.folderChanged(folder)
    return true
  })
}

function folderOf(address: string): string | undefined {
  const [, path] = /^file:\/\/[^/]*(\/.*)$/s.exec(address) ?? []
  try {
    return path && decodeURIComponent(path)
  } catch {
    return path
  }
}
