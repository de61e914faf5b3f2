import { InTurn } from '../../../../domain/in-turn'
import { patience } from '../patience'

/** Nobody waits longer for a picture. */
const LONGEST_DRAWING_MS = 4000

interface Trial {
  drawing: Blob
  end: (isDrawn: boolean) => void
}

/** Several at once would take each other's time. */
const turns = new InTurn()
let waiting: Trial[] = []

/**
 * A few lines of a drawing can keep a page busy for hours. So each is first drawn in a frame with a process of its
 * own. Those of one document are drawn there together, unless that takes too long.
 */
export function canBeDrawn(drawing: Blob): Promise<boolean> {
  return new Promise(end => {
    waiting.push({ drawing, end })
    void turns.run(async () => {
      const together = waiting
      waiting = []
      if (together.length > 0) await tryToDraw(together)
    })
  })
}

async function tryToDraw(trials: readonly Trial[]): Promise<void> {
  const areDrawn = await areDrawnInTime(trials.map(({ drawing }) => drawing))
  if (areDrawn || trials.length === 1) for (const { end } of trials) end(areDrawn)
  else for (const trial of trials) await tryToDraw([trial])
}

function areDrawnInTime(drawings: readonly Blob[]): Promise<boolean> {
  const frame = document.createElement('iframe')
  frame.className = 'trial-drawing'
  frame.src = quilfen.drawingTrialURL()
  frame.onload = () => frame.contentWindow!.postMessage(drawings, '*')
  const listening = new AbortController()
  const areDrawn = new Promise<true>(resolve => {
    const hear = ({ source }: MessageEvent) => source === frame.contentWindow && resolve(true)
    addEventListener('message', hear, listening)
  })
  document.body.append(frame)
  return Promise.race([areDrawn, patience(LONGEST_DRAWING_MS)]).finally(() => {
    listening.abort()
    frame.remove()
  })
}
