/*
 * Puts one running service together: it takes the socket, opens the stored state, builds the
 * objects that work on it and serves clients from them. A client's request passes from its
 * connection through serveClient to answerRequests, which is given one record of handlers. The
 * tool's calls come over a second socket and reach verbs that are built on the same layout,
 * terminals and announcements. Objects are built in the order in which they need each other, and
 * closing has its order too: first the sockets, then the work in progress, then the files.
 */
import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { HeldTyping } from '../domain/terminals/held-typing'
import { agentCommandRequests } from './agent-commands/agent-command-requests'
import { AgentPrograms } from './agent-commands/agent-programs'
import { ConversationOwners } from './agent-history/conversation-owners'
import { Conversations } from './agent-history/conversations'
import { historyRequests } from './agent-history/history-requests'
import { AgentSkills } from './agent-skills/agent-skills'
import { plugInHosts } from './agent-skills/plug-in-hosts'
import { skillRequests } from './agent-skills/skill-requests'
import { agentRequests } from './agents/agent-requests'
import { Agents } from './agents/agents'
import { BrowserAutomation, browserAutomationRequests } from './browser/browser-automation'
import { BrowserProfileList } from './browser/browser-profile-list'
import { browserRequests } from './browser/browser-requests'
import { browserReviewOpener } from './browser/browser-reviews'
import { BrowserSessions } from './browser/browser-sessions'
import { browserVerbs } from './browser/browser-verbs'
import { ContinuingProfiles } from './browser/continuing-profiles'
import { Announcements } from './connections/announcements'
import { Connection } from './connections/connection'
import { ConnectionAttempts } from './connections/connection-attempts'
import { listenAlone } from './connections/listen-alone'
import { MessageCodec } from './connections/message-codec'
import { serveClient } from './connections/serve-client'
import { Saves } from './files/documents/saves'
import { Drafts } from './files/drafts'
import { fileRequests } from './files/file-requests'
import { ReceivedFiles } from './files/received-files'
import { transferRequests } from './files/transfers/transfer-requests'
import { Transfers } from './files/transfers/transfers'
import { Watches } from './files/watches/watches'
import { gitRequests } from './git/git-requests'
import { ownBuild } from './installation/program-folder'
import { machineRequests } from './machine/machine-requests'
import { notificationRequests } from './notifications/notification-requests'
import { Notifications } from './notifications/notifications'
import { answerRequests } from './requests/answer-requests'
import { Confirmations } from './requests/confirmations'
import type { RequestHandlers } from './requests/requests'
import type { ServicePaths } from './service-paths'
import { openAgentSettings } from './settings/agent-settings'
import { openServiceSettings } from './settings/service-settings'
import { settingsRequests } from './settings/settings-requests'
import { readServiceId } from './state/service-id'
import { ControlLeases } from './terminals/control-leases'
import { Retention } from './terminals/retention'
import { lookForDesktop } from './terminals/terminal-environment'
import { terminalRequests } from './terminals/terminal-requests'
import { TerminalViews } from './terminals/terminal-views'
import { type KeeperAccess, Terminals } from './terminals/terminals'
import { paneVerbs } from './tool/pane-verbs'
import { reviewVerbs } from './tool/review-verbs'
import { serveTool } from './tool/serve-tool'
import { statusLineVerbs } from './tool/status-line-verbs'
import { ToolCallers } from './tool/tool-callers'
import { toolVerbs } from './tool/tool-verbs'
import { TypedCommands } from './tool/typed-commands'
import { HeardLimits } from './usage/heard-limits'
import { Usage } from './usage/usage'
import { usageRequests } from './usage/usage-requests'
import { workbenchRequests } from './workbench/workbench-requests'
import { WorkbenchViews } from './workbench/workbench-views'
import { StepKeys } from './workflows/steps/step-keys'
import { WorkflowConversations } from './workflows/workflow-conversations'
import { WorkflowAccess, workflowRequests } from './workflows/workflow-requests'
import { workflowVerbs } from './workflows/workflow-verbs'
import { Closing } from './workspaces/closing'
import { closingRequests } from './workspaces/closing-requests'
import { Layout } from './workspaces/layout'
import { sessionTabRequests } from './workspaces/session-tab-requests'
import { splitRequests } from './workspaces/split-requests'
import { takeSnapshot } from './workspaces/take-snapshot'
import { workspaceRequests } from './workspaces/workspace-requests'

