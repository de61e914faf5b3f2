import { TYPING_PAUSE_MS } from '../../../domain/typing-pause'
import { shell } from '../state/shell-store'
import { frontLeafId } from './front-view'
import { isInText } from './written-field'

/** Whoever has just run a command, and types no more, waits for what comes of it. */
const PAUSE_AFTER_COMMAND_MS = 500

let typedAt = Number.NEGATIVE_INFINITY
/** The view in which Enter was the last key. */
let commandLeafId: string | null = null

export function followTyping(): () => void {
  const follow = ({ key }: KeyboardEvent) => {
    hearTyping()
    if (key === 'Enter') commandLeafId = frontLeafId(shell.getState())
  }
  addEventListener('keydown', follow, true)
  return () => removeEventListener('keydown', follow, true)
}

/** Sites keep their keys, so it is told of these. */
export function hearTyping(): void {
  typedAt = performance.now()
  commandLeafId = null
}

/** For what takes a while: tells later whether the user has typed meanwhile. */
export function watchTyping(): () => boolean {
  const typedBefore = typedAt
  return () => typedAt !== typedBefore
}

/**
 * For what the user has asked for and gets late: they may be typing elsewhere by then, and it would take the rest of
 * that or come in the middle of it, unless that is held for it.
 */
export async function answerAfterTyping<Answer>(
  asked: Promise<Answer>,
  isHeld = () => false,
): Promise<Answer> {
  const hasTyped = watchTyping()
  const answer = await asked
  if (hasTyped() && !isHeld()) await typingPaused()
  return answer
}

/**
 * For what opens by itself, and would get what the user is typing elsewhere, or end a field in which they are. It may come
 * of a command that was run in the given terminal.
 */
export async function userRests(paneId: string | null = null): Promise<void> {
  await typingPaused(paneId)
  if (!isInText()) return
  await new Promise(resolve => setTimeout(resolve, TYPING_PAUSE_MS))
  await userRests()
}

/** Settles when nothing has been typed for a while. It may be less after a command that was run in the given terminal. */
export async function typingPaused(paneId: string | null = null, pauseMs = TYPING_PAUSE_MS): Promise<void> {
  const restMs = typedAt + (isCommandLast(paneId) ? PAUSE_AFTER_COMMAND_MS : pauseMs) - performance.now()
  if (restMs <= 0) return
  const hasTyped = watchTyping()
  await keysHeardFor(restMs)
  // It does not come of a command that has been typed since.
  await typingPaused(hasTyped() ? null : paneId, pauseMs)
}

/** Whether the user waits for what comes of the command that they have just run there. */
export function isAwaitedIn(paneId: string | null): boolean {
  return isCommandLast(paneId) && performance.now() - typedAt < TYPING_PAUSE_MS
}

/** Whether the user is still where they have run a command, and has typed nothing since. */
function isCommandLast(paneId: string | null): boolean {
  return paneId !== null && paneId === commandLeafId && paneId === frontLeafId(shell.getState())
}

/**
 * Settles after this time, when all that was typed in it has come. On a busy computer Chromium may hold keys back for
 * seconds while its pages run, and then answers nothing either.
 */
export async function keysHeardFor(ms: number): Promise<undefined> {
  await new Promise(resolve => setTimeout(resolve, ms))
  // The first answer may overtake a key.
  for (let answers = 0; answers < 2; answers++) await navigator.permissions.query({ name: 'notifications' })
}
