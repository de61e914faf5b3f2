import { useEffect, useReducer, useRef } from 'react'

const AT_ONCE = 8

/**
 * The views that may be open by now: of many that come at once, a few more in each frame. A machine can show a hundred
 * new ones at every change, and the window has to be of use meanwhile.
 */
export function useViewsInTurn(leafIds: readonly string[]): readonly string[] {
  const [, openMore] = useReducer((turns: number) => turns + 1, 0)
  const earlier = useRef<readonly string[]>([])
  const coming = leafIds.filter(id => !earlier.current.includes(id)).slice(0, AT_ONCE)
  const open = leafIds.filter(id => earlier.current.includes(id) || coming.includes(id))

  useEffect(() => {
    earlier.current = open
    if (open.length === leafIds.length) return
    const frame = requestAnimationFrame(openMore)
    return () => cancelAnimationFrame(frame)
  })
  return open
}
