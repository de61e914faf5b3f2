import type { Agent } from '../../domain/agents/agent'
import { showsEmptyPrompt } from '../../domain/agents/empty-prompt'
import { shownErrorMessage } from '../../domain/error-message'
import { AGENT_GONE, canTakePrompt, type PromptDelivery } from '../../domain/prompts/prompt-queue'
import type { TerminalGrid } from '../../domain/terminals/grid'
import { rowText } from '../../domain/terminals/row-text'
import type { PromptInput } from '../../domain/terminals/terminal-requests'
import { findPaneInSnapshot } from '../../domain/workspaces/snapshot-lookups'
import { isOrderTaken, isPasteTaken } from '../../infrastructure/prompt-progress'
import type { ServiceClient } from '../../infrastructure/service-client/service-client'
import { pastePrompt } from './paste-prompt'

const NOT_TAKEN = 'The agent has not taken the prompt yet. Look at its terminal before you send it again.'

/**
 * Pastes a prompt and presses Enter. It stays in its queue when the agent has moved on before, when the user has begun
 * to write there, or when the window loses the machine before the paste or before Enter.
 */
export async function typePrompt(
  client: ServiceClient,
  paneId: string,
  leaseEpoch: string,
  { text, images, agent: wanted, pastedAt }: PromptInput,
  readScreen: () => Promise<TerminalGrid>,
  isMachineShown: () => boolean,
): Promise<PromptDelivery> {
  const findAgent = async () => findPaneInSnapshot(await client.getSnapshot(), paneId)?.pane.agent
  const write = (data: Uint8Array) => client.sendInput(paneId, leaseEpoch, data)
  const pasteImage = (png: Uint8Array) => client.pasteClipboardImage(paneId, leaseEpoch, 'png', png)
  let isPasting = false
  try {
    let agent = await findAgent()
    const isWritten = agent?.hasDraft && !wanted.hasDraft && pastedAt === undefined
    if (agent?.id !== wanted.id || agent.state !== wanted.state || isWritten || !canTakePrompt(agent)) {
      return { status: 'queued', observedAtUnixMs: pastedAt }
    }
    if (pastedAt === undefined) {
      // What looks like a draft may be a conversation that is only shown, and takes no text.
      const before = agent.hasDraft ? textAtCursor(await readScreen()) : undefined
      isPasting = true
      await pastePrompt(text, images, { write, pasteImage })
      isPasting = false
      pastedAt = agent.observedAtUnixMs
      const { kind } = agent
      const lacksPaste = async () => {
        const screen = await readScreen()
        return showsEmptyPrompt(kind, screen) || (before !== undefined && textAtCursor(screen) === before)
      }
      if (!(await isPasteTaken(lacksPaste))) throw new Error(NOT_TAKEN)
    }
    agent = await findAgent()
    requireTaker(agent, wanted)
    await write(new TextEncoder().encode('\r'))
    // It is sent, also when the machine is lost now.
    const { kind, observedAtUnixMs } = agent
    await isOrderTaken(async () => showsEmptyPrompt(kind, await readScreen())).catch(() => {})
    return { status: 'awaiting-agent', observedAtUnixMs }
  } catch (failure) {
    if (isPasting || isMachineShown()) return { status: 'failed', error: shownErrorMessage(failure) }
    return { status: 'queued', observedAtUnixMs: pastedAt }
  }
}

/** Undefined while the view is scrolled away from the cursor, where what is pasted would not be seen. */
function textAtCursor({ cursor, lines }: TerminalGrid): string | undefined {
  return cursor && lines.map(rowText).join('\n')
}

/** Without this, Enter would run the prompt in the shell of an agent that has ended, or answer a question. */
function requireTaker(agent: Agent | null | undefined, wanted: PromptInput['agent']): asserts agent is Agent {
  if (agent?.id !== wanted.id || agent.state === 'EXITED') throw new Error(AGENT_GONE)
  if (agent.state === 'NEEDS_ACTION' && wanted.state !== 'NEEDS_ACTION') {
    throw new Error('The agent has a question now. Answer it first.')
  }
}
