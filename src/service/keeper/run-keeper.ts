// The program of the session keeper. Its only argument is the path of the socket on which it serves the service.
import { nameProcess } from '../../infrastructure/name-process'
import { outliveFaults } from '../outlive-faults'
import { giveOwnMemoryGroup } from './programs/memory-group'
import { startKeeper } from './start-keeper'

nameProcess('quilfen-keeper')
const socketPath = process.argv[2]
if (!socketPath) throw new Error('The path of the socket is missing.')
const keeper = await startKeeper(socketPath)
if (!keeper) process.exit()

giveOwnMemoryGroup(process.pid, 'keeper')
outliveFaults()
// Only the emulator warns, past its log level: that tidying up after a resize took long on a busy machine.
console.warn = () => {}
// Whoever started it may go, with its terminal.
process.on('SIGHUP', () => {})

await keeper.ended
process.exit()
