import { type ProcessProgram, startProgram } from '../process-program'
import program from './draw-pdf?worker&url'

const LONGEST_READY_MS = 60_000

let ready: ProcessProgram | undefined
let ending: ReturnType<typeof setTimeout> | undefined

/** A process takes its time to begin. So it does that while a document is still loaded, or another one is read. */
export function readyPdfProcess(): void {
  ready ??= startProgram(program)
  clearTimeout(ending)
  ending = setTimeout(() => takePdfProcess().end(), LONGEST_READY_MS)
}

export function takePdfProcess(): ProcessProgram {
  const taken = ready ?? startProgram(program)
  ready = undefined
  clearTimeout(ending)
  return taken
}
