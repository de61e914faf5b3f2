import { InTurn } from '../../../../domain/in-turn'
import { patience } from '../patience'

/** Nobody waits longer for a picture. */
const LONGEST_DRAWING_MS = 4000

interface Trial {
  address: string
  end: (isDrawn: boolean) => void
}

/** All frames that are nobody's share a process, where a slow drawing would hold up the others. */
const turns = new InTurn()
let waiting: Trial[] = []

/**
 * A few lines of a drawing can keep a page busy for hours. So each is first drawn in a frame that is nobody's, and
 * therefore has a process of its own. Those of one document are drawn there together, unless that takes too long.
 */
export async function canBeDrawn(drawing: Blob): Promise<boolean> {
  const address = await addressOf(drawing)
  return new Promise(end => {
    waiting.push({ address, end })
    void turns.run(async () => {
      const together = waiting
      waiting = []
      if (together.length > 0) await tryToDraw(together)
    })
  })
}

async function tryToDraw(trials: readonly Trial[]): Promise<void> {
  const areDrawn = await areDrawnInTime(trials.map(({ address }) => address))
  if (areDrawn || trials.length === 1) for (const { end } of trials) end(areDrawn)
  else for (const trial of trials) await tryToDraw([trial])
}

/** The frame answers again, with an empty document, when it has drawn them. */
function areDrawnInTime(addresses: readonly string[]): Promise<boolean> {
  const frame = document.createElement('iframe')
  frame.className = 'trial-drawing'
  frame.sandbox.value = ''
  const loads = (content: string) =>
    new Promise<true>(resolve => {
      frame.onload = () => resolve(true)
      frame.srcdoc = content
    })
  const images = addresses.map(
    address => `<img src="${address}" style="position: fixed; max-width: 100%; max-height: 100%">`,
  )
  const drawn = loads(images.join(''))
  document.body.append(frame)
  const isDrawn = drawn.then(nextFrames).then(() => loads(''))
  return Promise.race([isDrawn, patience(LONGEST_DRAWING_MS)]).finally(() => frame.remove())
}

/** The frame can read nothing but what its address holds. */
function addressOf(drawing: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => resolve(reader.result as string)
    reader.onerror = () => reject(reader.error)
    reader.readAsDataURL(drawing)
  })
}

/** By then it has also been painted. */
async function nextFrames(): Promise<void> {
  for (let count = 0; count < 3; count++) await new Promise(requestAnimationFrame)
}
