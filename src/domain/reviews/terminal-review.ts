import { parseJson } from '../parse-json'
import { isPlainRecord } from '../plain-record'
import { shellQuotePath } from '../terminals/shell-quote-path'

/** A terminal that an agent has opened for the user to look at, and how to open it again. */
export interface TerminalReviewConnection {
  id: string
  machineId: string
  workspaceId: string
  ownerSessionTabId: string
  ownerPaneId: string
  ownerAgentId: string
  reviewSessionTabId: string
  reviewPaneId: string
  /** The terminal began with this program, with the script below, or with neither. */
  initialExecutable: string
  initialArguments: readonly string[]
  initialShellScript: string
}

const LONGEST_TEXT = 4096
const LONGEST_SCRIPT = 65_536
const MOST_ARGUMENTS = 100

const ID_FIELDS = [
  'id',
  'machineId',
  'workspaceId',
  'ownerSessionTabId',
  'ownerPaneId',
  'ownerAgentId',
  'reviewSessionTabId',
  'reviewPaneId',
]

export function isTerminalReviewConnection(value: unknown): value is TerminalReviewConnection {
  if (!isPlainRecord(value)) return false
  const { initialExecutable, initialArguments, initialShellScript } = value
  return (
    ID_FIELDS.every(field => isText(value[field], LONGEST_TEXT) && value[field] !== '') &&
    isText(initialExecutable, LONGEST_TEXT) &&
    isText(initialShellScript, LONGEST_SCRIPT) &&
    Array.isArray(initialArguments) &&
    initialArguments.length <= MOST_ARGUMENTS &&
    initialArguments.every(argument => isText(argument, LONGEST_TEXT))
  )
}

/** As a page has stored them. Each that is not valid is left out. */
export function readTerminalReviewConnections(text: string | null): TerminalReviewConnection[] {
  const stored = parseJson(text ?? '')
  return Array.isArray(stored) ? stored.filter(isTerminalReviewConnection) : []
}

/** What to type into a new shell for the same terminal. Empty when that was a plain shell. */
export function initialCommand(connection: TerminalReviewConnection): string {
  const { initialExecutable, initialArguments, initialShellScript } = connection
  if (initialShellScript !== '' || initialExecutable === '') return initialShellScript
  return [initialExecutable, ...initialArguments].map(shellQuotePath).join('').slice(0, -1)
}

function isText(value: unknown, longest: number): value is string {
  return typeof value === 'string' && value.length <= longest
}
