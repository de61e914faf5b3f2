import { CopiedRows } from './copied-rows'
import type { RowStack } from './row-stack'
import { TexturedRows } from './textured-rows'

const stacks = new WeakMap<HTMLCanvasElement, RowStack>()

/** A canvas keeps its stack for every terminal that is drawn on it. The size is for a new one. */
export function rowStackOn(canvas: HTMLCanvasElement, width: number, height: number): RowStack {
  const stack = stacks.get(canvas) ?? createRowStack(canvas, width, height)
  stacks.set(canvas, stack)
  return stack
}

function createRowStack(canvas: HTMLCanvasElement, width: number, height: number): RowStack {
  // First, since with every later change the browser builds the buffers behind the context anew.
  canvas.width = width
  canvas.height = height
  const gl = canvas.getContext('webgl2', {
    alpha: false,
    antialias: false,
    depth: false,
    desynchronized: true,
    preserveDrawingBuffer: false,
    failIfMajorPerformanceCaveat: true,
  })
  if (gl) return new TexturedRows(gl)
  const context = canvas.getContext('2d', { alpha: false })
  if (!context) throw new Error('WebGL2 is required for the terminal renderer.')
  return new CopiedRows(context)
}
