import { resolve } from 'node:path'
import type { ToolCall } from './tool-messages'

export const HELP = `quilfen lets agents, scripts and people in a terminal talk to Quillfen Terminal.

Usage:
  quilfen notify <title> [text]
      Puts a notification into this machine's list, where it stays for 14 days. The text is Markdown.
      From a terminal of Quillfen it leads back to that terminal. The first goes out at once; those
      of the next 30 seconds follow as one, and exact repeats are dropped.

  quilfen open <path>
      Asks the window that was used last to show a file, in the workspace of this terminal.

Examples:
  make test; quilfen notify "Tests ended" "Status **$?**"
  quilfen open src/main.ts

Every terminal of Quillfen has QUILFEN_PANE_ID and the secret QUILFEN_PANE_KEY. Without them, as in a
cron job, only notify works. A failure is one sentence on standard error, with status 1.`

/** Throws a sentence for words that make no command. */
export function readCommand([verb, ...words]: string[]): ToolCall | 'help' {
  if (verb === undefined || verb === 'help' || [verb, words[0]].some(isHelpOption)) return 'help'
  const [first, second = ''] = words
  switch (verb) {
    case 'notify':
      if (!first || words.length > 2) throw usage('notify <title> [text], with quotes around several words')
      return { verb, given: { title: first, text: second } }
    case 'open':
      if (!first || words.length > 1) throw usage('open <path>')
      return { verb, given: { path: resolve(first) } }
    default:
      throw new Error(`There is no command "${verb}": see quilfen --help.`)
  }
}

function isHelpOption(word: string | undefined): boolean {
  return word === '--help' || word === '-h'
}

function usage(form: string): Error {
  return new Error(`Write quilfen ${form}.`)
}
