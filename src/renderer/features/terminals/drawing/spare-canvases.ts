const MOST_SPARE = 8

/**
 * A drawing context costs tens of milliseconds to make, for each pane of a tab that comes to the front. So the canvases
 * of panes that go are kept, with their contexts, for those that come.
 */
const spare: HTMLCanvasElement[] = []
const failed = new WeakSet<HTMLCanvasElement>()

/** It may still hold the picture of another terminal. */
export function takeCanvas(): HTMLCanvasElement {
  // Growing costs time as well. In this order the first pane of a tab gets the canvas that a lone pane has had.
  spare.sort((one, other) => one.width * one.height - other.width * other.height)
  for (let canvas = spare.pop(); canvas; canvas = spare.pop()) {
    if (!failed.has(canvas)) return canvas
  }
  return createCanvas()
}

export function putCanvasAway(canvas: HTMLCanvasElement): void {
  canvas.remove()
  if (spare.length < MOST_SPARE) spare.push(canvas)
}

function createCanvas(): HTMLCanvasElement {
  const canvas = document.createElement('canvas')
  canvas.className = 'terminal-webgl-canvas'
  canvas.ariaHidden = 'true'
  // Even when its context comes back, Chromium shows such a canvas no more.
  canvas.addEventListener('webglcontextlost', () => failed.add(canvas))
  return canvas
}
