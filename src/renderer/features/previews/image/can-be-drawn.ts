/** Nobody waits longer for a picture. */
const LONGEST_DRAWING_MS = 4000

/**
 * A few lines of a drawing can keep a page busy for hours. So each is first drawn in a frame that is nobody's, and
 * therefore has a process of its own. It answers again, with an empty document, when it has done that.
 */
export async function canBeDrawn(drawing: Blob): Promise<boolean> {
  const frame = document.createElement('iframe')
  frame.className = 'trial-drawing'
  frame.sandbox.value = ''
  const loads = (content: string) =>
    new Promise<true>(resolve => {
      frame.onload = () => resolve(true)
      frame.srcdoc = content
    })
  const drawn = loads(
    `<img src="${await addressOf(drawing)}" style="position: fixed; inset: 0; width: 100%; height: 100%">`,
  )
  document.body.append(frame)
  const isDrawn = drawn.then(nextFrames).then(() => loads(''))
  const isLate = new Promise<false>(resolve => setTimeout(resolve, LONGEST_DRAWING_MS, false))
  return Promise.race([isDrawn, isLate]).finally(() => frame.remove())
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
