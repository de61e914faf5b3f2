/*
 * Brings sessions, past conversations, files, servers, commands and web entries together and has
 * them ranked against the query. The sources are separate hooks with memoized lists, and one memo
 * at the end joins and ranks them. Files and web entries follow the query by themselves; the other
 * lists do not depend on it, so typing ranks them anew without building them anew.
 */
import { useMemo } from 'react'
import type { LaunchAgent } from '../../../domain/agents/launch-agents'
import { parseSearchQuery, rankSearch, type SearchResults } from '../../../domain/search/unified-search'
import type { AppCommand } from '../../../domain/shortcuts/command-registry'
import { EMPTY_WORKSPACES, findWorkspaceInSnapshot } from '../../../domain/workspaces/snapshot-lookups'
import { useTranslator } from '../../kit/localization/use-translator'
import { machineId } from '../../model/state/selectors'
import { useShell } from '../../model/state/shell-store'
import { useAgentTitles } from '../agents/agent-names'
import { machineChoices } from '../machines/machine-choices'
import { commandEntries } from './entries/command-entries'
import { conversationEntry } from './entries/conversation-entry'
import { fileEntry } from './entries/file-entry'
import { serverEntry, typedServer } from './entries/server-entry'
import { sessionSearchItems } from './entries/session-entries'
import { typedAddress } from './entries/web-entries'
import type { SearchEntry } from './search-entry'
import { useConversations } from './use-conversations'
import { useFileSearch } from './use-file-search'
import { useWebEntries } from './use-web-entries'

/**
 * Should keep its identity between renders: it is a dependency of the memo that builds the command
 * entries, and a new function would rebuild them and rank everything again.
 */
export type ListCommands = () => readonly { command: AppCommand; label: string }[]

/** What the query finds in everything that there is. Each source is read anew only when it has changed. */
export function useSearchResults(
  query: string,
  listCommands: ListCommands,
  agent: LaunchAgent | null,
  askNotice: string | null,
): { results: SearchResults<SearchEntry>; isSearchingFiles: boolean } {
  const conversations = useConversationEntries()
  const others = useServerAndCommandEntries(listCommands)
  const workspaceId = useShell(({ selectedWorkspaceId }) => selectedWorkspaceId)
  const { folder, paths, isSearching } = useFileSearch(query)
  const web = useWebEntries(query, agent, askNotice)

  const results = useMemo(() => {
    const { kind, text } = parseSearchQuery(query)
    // Before anything is typed, only sessions and past conversations are listed. A prefix alone
    // sets a kind and therefore goes on to the full list.
    if (kind === null && text === '') return rankSearch(conversations, query)
    const files = folder === null ? [] : paths.map(path => fileEntry(path, folder, workspaceId))
    const all = [...conversations, ...files, ...others, ...web]
    // A file of the folder that is called like this comes before a site.
    const named = files.find(({ title }) => title === text)
    // What may be put on top, in this order: a server that was typed, a file whose title is
    // exactly the text, a typed address. For "main.rs" the file wins if the folder has one, and
    // the site stands in until the search has found it.
    return rankSearch(all, query, undefined, typedServer(others, text) ?? named ?? typedAddress(web))
  }, [query, conversations, others, web, folder, paths, workspaceId])
  // The palette needs this to know whether Enter may act on the first result or has to wait for a
  // file.
  return { results, isSearchingFiles: isSearching }
}

/** The sessions, and the conversations that can be taken up again. */
function useConversationEntries(): SearchEntry[] {
  const { t } = useTranslator()
  const snapshot = useShell(state => state.snapshot)
  const currentId = useShell(({ selectedWorkspaceId }) => selectedWorkspaceId)
  const agentTitle = useAgentTitles()
  const { past, liveTexts } = useConversations()

  // Without a snapshot there are no sessions. The texts of running conversations go in here, so a
  // session can be found by its last prompt or message.
  const sessions = useMemo(
    () =>
      (snapshot?.workspaces ?? EMPTY_WORKSPACES).flatMap(workspace =>
        workspace.sessionTabs.flatMap(tab =>
          sessionSearchItems(t, workspace, tab, workspace.id === currentId, agentTitle, liveTexts),
        ),
      ),
    [t, snapshot, currentId, agentTitle, liveTexts],
  )
  // Sessions come before past conversations. The workspace of a past one is looked up by the id
  // that useConversations has filled in where the history gave none.
  return useMemo(
    () => [
      ...sessions,
      ...[...past.values()].map(entry =>
        conversationEntry(
          t,
          entry,
          findWorkspaceInSnapshot(snapshot, entry.workspaceId),
          entry.workspaceId === currentId,
        ),
      ),
    ],
    [t, sessions, past, snapshot, currentId],
  )
}

function useServerAndCommandEntries(listCommands: ListCommands): SearchEntry[] {
  const { t } = useTranslator()
  const profiles = useShell(({ connectionProfiles }) => connectionProfiles)
  const keybindings = useShell(({ preferences }) => preferences.keybindings)
  // Null without a connection, so that no server is marked as the connected one, whichever machine
  // the state still names.
  const connectedId = useShell(state => (state.connectionState === 'connected' ? machineId(state) : null))

  return useMemo(
    () => [
      ...machineChoices(profiles).map(choice => serverEntry(t, choice, choice.id === connectedId)),
      ...commandEntries(t, listCommands(), keybindings),
    ],
    [t, profiles, connectedId, listCommands, keybindings],
  )
}
