/*
 * Keeps the titles that agents give their conversations in one store and lets components and plain
 * listeners read them by key. While connected, each workspace has a signature from the snapshot,
 * and a changed signature schedules two delayed reads of its history. A read stores titles only
 * for agents that are live at that moment. Every new schedule starts a round that replaces the
 * last one, so timers and answers of an older round can't mark a workspace as done. A change of
 * machine empties the store.
 */
import { shallow } from 'zustand/vanilla/shallow'
import type { Agent } from '../../../../domain/agents/agent'
import { conversationTitleKey, titleSignatures } from '../../../../domain/agents/conversation-titles'
import { asOne } from '../../../../domain/as-one'
import {
  findPaneInSnapshot,
  liveAgentsOfTabs,
  scopeTabs,
} from '../../../../domain/workspaces/snapshot-lookups'
import { featureStore } from '../../../model/state/feature-store'
import { machineId } from '../../../model/state/selectors'
import type { ShellState } from '../../../model/state/shell-state'
import { shell, useShell } from '../../../model/state/shell-store'
import { listAgentHistoryCached } from './agent-history'

/** Agents write a title down some time after they have begun to work. */
const AGENT_TITLE_REFRESH_DELAYS_MS = [600, 5000]
const AGENT_TITLE_RETRY_MS = 3000
/**
 * Failures one to five each bring a new schedule after 3 seconds; the sixth doesn't.
 */
const AGENT_TITLE_MAX_RETRIES = 5
export const AGENT_TITLE_HISTORY_LIMIT = 100

/** Of the shown machine, by `conversationTitleKey`. */
const known = featureStore<{ titles: Readonly<Record<string, string>> }>(() => ({ titles: {} }))

/** What the agent itself calls its conversation. */
export function useConversationTitle(agent: Agent | null | undefined): string | undefined {
  // The key includes the workspace that holds the agent's pane, so it is worked out from the
  // current shell state on each change.
  const key = useShell(state => (agent ? titleKeyOf(state, agent) : ''))
  return known.use(({ titles }) => titles[key])
}

/** The titles that are known, by `conversationTitleKey`. */
export function useConversationTitles(): Readonly<Record<string, string>> {
  return known.use(({ titles }) => titles)
}

export function conversationTitles(): Readonly<Record<string, string>> {
  return known.getState().titles
}

export function followConversationTitles(listener: () => void): () => void {
  return known.subscribe(listener)
}

/** Reads the titles of a workspace's conversations whenever one of its agents has begun or finished something. */
export function keepConversationTitles(): () => void {
  // By workspace, the signature whose reads have been completed. A workspace with the same
  // signature is skipped by the next schedule.
  const refreshed = new Map<string, string>()
  // Counted by workspace and signature together, so a new signature starts again at zero.
  const failures = new Map<string, number>()
  let round = new Set<ReturnType<typeof setTimeout>>()

  const cancel = () => {
    for (const timer of round) clearTimeout(timer)
    // A new set rather than an emptied one: its identity marks the round, and reads under way
    // compare it with their own to learn that they are outdated.
    round = new Set()
  }

  const schedule = () => {
    cancel()
    const ownRound = round
    const signatures = wantedSignatures(shell.getState())
    // Without a connection nothing is scheduled, and the failures are forgotten so that a
    // reconnect gets its full number of retries.
    if (!signatures) failures.clear()
    for (const [workspaceId, signature] of signatures ?? []) {
      if (refreshed.get(workspaceId) === signature) continue
      // A state that comes back, as from working to idle, may bring another title.
      refreshed.delete(workspaceId)
      const attempt = `${workspaceId} ${signature}`
      const read = async (isLast: boolean) => {
        try {
          await readTitles(workspaceId)
          // The first read may come before the title is written, so its success doesn't settle the
          // signature; only the read after 5000 ms does.
          if (!isLast || round !== ownRound) return
          refreshed.set(workspaceId, signature)
          failures.delete(attempt)
        } catch {
          // Nobody has asked for a title, so nobody is told that it is missing.
          if (round !== ownRound) return
          const count = (failures.get(attempt) ?? 0) + 1
          failures.set(attempt, count)
          // The retry runs the whole schedule, which cancels what is left of this round. A first
          // read failing at 600 ms thus starts over at 3600 ms, before the second would have run.
          // Settled workspaces are skipped.
          if (count <= AGENT_TITLE_MAX_RETRIES) round.add(setTimeout(schedule, AGENT_TITLE_RETRY_MS))
        }
      }
      for (const delay of AGENT_TITLE_REFRESH_DELAYS_MS) {
        round.add(setTimeout(() => read(delay === AGENT_TITLE_REFRESH_DELAYS_MS.at(-1)), delay))
      }
    }
  }

  let signatures = wantedSignatures(shell.getState())
  schedule()
  const stop = asOne(
    // A copied machine has the same workspaces and conversations, which may have got other titles there.
    shell.subscribe(machineId, () => {
      known.setState(known.getInitialState())
      refreshed.clear()
      // Makes the next comparison see a change even if the new machine's signatures equal the
      // former ones.
      signatures = null
    }),
    shell.subscribe(
      ({ snapshot, connectionState }) => [snapshot, connectionState],
      () => {
        const former = signatures
        signatures = wantedSignatures(shell.getState())
        // Snapshots change often, but `shallow` compares the maps entry by entry, so only a
        // different signature or set of workspaces starts a new round. Losing the connection gives
        // null and so cancels the pending one.
        if (!shallow(former, signatures)) schedule()
      },
      { equalityFn: shallow },
    ),
  )
  return () => {
    stop()
    cancel()
  }
}

function wantedSignatures({ connectionState, snapshot }: ShellState): Map<string, string> | null {
  return connectionState === 'connected' ? titleSignatures(snapshot) : null
}

async function readTitles(workspaceId: string): Promise<void> {
  // An empty id stands for tabs outside any workspace, which have a history scope of their own and
  // are looked up with null below.
  const scope = workspaceId ? 'workspace' : 'temporary'
  const { entries } = await listAgentHistoryCached(workspaceId, AGENT_TITLE_HISTORY_LIMIT, scope, '', true)
  const keyOf = (provider: string, sessionId: string) =>
    conversationTitleKey(workspaceId, provider, sessionId)
  const told = new Map(entries.map(({ provider, sessionId, title }) => [keyOf(provider, sessionId), title]))
  // Read after the wait, so that agents which left in the meantime are passed over.
  const { snapshot } = shell.getState()
  const tabs = (snapshot && scopeTabs(snapshot, workspaceId || null)) ?? []
  const read = liveAgentsOfTabs(tabs)
    .map(({ agent: { kind, sessionId } }) => keyOf(kind, sessionId))
    .filter(key => told.get(key))
    .map(key => [key, told.get(key)!])
  // Merged into the known titles. Empty ones were filtered out above, so an agent that reports
  // none for now keeps the title it had.
  known.setState(({ titles }) => ({ titles: { ...titles, ...Object.fromEntries(read) } }))
}

function titleKeyOf({ snapshot }: ShellState, { paneId, kind, sessionId }: Agent): string {
  // A pane without a workspace gives an empty id, the same one `readTitles` uses for such tabs, so
  // both sides arrive at the same key.
  return conversationTitleKey(findPaneInSnapshot(snapshot, paneId)?.workspace?.id ?? '', kind, sessionId)
}
