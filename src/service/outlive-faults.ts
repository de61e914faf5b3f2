/** One fault must not cost every terminal and connection, so it is only told. */
export function outliveFaults(): void {
  process.on('uncaughtException', error => console.error('Unexpected:', error))
  // Whoever gave the streams may be gone, and the disk with the log full. Telling that would fail again, for ever.
  for (const stream of [process.stdout, process.stderr]) stream.on('error', () => {})
}
