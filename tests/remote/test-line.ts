import type { Readable, Writable } from 'node:stream'

/** The network between a test and its host. */
export interface Line {
  /** A line that is down refuses new connections; a silent one loses everything without a sign. */
  state: 'up' | 'down' | 'silent'
  roundTripMs: number
  bitsPerSecond: number
}

/** Carries one direction of a connection, in order, as late and as slowly as the line is just now. */
export function carry(from: Readable, to: Writable, line: Line): void {
  const underWay: { dueAt: number; chunk?: Buffer }[] = []
  let busyUntil = 0

  const deliver = () => {
    while (underWay[0] && underWay[0].dueAt <= performance.now()) {
      const { chunk } = underWay.shift()!
      if (chunk) to.write(chunk)
      else to.end()
    }
    if (underWay[0]) setTimeout(deliver, underWay[0].dueAt - performance.now())
  }
  const send = (chunk?: Buffer) => {
    if (line.state === 'silent') return
    busyUntil = Math.max(busyUntil, performance.now()) + ((chunk?.length ?? 0) * 8000) / line.bitsPerSecond
    if (underWay.push({ dueAt: busyUntil + line.roundTripMs / 2, chunk }) === 1) deliver()
  }
  from.on('data', send)
  from.on('end', send)
}
