/*
 * Runs one command from the process arguments and prints its answer. `mcp` and `limits` load their
 * own modules only when asked for; everything else is parsed and sent to the service.
 */
import { errorMessage } from '../../domain/error-message'
import { askService } from './ask-service'
import { helpText, readCommand } from './command-line'

const words = process.argv.slice(2)

/** An MCP server answers until its agent goes, and only it needs the protocol's package. */
async function main(): Promise<string> {
  switch (words[0]) {
    case 'mcp': {
      const { serveMcp } = await import('./serve-mcp')
      await serveMcp()
      return ''
    }
    case 'limits': {
      const { passOnLimits } = await import('./pass-on-limits')
      await passOnLimits()
      return ''
    }
    default: {
      const command = readCommand(words)
      return command === 'help' ? helpText() : askService(command)
    }
  }
}

try {
  const text = await main()
  if (text) console.log(text)
} catch (error) {
  console.error(errorMessage(error))
  // Setting the code instead of exiting lets Node finish writing the message.
  process.exitCode = 1
}
