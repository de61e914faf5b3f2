const SMOOTH_MS = 5000
const STEP_MS = 200

/**
 * Moves by a timer whatever has moved for a while and does so without end, such as the sign of a working agent. Left to
 * itself it would have the window drawn 60 times a second, for hours.
 */
export function calmAnimations(): void {
  const stepped = new Set<Animation>()
  let timer: number | undefined

  addEventListener('animationiteration', () => {
    for (const animation of document.getAnimations()) {
      if (!isLasting(animation)) continue
      animation.pause()
      stepped.add(animation)
      timer ??= window.setInterval(step, STEP_MS)
    }
  })

  function step(): void {
    for (const animation of stepped) {
      // It ends with its element.
      if (animation.playState !== 'paused') stepped.delete(animation)
      else if (!document.hidden) animation.currentTime = Number(animation.currentTime) + STEP_MS
    }
    if (stepped.size > 0) return
    clearInterval(timer)
    timer = undefined
  }
}

function isLasting({ playState, currentTime, effect }: Animation): boolean {
  return (
    playState === 'running' && Number(currentTime) > SMOOTH_MS && effect?.getTiming().iterations === Infinity
  )
}
