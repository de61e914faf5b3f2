import { UNSEEN_MS } from '../../../domain/unseen'
import type { Place } from '../state/shell-state'
import { shell } from '../state/shell-store'
import { stillShown } from '../state/still-shown'
import { currentPlace, frontKey, show } from './front-view'
import { holdTypingForChosen } from './hold-typing'
import { followUnseenView } from './leaf-keyboard'
import { isAwaitedIn, keysHeardFor, userRests, watchTyping } from './typing-pause'
import { showLeaf } from './workbench-groups'

interface Seen {
  place: Place
  key: string | null
}

/** What has come in front by itself last, and what its user has seen before. */
let newest: { seen: Seen; isUnseen(): boolean } | undefined
let isNewestInFront = () => false

/** Whether what is in front has come by itself. Its user may be about to leave it. */
export function isFrontUnasked(): boolean {
  return isNewestInFront()
}

/**
 * Shows what opens by itself once the user rests. It may come of a command that was run in the given
 * terminal. Whoever types or presses at that very moment means what they still see: that comes back with their letters, and
 * the other once they rest again.
 */
export async function showUnasked(paneId: string | null, open: () => void): Promise<void> {
  const isOnSameMachine = stillShown('machine')
  await userRests(paneId)
  if (!isOnSameMachine()) return
  const state = shell.getState()
  const before = { place: currentPlace(state), key: frontKey(state) }
  const seen = newest?.isUnseen() ? newest.seen : before
  const isAwaited = isAwaitedIn(paneId)
  open()
  if (frontKey(shell.getState()) === before.key) return
  isNewestInFront = stillShown('view')
  if (!isAwaited) void giveWayToTyping(seen)
}

async function giveWayToTyping(seen: Seen): Promise<void> {
  const { selection, frontView } = currentPlace(shell.getState())
  const { isUnseen, pressed, end } = followUnseenView()
  newest = { seen, isUnseen }
  const hasTyped = watchTyping()
  let isMeant = isUnseen
  const release = holdTypingForChosen(
    front => frontKey(front) === seen.key,
    () => isMeant(),
  )
  const pressedId = await Promise.race([pressed, keysHeardFor(UNSEEN_MS)])
  if (isUnseen() && hasTyped()) {
    show(seen.place.selection, seen.place.frontView)
    if (pressedId && pressedId !== seen.key) {
      seen.key = pressedId
      showLeaf(pressedId)
    }
    // It may take a moment to have the keyboard again.
    isMeant = stillShown('view')
    void showUnasked(null, () => show(selection, frontView))
  }
  end()
  release()
}
