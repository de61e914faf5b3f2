import { carriesLogin, parseWebAddress } from '../web-address'

/** What an agent can do with a page, in the order in which the tool lists it. */
export const BROWSER_ACTIONS = [
  'overview',
  'inspect',
  'look',
  'logs',
  'navigate',
  'back',
  'forward',
  'reload',
  'hover',
  'click',
  'fill',
  'type',
  'key',
  'select',
  'check',
  'scroll',
  'drag',
  'upload',
  'wait',
  'handoff',
] as const
export type BrowserAction = (typeof BROWSER_ACTIONS)[number]

export const LOOKING_ACTIONS: readonly unknown[] = ['overview', 'inspect', 'look', 'logs']

/** The commands that can change the page. Their answer is what has changed. */
export const MUTATING_ACTIONS: readonly unknown[] = BROWSER_ACTIONS.filter(
  action => !LOOKING_ACTIONS.includes(action) && action !== 'handoff',
)

/** These lead away from whatever stands in the page, and help also where it does not answer any more. */
export const WAYS_ON: readonly unknown[] = ['navigate', 'reload', 'back', 'forward']

/** A command as an agent has written it. Each action checks the fields that it reads. */
export interface BrowserAutomationCommand {
  action?: unknown
  ref?: unknown
  region?: unknown
  x?: unknown
  y?: unknown
  to?: unknown
  button?: unknown
  count?: unknown
  url?: unknown
  text?: unknown
  keys?: unknown
  key?: unknown
  option?: unknown
  checked?: unknown
  files?: unknown
  drop?: unknown
  for?: unknown
  timeout?: unknown
  detail?: unknown
}

export const INVALID_COMMAND = 'Invalid browser command.'
export const UNKNOWN_ACTION = 'Unknown browser action.'
export const USER_IN_CONTROL =
  'The user is controlling this page. Wait for them to choose Hand back to agent in the browser.'
export const CONTROL_STOPPED = 'Browser control stopped.'
export const STOPPED_DURING = 'Browser control stopped during the command.'
export const STOPPED_HALFWAY = 'Browser control stopped during the command. Inspect before retrying.'
export const STOPPED_AFTER_PRESS =
  'Browser control stopped after your press was made. Its outcome is unknown and may still come. Inspect before retrying.'
export const NO_ANSWER = 'The page does not answer. Inspect before retrying; if that fails too, reload it.'

const LONGEST_TEXT = 20_000
const FARTHEST_SCROLL = 20_000
const LONGEST_WAIT_MS = 30_000
const DEFAULT_WAIT_MS = 10_000

export function requireWebAddress(url: unknown): string {
  const address = parseWebAddress(String(url))
  if (!address) throw new Error('Invalid URL.')
  if (!/^https?:$/.test(address.protocol) || carriesLogin(address))
    throw new Error('Use an HTTP(S) URL without credentials.')
  return address.href
}

/** Whether a hover or click names a place in the viewport instead of an element. */
export function pointTarget({ ref, x, y }: BrowserAutomationCommand): boolean {
  if (x === undefined && y === undefined) return false
  if (ref !== undefined) throw new Error('Use either a ref or x and y, not both.')
  if (!Number.isFinite(x) || !Number.isFinite(y)) {
    throw new Error('Click and hover take viewport x and y numbers from look, or a ref.')
  }
  return true
}

export function requireClickOptions({ button, count }: BrowserAutomationCommand): void {
  const isValid = [undefined, 'right'].includes(button as string) && [undefined, 2].includes(count as number)
  if (!isValid) throw new Error('Invalid click options.')
}

/** The lines of a text for a field. */
export function linesForField(text: unknown, isMultiline: boolean): string[] {
  if (text === undefined) throw new Error('Give the text.')
  if (typeof text !== 'string' || text.length > LONGEST_TEXT) throw new Error(TEXT_TOO_LONG)
  const lines = text.split(/\r\n|\r|\n/)
  if (lines.length > 1 && !isMultiline) {
    throw new Error('This single-line field cannot contain line breaks.')
  }
  return lines
}

export function requireTypedText({ text, keys }: BrowserAutomationCommand, isMultiline: boolean): string[] {
  if (keys !== undefined && typeof keys !== 'boolean') throw new Error(TEXT_TOO_LONG)
  const lines = linesForField(text, isMultiline)
  if (keys && lines.some(line => /[\u0000-\u001f\u007f]/.test(line))) {
    throw new Error('Keys mode accepts printable characters and newline only.')
  }
  return lines
}

const TEXT_TOO_LONG = `Text must be at most ${LONGEST_TEXT} characters.`

export function requireScrollDistance({ x = 0, y = 0 }: BrowserAutomationCommand): void {
  const isValid = [x, y].every(
    distance => Number.isFinite(distance) && Math.abs(distance as number) <= FARTHEST_SCROLL,
  )
  if (!isValid) throw new Error('Invalid scroll distance.')
}

export interface BrowserWait {
  for: 'text' | 'gone' | 'navigation' | 'idle' | 'download'
  /** What a failure says that was waited for. */
  subject: string
  timeoutMs: number
}

export function readBrowserWait(command: BrowserAutomationCommand): BrowserWait {
  const { for: condition, text, ref, timeout = DEFAULT_WAIT_MS } = command
  const subject =
    condition === 'text'
      ? typeof text === 'string' && text.trim() !== '' && JSON.stringify(text)
      : condition === 'gone'
        ? typeof ref === 'string' && `${ref} to disappear`
        : ['navigation', 'idle', 'download'].includes(condition as string) && String(condition)
  if (!subject) throw new Error('Invalid wait condition.')
  if (!Number.isFinite(timeout) || Number(timeout) < 0 || Number(timeout) > LONGEST_WAIT_MS) {
    throw new Error(`Wait timeout must be between 0 and ${LONGEST_WAIT_MS}ms.`)
  }
  return { for: condition as BrowserWait['for'], subject, timeoutMs: Number(timeout) }
}