/**
 * What runService keeps of a started service: the way to end it once a signal arrives.
 */
export interface Service {
  /** Writes what has changed and lets go of everything. The terminals run on in their keeper. */
  close(): Promise<void>
}

/** Undefined when another service answers on the socket already. */
export async function startService(paths: ServicePaths, keeper: KeeperAccess): Promise<Service | undefined> {
  // The tool's socket is bound in this folder, so it must exist first. The mode keeps other
  // ordinary users out, but it counts only when the folder is made: one that exists already keeps
  // its own mode.
  mkdirSync(paths.run, { recursive: true, mode: 0o700 })
  // The socket is taken before the state files are opened, so a second service returns here
  // without having touched the state of the first.
  const server = await listenAlone(paths.socket)
  if (!server) return undefined

  // The connection handlers below add to this set and delete from it, and close() walks what is
  // left. Announcements gets the set itself, so it must not be replaced by another one.
  const connections = new Set<Connection>()
  const codec = new MessageCodec()
  const announcements = new Announcements(codec, connections)
  const attempts = new ConnectionAttempts()
  const serviceId = readServiceId(paths.serviceId)
  // Read now: an update may replace the programs while they run.
  const identity = { serviceId, build: ownBuild() }
  // A store like this one has to be in the list in close() as well, where finish() is awaited.
  // Otherwise the process could end before the last change is written.
  const layout = new Layout(join(paths.state, 'layout.json'), announcements)
  const serviceSettings = openServiceSettings(join(paths.state, 'service-settings.json'))
  const agentSettings = openAgentSettings(join(paths.state, 'agent-settings.json'))
  const agentPrograms = new AgentPrograms(serviceSettings, paths.home)
  // Looks the launch command up at each call, so a command that is replaced in the settings counts
  // from the next run on. The record may lack an entry for opencode, hence the fallback.
  const runOpenCode = (...words: string[]) =>
    agentPrograms.run('opencode', agentSettings.value.launchCommands.opencode ?? '', words)
  // Conversations and WorkflowAccess get this same instance, so both work on the same entries.
  const ofWorkflows = new WorkflowConversations(join(paths.state, 'workflow-conversations.json'))
  const conversations = new Conversations(paths.home, agentPrograms, agentSettings, runOpenCode, ofWorkflows)
  // Shared with statusLineVerbs further down, which is how limits that come in over the tool's
  // socket can reach Usage.
  const heardLimits = new HeardLimits(join(paths.state, 'heard-limits.json'))
  const usage = new Usage(
    paths.home,
    join(paths.state, 'usage-index.jsonl'),
    agentPrograms,
    runOpenCode,
    heardLimits,
  )
  const workbenchViews = new WorkbenchViews(join(paths.state, 'workbench-views.json'), layout)
  const browserSessions = new BrowserSessions(
    join(paths.state, 'browser-sessions.json'),
    join(paths.state, 'browser-reviews'),
  )
  const browserProfiles = new BrowserProfileList(join(paths.state, 'browser-profiles.json'))
  // The profile list must have been opened by now, since its value is handed over here and not the
  // store.
  const continuingProfiles = new ContinuingProfiles(
    join(paths.state, 'browser-sign-ins'),
    join(paths.state, 'browser-profile-holders.json'),
    browserProfiles.value,
  )
  const browserAutomation = new BrowserAutomation(codec)
  const receivedFiles = new ReceivedFiles(paths.droppedFiles, paths.pastedFiles)
  const leases = new ControlLeases(announcements)
  const heldTyping = new HeldTyping()
  const terminals = new Terminals(keeper, layout, serviceSettings, announcements)
  const views = new TerminalViews(terminals, announcements)
  const typedCommands = new TypedCommands(terminals, views)
  const agents = new Agents(layout, terminals, views, paths.home, conversations)
  // Agents gets no browser sessions of its own, so this link is what tells them that an agent has
  // ended.
  agents.onEnded(agentId => browserSessions.agentEnded(agentId))
  const owners = new ConversationOwners(join(paths.state, 'conversation-owners.json'), layout, agents)
  const retention = new Retention(terminals, serviceSettings)
  const closing = new Closing(layout, terminals, leases)
  const confirmations = new Confirmations()
  const watches = new Watches(announcements)
  const drafts = new Drafts(join(paths.state, 'drafts'))
  // File requests, plug-in hosts and workflows are all given this one object, so that their saves
  // meet in one place.
  const saves = new Saves(drafts)
  const skills = new AgentSkills(plugInHosts(paths.home, paths.plugIns, agentPrograms, agentSettings, saves))
  const transfers = new Transfers()
  const notifications = new Notifications(join(paths.state, 'notifications.json'), announcements)
  // Several lost terminals make one notification: a count of 1 gives "A terminal has ended
  // unexpectedly", a count of 3 gives "3 terminals have ended unexpectedly".
  terminals.onLost(count =>
    notifications.post({
      source: 'terminals',
      title: count === 1 ? 'A terminal has ended unexpectedly' : `${count} terminals have ended unexpectedly`,
      body: 'New shells run in their last folders. The session keeper, which holds terminals, was ended.',
    }),
  )
  // WorkflowAccess and ToolCallers must share one instance, as a second one would not know the
  // keys of the first.
  const stepKeys = new StepKeys()
  const workflows = new WorkflowAccess({
    paths,
    announcements,
    notifications,
    serviceSettings,
    agentSettings,
    programs: agentPrograms,
    layout,
    history: conversations,
    conversations: ofWorkflows,
    keys: stepKeys,
    saves,
    drafts,
  })

  const openBrowserReview = browserReviewOpener(layout, browserSessions, announcements, browserAutomation)
  // Handed on as a function and not as a value, because each call gathers the texts, leases and
  // attempts as they stand at that moment.
  const snapshot = () =>
    takeSnapshot(
      serviceId,
      layout,
      workbenchViews.texts(),
      browserSessions.texts(),
      browserProfiles.text(),
      continuingProfiles.leasesText(),
      continuingProfiles.unavailable,
      attempts.newestFirst(),
    )
  // The groups are spread into one record, where a later group silently replaces an equal name of
  // an earlier one. A request may therefore be answered by one group only.
  const handlers: RequestHandlers = {
    getSnapshot: () => ({ snapshot: snapshot() }),
    ...workbenchRequests(workbenchViews, announcements, snapshot),
    ...browserRequests(
      browserSessions,
      browserProfiles,
      continuingProfiles,
      announcements,
      openBrowserReview,
      snapshot,
    ),
    ...browserAutomationRequests(browserAutomation, browserSessions),
    ...settingsRequests(serviceSettings, agentSettings, terminals, announcements),
    ...workspaceRequests(layout, terminals),
    ...sessionTabRequests(layout, terminals, paths.home),
    ...splitRequests(layout, terminals, leases),
    ...closingRequests(layout, terminals, closing, workbenchViews, browserSessions, confirmations),
    ...terminalRequests(
      layout,
      terminals,
      agents,
      views,
      leases,
      receivedFiles,
      heldTyping,
      typedCommands,
      paths.home,
    ),
    ...fileRequests(paths.home, watches, drafts, saves),
    ...transferRequests(transfers, drafts),
    ...gitRequests(layout),
    ...agentCommandRequests(agentPrograms),
    ...agentRequests(layout, agents),
    ...skillRequests(skills),
    ...historyRequests(layout, terminals, agents, conversations, owners, agentPrograms),
    ...usageRequests(usage),
    ...notificationRequests(notifications),
    ...machineRequests(),
    ...workflowRequests(workflows),
  }

  server.on('connection', socket => {
    const connection = new Connection(socket)
    const answer = answerRequests(connection, handlers, codec)
    connections.add(connection)
    serveClient(connection, codec, identity, attempts, request => {
      const { attachmentId } = request
      // Holds for the first request that names a client and when the name changes. With the ids a,
      // a, b on one connection, the first and the third request enter here and the second goes
      // straight to its answer.
      if (attachmentId && attachmentId !== connection.attachmentId) {
        connection.attachmentId = attachmentId
        // After a silent break the client's former connection still seems to be there.
        connection.usedAt = announcements.lastUseBy(attachmentId)
        // Leases and retention hear of the client before its request is answered, so that the
        // handler already finds it arrived.
        leases.attachmentArrived(attachmentId)
        lookForDesktop()
        retention.clientArrived()
      }
      answer(request)
    })
    // The connection has to leave the set first. The two checks at the end ask who is still there
    // and must not count the one that has just closed.
    connection.onClosed(() => {
      connections.delete(connection)
      views.closeAll(connection)
      watches.endAll(connection)
      browserAutomation.endAll(connection)
      // Not awaited: the leases and the retention need not wait until the transfers have ended.
      void transfers.endAll(connection)
      const { attachmentId } = connection
      const others = announcements.controlConnections()
      // One client may have several connections under the same id. With two of them for a, closing
      // the first changes no lease, and closing the second reports that a has left. A connection
      // that never named an id has nothing to report.
      if (attachmentId && !others.some(other => other.attachmentId === attachmentId)) {
        leases.attachmentLeft(attachmentId)
      }
      // Counts the connections of all clients, unlike the check above, so retention hears of it
      // when the last one is gone.
      if (others.length === 0) retention.clientsLeft()
    })
  })

  // Built ahead of the record below because reviewVerbs needs these verbs too.
  const panes = paneVerbs(layout, terminals, agents, views, closing, typedCommands, heldTyping)
  const verbs = {
    ...toolVerbs(layout, notifications, announcements),
    ...panes,
    ...reviewVerbs(layout, announcements, panes, openBrowserReview),
    ...browserVerbs(browserAutomation, receivedFiles),
    ...statusLineVerbs(heardLimits),
    ...workflowVerbs(workflows),
  }
  const callers = new ToolCallers(layout, terminals, notifications, stepKeys)
  // Unlike the main socket, this one may be taken: the service then runs on without a tool server,
  // hence the optional calls here and in close().
  const toolServer = await listenAlone(paths.toolSocket)
  toolServer?.on('connection', socket => serveTool(socket, verbs, callers))
  // Not awaited, so that the start does not wait for the skills.
  void skills.renew()

  return {
    async close() {
      // Closing a server only keeps new connections away. Those of clients that are already open
      // are closed one by one below.
      server.close()
      toolServer?.close()
      for (const connection of connections) connection.close()
      // Workflows end while the terminals and stores are still there, so what they change on their
      // way out is still written by finish() below.
      await workflows.close()
      terminals.close()
      conversations.close()
      agents.close()
      // Comes after the closing above, so that late changes are written too. The writes do not
      // depend on each other and run side by side.
      await Promise.all([
        transfers.endAll(),
        ...[
          layout,
          serviceSettings,
          agentSettings,
          workbenchViews,
          browserSessions,
          browserProfiles,
          continuingProfiles,
          owners,
          ofWorkflows,
          notifications,
          heardLimits,
        ].map(file => file.finish()),
      ])
      // Usage was given heardLimits, so it closes after that store has been finished.
      await usage.close()
    },
  }
}
