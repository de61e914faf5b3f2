/*
 * Handles the pane commands that a program issues from its own terminal. Each takes the pane of
 * its caller, and one that names another pane finds it through `reachedPane`, which throws for a
 * pane out of reach. Typing takes the longest path: wait for a starting agent, hold back the
 * user's keys, check that nothing of theirs is in the way, send the text, then the key, and watch
 * the agent's prompt. Refusals are thrown as invalid arguments whose message tells the caller what
 * to do next.
 */
import { setTimeout as sleep } from 'node:timers/promises'
import { isAgentPresent } from '../../domain/agents/agent-state'
import { showsEmptyPrompt } from '../../domain/agents/empty-prompt'
import { quoted } from '../../domain/prompts/quoted'
import type { HeldTyping } from '../../domain/terminals/held-typing'
import { terminalKeySequence } from '../../domain/terminals/key-sequence'
import { pastedText } from '../../domain/terminals/pasted-text'
import { rowText } from '../../domain/terminals/row-text'
import { isOrderTaken, isPasteTaken, isSeenSoon } from '../../infrastructure/prompt-progress'
import type { AgentRecord } from '../agents/agent-record'
import type { Agents } from '../agents/agents'
import { cleanPath } from '../files/clean-path'
import { invalidArgument } from '../requests/failure'
import type { Pane } from '../terminals/pane'
import type { TerminalViews } from '../terminals/terminal-views'
import type { Terminals } from '../terminals/terminals'
import type { Closing } from '../workspaces/closing'
import type { Layout } from '../workspaces/layout'
import { newTab } from '../workspaces/new-tab'
import { shownTab } from '../workspaces/shown-records'
import { DEFAULT_WAIT_SECONDS, LONGEST_WAIT_SECONDS, MOST_LINES } from './operations'
import { isOpenedFrom, reachedPane, reachedTabs } from './reached-panes'
import type { ToolHandlers } from './tool-verbs'
import type { TypedCommands } from './typed-commands'

/**
 * A shell that shows no prompt within this time is no failure: its pane's id is returned all the
 * same.
 */
const LONGEST_SHELL_START_MS = 10_000
/** Callers give up after 30 s. */
const LONGEST_AGENT_START_MS = 20_000
const LOOK_EVERY_MS = 50

const KEYS = { up: 'ArrowUp', down: 'ArrowDown', left: 'ArrowLeft', right: 'ArrowRight' }

