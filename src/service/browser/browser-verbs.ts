/*
 * Turns a tool call from a pane into one browser command, and its outcome into text or a picture,
 * whichever the caller can take.
 */
import type { ReceivedFiles } from '../files/received-files'
import { invalidArgument } from '../requests/failure'
import type { ToolHandlers } from '../tool/tool-verbs'
import type { BrowserAutomation } from './browser-automation'

export function browserVerbs(automation: BrowserAutomation, files: ReceivedFiles) {
  return {
    async browser({ json, ...command }, caller) {
      // Given json goes on unchanged, and the other arguments are then ignored.
      const payloadJson = json ?? JSON.stringify(command)
      const result = await automation.run(caller.requirePane().id, payloadJson, caller.gone)
      if ('error' in result) throw invalidArgument(result.error)
      // A hand-off is an ordinary answer, not a failure, and has no observation to give.
      if ('handedOff' in result)
        return 'The user has the page now. Stop here, and go on when they ask you to.'
      if (!('image' in result)) return result.observation
      const { image, observation } = result
      if (caller.seesPictures) return { text: observation, picture: image }
      const path = await files.storePicture(Buffer.from(image, 'base64'))
      return `picture: ${path}\n${observation}`
    },
  } satisfies Partial<ToolHandlers>
}
