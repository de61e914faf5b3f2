import { randomUUID } from 'node:crypto'
import type { PageAnswer, PageCommand } from '../../domain/browser-automation/page-command'
import { injectedScript } from '../../shell/window/injected-script'

/** Names the events in which our scripts talk about password fields. */
export const passwordMemoryEvent = randomUUID()

/** Runs one command in a document. The script itself travels only when the document has not seen it yet. */
export async function runPageCommand(
  command: PageCommand,
  run: (code: string) => Promise<unknown>,
): Promise<{ answer: PageAnswer; generation: string }> {
  const call = `answerPageCommand(${JSON.stringify(JSON.stringify(command))}, '${passwordMemoryEvent}')`
  const isKnown = 'globalThis.answerPageCommand'
  // Another command may have brought it in the meantime, and be at work with it.
  const answer =
    (await run(`${isKnown} && ${call}`)) ??
    (await run(
      `(() => { if (!${isKnown}) { ${injectedScript('browser-page-command')}\n} return ${call} })()`,
    ))
  if (typeof answer !== 'string') throw new Error('The page gave no answer.')
  const { generation, ...result } = JSON.parse(answer) as PageAnswer & { generation: string }
  return { answer: result, generation }
}