/** What an agent does with the terminals around its own. It needs neither a lease nor a window. */
export function paneVerbs(
  layout: Layout,
  terminals: Terminals,
  agents: Agents,
  views: TerminalViews,
  closing: Closing,
  commands: TypedCommands,
  heldTyping: HeldTyping,
) {
  // `opener` is recorded as the one who opened the pane, while `from` gives the size. They differ
  // when a caller splits a pane that is not its own. The opener is recorded before the pane gets
  // its place in the layout.
  const open = async (opener: Pane, from: Pane, folder: string, place: (pane: Pane) => void) => {
    const pane = await terminals.start(folder, from.rows, from.columns, pane => {
      pane.openedBy = opener.id
      commands.opened(pane)
      place(pane)
      return pane
    })
    await untilPrompt(pane)
    return pane.id
  }

  /** What is typed earlier is taken line by line, and not as one paste. */
  const untilPrompt = async (pane: Pane) => {
    for (
      const until = performance.now() + LONGEST_SHELL_START_MS;
      performance.now() < until;
      await sleep(LOOK_EVERY_MS)
    ) {
      if (pane.terminal.phase !== 'running') return
      const { cursor } = await views.picture(pane)
      // A cursor that has left the first column is taken as the sign that a prompt stands there.
      if (cursor && cursor.column > 0) return
    }
  }

  /** Agents lose what they are told earlier, or take Enter for the answer to their first question. */
  const untilAgentStarted = async (pane: Pane) => {
    // The wall clock is for comparing with `observedAt`, and `performance.now()` for the deadline,
    // which a change of the system time must not move. An agent that had exited before this call
    // is no reason to refuse, as its shell is then meant.
    const askedAt = Date.now()
    const until = performance.now() + LONGEST_AGENT_START_MS
    while (commands.hasNewProgram(pane) || (await agents.isStarting(pane))) {
      if (performance.now() > until)
        throw invalidArgument('The agent there is still starting. Try again in a moment.')
      await sleep(LOOK_EVERY_MS)
    }
    // Its shell would run the order.
    if (pane.agent?.state === 'EXITED' && pane.agent.observedAt >= askedAt)
      throw invalidArgument('The agent there has ended.')
  }

  const requireFree = async (pane: Pane) => {
    if (pane.agent?.state === 'NEEDS_ACTION')
      throw invalidArgument('The agent there waits for an answer of the user. Leave it to them.')
    // Around one that is suspended there is a shell.
    if (agents.hasUsersDraft(pane) && !pane.agent?.isSuspended)
      throw invalidArgument('The user is writing to the agent there. Try again when they have sent it.')
    if (await commands.hasBegunLine(pane))
      throw invalidArgument('The user may have begun a line there. Use another pane, or try again later.')
  }

  // Checks anew at every write, so the key after a text is refused if an agent has begun to ask
  // the user something since.
  const send = async (pane: Pane, keys: string) => {
    await requireFree(pane)
    return terminals.input(pane, agents.typed(pane, Buffer.from(keys), 'agent'))
  }

  /** What is typed into a program would answer its question to the user, or stand in the midst of their text. */
  const requireUserAway = async (pane: Pane) => {
    await requireFree(pane)
    if (await commands.isUserAtWork(pane))
      throw invalidArgument('The user is at work in what runs there. Use another pane, or try again later.')
  }

  const showsEmptyPromptOf = async (pane: Pane) =>
    hasAgent(pane) && showsEmptyPrompt(pane.agent.kind, await views.picture(pane))

  // Throwing here also keeps the key from being pressed, since `pane type` sends it only after
  // this returns.
  const paste = async (pane: Pane, text: string, bracketedPaste: boolean) => {
    await send(pane, pastedText(text, bracketedPaste))
    if (hasAgent(pane) && !(await isPasteTaken(() => showsEmptyPromptOf(pane))))
      throw invalidArgument(
        'The agent there has not taken the text yet, and no key was pressed. Read the pane before you go on.',
      )
  }

  return {
    'pane list'(_, caller) {
      const own = caller.requirePane()
      const { workspaceId } = layout.tabWith(own.id)
      // Temporary tabs belong to no workspace, so the search finds nothing. The label then falls
      // back to `Temporary tabs`, and the folder stays undefined.
      const { label = 'Temporary tabs', rootPath } =
        layout.record.workspaces.find(({ id }) => id === workspaceId) ?? {}
      const tabs = reachedTabs(layout, own).map(tab => ({
        name: shownTab(layout, tab).name,
        panes: layout.panesOf(tab).map(pane => ({
          id: pane.id,
          own: pane === own || undefined,
          opened: isOpenedFrom(layout, pane, own) || undefined,
          title: pane.title,
          folder: pane.folder,
          agent: pane.agent && { kind: pane.agent.kind, state: pane.agent.state },
        })),
      }))
      return quoted({ workspace: label, folder: rootPath, tabs }, 2)
    },

    'pane open'({ folder }, caller) {
      const own = caller.requirePane()
      return open(own, own, folder === undefined ? own.folder : cleanPath(folder), pane =>
        layout.addTab(newTab(layout.tabWith(own.id).workspaceId, pane), pane),
      )
    },

    'pane split'({ pane: id, side }, caller) {
      const own = caller.requirePane()
      // The target need not have been opened by the caller. It is enough that the caller reaches
      // it.
      const target = reachedPane(layout, own, id ?? own.id)
      return open(own, target, target.folder, pane =>
        layout.splitPane(target.id, side === 'right' ? 'RIGHT' : 'DOWN', pane),
      )
    },

    async 'pane type'({ pane: id, text = '', key }, caller) {
      const own = caller.requirePane()
      const pane = reachedPane(layout, own, id)
      if (pane === own) throw invalidArgument('This is your own terminal, into which you cannot type.')
      // Other keys without a text, such as `ctrl+c` or an arrow, skip this wait and the check for
      // a user at work, so a running program can be interrupted. `send` still checks the rest.
      if (text !== '' || key === 'enter') await untilAgentStarted(pane)
      const { input } = await views.picture(pane)
      // Whether an order was taken is judged by the prompt becoming empty again, which tells
      // something only if it was empty before.
      const isOrder = text !== '' && key === 'enter' && (await showsEmptyPromptOf(pane))
      // The user's keys are held back until this callback has settled, so they cannot come between
      // the text and its Enter.
      const isTaken = await heldTyping.during(pane.id, async () => {
        if (text !== '' || key === 'enter') await requireUserAway(pane)
        if (text !== '') await paste(pane, text, input.bracketedPaste)
        if (!key) return true
        if (key === 'enter') await commands.typed(pane)
        if (key === 'ctrl+c') commands.interrupted(pane)
        await send(pane, keySequence(key, input.applicationCursor))
        return key !== 'enter' || !hasAgent(pane) || isOrderTaken(() => showsEmptyPromptOf(pane))
      })
      if (!isOrder || isTaken) return ''
      // Looks once more after the user's keys have been let go. An agent that is gone by now
      // counts as having taken the order, too.
      if (await isSeenSoon(async () => !hasAgent(pane) || showsEmptyPromptOf(pane))) return ''
      return 'This was typed, but it cannot be seen that the agent there has taken it. Read the pane.'
    },

    async 'pane read'({ pane: id, lines }, caller) {
      const pane = reachedPane(layout, caller.requirePane(), id)
      // With `lines` the text reaches back beyond the screen, up to `MOST_LINES`. Without it only
      // the present screen is given, less the blank end.
      if (lines !== undefined) return terminals.text(pane, Math.min(lines, MOST_LINES))
      const grid = await views.picture(pane)
      return grid.lines.map(rowText).join('\n').trimEnd()
    },

    'pane wait'({ pane: id, seconds = DEFAULT_WAIT_SECONDS }, caller) {
      const pane = reachedPane(layout, caller.requirePane(), id)
      return commands.end(pane, Math.min(seconds, LONGEST_WAIT_SECONDS))
    },

    async 'pane close'({ pane: id }, caller) {
      const own = caller.requirePane()
      const pane = reachedPane(layout, own, id)
      if (!isOpenedFrom(layout, pane, own))
        throw invalidArgument('You can close only what you have opened from this terminal.')
      await requireFree(pane)
      if (agents.worksForUser(pane))
        throw invalidArgument(
          'The agent there is at work for the user. Leave the pane to them until it is done.',
        )
      // `requireFree` lets the draft in a suspended agent pass, as its shell can still take
      // commands. Closing would lose that draft, so it is checked here without the exception.
      if (agents.hasUsersDraft(pane) || (await commands.mayRunForUser(pane)))
        throw invalidArgument('The user may be at work in what runs there. Leave the pane to them.')
      closing.closePane(pane)
      return ''
    },
  } satisfies Partial<ToolHandlers>
}

/**
 * The record of an agent outlives the agent, with a state such as `EXITED`, so that it exists is
 * not enough.
 */
function hasAgent(pane: Pane): pane is Pane & { agent: AgentRecord } {
  return pane.agent !== undefined && isAgentPresent(pane.agent.state)
}

function keySequence(key: string, applicationCursor: boolean): string {
  // Reversing puts the key first: `ctrl+c` becomes `c` and `ctrl`, and `enter` has no modifier.
  const [name, modifier] = key.split('+').toReversed() as [string, string | undefined]
  // `up` becomes `ArrowUp` and `enter` becomes `Enter`. The pattern asks for at least two
  // characters, so a single `c` stays small.
  const named =
    (KEYS as Record<string, string>)[name] ?? name.replace(/^(?=..)./, first => first.toUpperCase())
  const press = {
    key: named,
    code: '',
    metaKey: false,
    ctrlKey: modifier === 'ctrl',
    altKey: false,
    shiftKey: false,
  }
  return terminalKeySequence(press, applicationCursor)!
}
