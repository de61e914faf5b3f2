import type { AgentState } from './agent'
import type { ProgramStatus } from './program-status'

/** The states of status reports, the most pressing first. */
const REPORTED = ['blocked', 'working', 'error', 'done', 'idle'] as const

/** The "resting" signals are seen rather than told: they do not say whether anything has just ended, or how. */
export type AgentSignal = (typeof REPORTED)[number] | 'resting' | 'restingAtError' | 'suspended'

/**
 * What has happened since the agent last rested. "prompted": no work was seen, but the last key was Enter.
 * "interrupted": work was seen, and the last key would have stopped it.
 */
export type Turn = 'none' | 'prompted' | 'open' | 'interrupted'

export function isAtWork(turn: Turn): boolean {
  return turn === 'open' || turn === 'interrupted'
}

/**
 * What the best source that has spoken says; undefined when that is silent. `processStatus` is the word from Claude
 * Code's process file.
 */
export function readAgentSignal(
  status: ProgramStatus,
  processStatus: string,
  turn: Turn,
): AgentSignal | undefined {
  if (status.isSuspended) return 'suspended'
  // With a command of an earlier turn in the background, Claude Code goes on to report work.
  const isInBackground = hasBackgroundCommand(processStatus)
  const reported = REPORTED.find(
    state => status.reports.includes(state) && !(state === 'working' && isInBackground),
  )
  if (status.reportCount > 0 && (reported || !isInBackground)) return reported
  return PROCESS_STATUSES.get(processStatus) ?? SIGHTS[status.kind]?.(status, turn)
}

/** Whether the agent rests while a command of an earlier turn runs on. */
export function hasBackgroundCommand(processStatus: string): boolean {
  return processStatus === 'shell'
}

export function agentStateAfter(state: AgentState, signal: AgentSignal, turn: Turn): AgentState {
  const atRest = state === 'COMPLETED_UNREAD' ? state : 'IDLE'
  const states: Record<AgentSignal, AgentState> = {
    working: 'WORKING',
    blocked: 'NEEDS_ACTION',
    done: 'COMPLETED_UNREAD',
    error: 'FAILED',
    idle: atRest,
    resting: turn === 'open' ? 'COMPLETED_UNREAD' : atRest,
    // A refusal can come so fast that no work is ever drawn. After Ctrl+Z the last one still stands.
    restingAtError: turn !== 'none' || state === 'FAILED' || state === 'UNKNOWN' ? 'FAILED' : atRest,
    // Whatever is typed now goes to the shell.
    suspended: 'UNKNOWN',
  }
  return states[signal]
}

const PROCESS_STATUSES = new Map<string, AgentSignal>([
  ['busy', 'working'],
  ['waiting', 'blocked'],
  ['idle', 'resting'],
  ['shell', 'resting'],
])

/** What titles and screens tell. A conversation can hold the same words, so only the last rows count. */
const SIGHTS: Record<string, (status: ProgramStatus, turn: Turn) => AgentSignal | undefined> = {
  claude({ title, lastRows }) {
    if (/^[◐-◓]/.test(title)) return 'working'
    if (!title.startsWith('✳')) return undefined
    return shows(lastRows, 2, /esc to cancel/i) ? 'blocked' : 'resting'
  },
  codex({ title }, turn) {
    if (/^\[ [!.] \] Action Required/.test(title)) return 'blocked'
    if (/^[\u2800-\u28ff]/.test(title)) return 'working'
    // A title without a mark may as well be the shell's.
    return isAtWork(turn) && title !== '' ? 'resting' : undefined
  },
  gemini({ title, lastRows }) {
    if (title.startsWith('✦')) return 'working'
    if (title.startsWith('✋')) return 'blocked'
    if (shows(lastRows, 16, /Do you trust the files in this folder\?/)) return 'blocked'
    // It calls itself ready also while a box of choices has taken the place of its input.
    if (lastRows.at(-1)?.startsWith('╰') && shows(lastRows, 10, /^│ +● +\d+\. /)) return 'blocked'
    if (!title.startsWith('◇')) {
      // After Ctrl+Z the title is the shell's until the next order. The input stands between a rule and two rows.
      const input = /((?:^|\n)[\u2800-\u28ff] .*)?\n+─+\n[^─]*\n▀+(\n.*){0,2}$/.exec(
        lastRows.join('\n').trimEnd(),
      )
      if (!input) return undefined
      if (input[1]) return 'working'
    }
    const lastMessage = lastRows.findLast(row => /^[✦✕ℹ] /.test(row))
    return lastMessage?.includes('This request failed') ? 'restingAtError' : 'resting'
  },
  opencode({ lastRows }) {
    // In a narrow pane the words of its last row break anywhere.
    if (shows(lastRows, 8, /^[■⬝]{8}|^\S+ +esc (again to )?interrupt/)) return 'working'
    if (shows(lastRows, 6, /^┃.*(Allow once +Allow always|esc dismiss)/)) return 'blocked'
    return shows(lastRows, 6, /ctrl\+p( commands|$)/) ? 'resting' : undefined
  },
  pi({ title, lastRows }) {
    if (shows(lastRows, 20, /^[\u2800-\u28ff] (Working\.\.\.|Retrying \(|.*[cC]ompacting)/)) return 'working'
    // The input stands between two rules, and the last message above it.
    const parts = lastRows.join('\n').split(/\n*^─{8,}$/m)
    // The shell has been there since, and Pi has not drawn yet.
    const isOfEarlierRun = parts.at(-1)!.includes('\n\n')
    // A shell that has the keyboard meanwhile, as after Ctrl+Z, leaves a title of its own.
    if (!title.startsWith('π') && (parts.length < 3 || isOfEarlierRun)) return undefined
    const lastMessage = parts.at(-3)?.split('\n\n').at(-1)
    const hasFailed = /^Error: (\d{3} |Retry failed |Connection error)/.test(lastMessage ?? '')
    return hasFailed ? 'restingAtError' : 'resting'
  },
}

function shows(rows: readonly string[], lastCount: number, text: RegExp): boolean {
  return rows
    .filter(row => row !== '')
    .slice(-lastCount)
    .some(row => text.test(row))
}
