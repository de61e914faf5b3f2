import { errorMessage } from '../../domain/error-message'
import { askService } from './ask-service'
import { HELP, readCommand } from './command-line'

try {
  const command = readCommand(process.argv.slice(2))
  const text = command === 'help' ? HELP : await askService(command)
  if (text) console.log(text)
} catch (error) {
  console.error(errorMessage(error))
  process.exitCode = 1
}
