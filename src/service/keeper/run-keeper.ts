// The program of the session keeper. Its only argument is the path of the socket on which it serves the service.
import { startKeeper } from './start-keeper'

const socketPath = process.argv[2]
if (!socketPath) throw new Error('The path of the socket is missing.')
const keeper = await startKeeper(socketPath)
if (!keeper) process.exit()

// Whoever is at fault, all other terminals go on.
process.on('uncaughtException', error => console.error('The session keeper met a fault:', error))
// Whoever started it may go, with its terminal and with the streams that it gave.
process.on('SIGHUP', () => {})
for (const stream of [process.stdout, process.stderr]) stream.on('error', () => {})

await keeper.ended
process.exit()
