import { MessageChannel, type MessagePort } from 'node:worker_threads'

let nowhere: MessagePort | undefined

/**
 * Gives back the memory of a large piece that nobody will read again. Left to the collector, the pieces of a file pile
 * up to some forty megabytes.
 */
export function freeMemory({ buffer, length }: Uint8Array): void {
  // A smaller piece can share its memory with others.
  if (length <= Buffer.poolSize) return
  nowhere ??= closedPort()
  nowhere.postMessage(undefined, [buffer as ArrayBuffer])
}

/** What is handed over to it ends at once. */
function closedPort(): MessagePort {
  const { port1 } = new MessageChannel()
  port1.close()
  return port1
}
