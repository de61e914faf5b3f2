/*
 * Checks the client's operations in two ways. One table holds arguments for every operation, and
 * each is run with `request` replaced, so that its first request can be compared with what the
 * wire schema keeps of it. The other tests use a scripted service and look at the edges: missing
 * capabilities, replies with members left out, and snapshots that contradict themselves.
 */
import { expect, test, vi } from 'vitest'
import { answer, connect } from '../testing/scripted-service'
import { CAPABILITIES } from '../wire/capabilities'
import { loadWireType, resolveProtocolSchemaPath } from '../wire/wire-message'
import { createServiceClient, type ServiceClient } from './service-client'
import type { ServiceConnection } from './service-connection'

/**
 * What remains are the operations alone, without the members that the client has from its
 * connection.
 */
type Operation = Exclude<keyof ServiceClient, keyof ServiceConnection>

const data = Buffer.from('data')
const size = { paneId: 'p', rows: 1, columns: 2 }
/**
 * `as const` keeps the axis a literal; as a plain string it would not fit the operations'
 * parameter types.
 */
const move = { targetNodeId: 'n', axis: 'DOWN', before: true } as const

/**
 * The mapped type demands an entry for each operation, so a new one does not pass the type check
 * until it has arguments here. Some values are chosen for their range: 18446744073709551615 is the
 * largest unsigned 64-bit number, which a JavaScript number cannot hold exactly and which
 * therefore travels as text.
 */
const everyOperation: { [Name in Operation]: Parameters<ServiceClient[Name]> } = {
  getSnapshot: [],
  createWorkspace: ['/a', 'A'],
  getWorkspaceDirectory: ['w'],
  reassignWorkspaceDirectory: ['w', '/a', '/b'],
  renameWorkspace: ['w', 'A'],
  reorderWorkspace: [{ workspaceId: 'w', targetWorkspaceId: 'v', before: true }],
  prepareCloseWorkspace: ['w'],
  closeWorkspace: ['w', 'token'],
  setActiveView: [null, 't', 'p'],
  saveWorkbenchView: [{ workspaceId: null }, 1],
  createSessionTab: ['w', '/a'],
  createTemporaryTab: [],
  renameSessionTab: ['t', 'T'],
  reorderSessionTab: [{ sessionTabId: 't', targetSessionTabId: 'u', before: true }],
  mergeSessionTab: [
    { sourceSessionTabId: 't', ...move, expectedSourceLayoutVersion: '1', expectedTargetLayoutVersion: '2' },
  ],
  prepareCloseSessionTab: ['t', '1'],
  closeSessionTab: ['t', '1', 'token'],
  splitPane: ['p', 'RIGHT', '18446744073709551615'],
  movePane: [{ paneId: 'p', ...move, expectedLayoutVersion: '1' }],
  detachPaneToTab: [{ paneId: 'p', targetSessionTabId: 't', before: true, expectedLayoutVersion: '1' }],
  resizeSplit: [
    {
      sessionTabId: 't',
      splitNodeId: 'n',
      expectedLayoutVersion: '1',
      ratio: 0.3,
      leaseEpoch: '2',
      paneSizes: [size],
    },
  ],
  prepareClosePane: ['p', '1'],
  closePane: ['p', '1', 'token'],
  acquireControl: ['t', true],
  releaseControl: ['t', '1'],
  sendInput: ['p', '1', data, { streamId: 's', sequence: '4' }],
  pasteClipboardImage: ['p', '1', 'png', data],
  createDroppedFileFolder: [],
  subscribeTerminal: ['p'],
  unsubscribeTerminal: ['p'],
  scrollTerminal: ['p', Number.MIN_SAFE_INTEGER],
  resizeTerminals: ['t', '1', [size]],
  configureTerminalAppearance: [
    'p',
    { foreground: 1, background: 2, cursor: 3, colorScheme: 'dark', defaultCursorStyle: 'bar' },
  ],
  resolveTerminalPath: [['a', 'b'], '/a', 1],
  statPath: ['/a'],
  listDirectory: [''],
  searchFiles: ['/a', 'query', true],
  searchCode: ['/a', 'word', [{ extensions: ['ts'], patterns: ['x'] }]],
  openFile: ['/a'],
  downloadFile: ['/a', async () => {}],
  uploadFile: ['/a', 4, 0o644, async () => data],
  saveFile: ['/a', '1', data, 'token'],
  createFile: ['/a'],
  createDirectory: ['/a'],
  moveFile: ['/a', '/b'],
  copyFile: ['/a', '/b'],
  deleteFile: ['/a'],
  watchFile: ['/a'],
  unwatchFile: ['/a'],
  watchDirectory: ['/a'],
  unwatchDirectory: ['/a'],
  listGitDiffs: ['w', '/a'],
  openGitDiff: ['w', '/a', 'b'],
  listGitWorktrees: ['w', true],
  listGitHistory: ['w', 500],
  openAgentBrowser: ['w', 't', 'p', 'http://localhost/'],
  browserAutomation: [
    { operation: 'attach', browserId: 'b', paneId: 'p', controllerId: 'c', payloadJson: '1' },
  ],
  focusBrowserSession: ['b'],
  saveBrowserSession: [{ id: 'b' }, 1],
  getBrowserReview: ['b', 1],
  saveBrowserProfiles: [{ profiles: [] }, 1],
  acquireBrowserProfile: ['default', 'c', 'Name', 'request-handoff'],
  releaseBrowserProfile: ['default', 'c'],
  readBrowserProfileSnapshot: ['default', 'c'],
  writeBrowserProfileSnapshot: ['default', 'c', data],
  listAgentHistory: ['w', 100, 'worktree', '/a'],
  resumeAgentSession: ['w', 'v', 'codex', 's', '/a', 'codex'],
  unlinkAgentSession: ['w', 'codex', 's'],
  deleteAgentHistory: ['w', 'codex', 's', '/a'],
  markAgentSeen: ['p'],
  validateAgentCommand: ['codex', 'codex'],
  codexSupportsNoDaemon: ['codex'],
  getAgentSettings: [],
  replaceAgentSettings: [
    {
      version: '1',
      codexResumeCommand: 'codex',
      claudeResumeCommand: 'claude',
      piResumeCommand: 'pi',
      labelModes: {},
      codexSkillDiscoveryPaths: ['/a'],
      claudeSkillDiscoveryPaths: [],
      agySkillDiscoveryPaths: [],
      launchCommands: { agy: 'agy' },
    },
  ],
  getAgentIntegrationStatus: ['agy'],
  setAgentIntegrationSkill: ['agy', 'quilfen-browser-control', true],
  getSystemMetrics: [],
  getSystemDetails: [],
  listListeningPorts: [],
  getUsageSnapshot: [30, 'full'],
  getServiceSettings: [],
  replaceServiceSettings: [
    { version: '1', shellPath: '/bin/zsh', scrollbackLines: 100, retainSessionsAfterLastDetach: true },
  ],
  listNotifications: [],
  markNotificationsSeen: [['n']],
  workflow: ['list', {}],
}

// The codec drops what the schema does not know, and turns a misspelt name into nothing, without a word.
test.each(Object.entries(everyOperation))('the schema knows all that %s sends', async (name, words) => {
  const client = createServiceClient(resolveProtocolSchemaPath(), { attachmentId: '', deviceId: '' })
  // Operations such as `uploadFile` throw before they send anything when their capability is
  // missing, so all are granted.
  client.capabilities = new Set(CAPABILITIES)
  // The rejection ends each operation at its first request. Of those that take several steps only
  // that one is checked, for `uploadFile` the `beginFileUpload`.
  const request = vi.spyOn(client, 'request').mockRejectedValue(new Error('Not sent.'))
  const operation = client[name as Operation] as (...words: unknown[]) => Promise<unknown>
  await expect(operation(...words)).rejects.toThrow('Not sent.')

  // A request has one member, whose name leads to its type in the schema: `statPath` becomes
  // `StatPathRequest`.
  const [[member, fields]] = Object.entries(request.mock.calls[0]![0]) as [[string, object]]
  const type = loadWireType(
    resolveProtocolSchemaPath(),
    `${member[0]!.toUpperCase()}${member.slice(1)}Request`,
  )
  // `fromObject` leaves out fields that the schema lacks, and the comparison then misses them.
  // With `defaults` an empty list is written out too; otherwise it would look lost although it was
  // sent.
  const arrived = type.toObject(type.fromObject(fields), { longs: String, enums: String, defaults: true })
  expect(withNumbersAsTexts(arrived)).toMatchObject(withNumbersAsTexts(fields))
})

/**
 * Counts of 64 bits come back as texts but may have been sent as numbers, so 500 and "500" must
 * compare as equal. Both sides pass through here. The way through JSON also drops members that are
 * undefined, which were never meant to arrive.
 */
function withNumbersAsTexts(record: object): object {
  return JSON.parse(JSON.stringify(record, (_, value) => (typeof value === 'number' ? String(value) : value)))
}

// No capability is named in `connect` here, unlike in the next test. One operation then throws and
// the other answers false, and neither may reach the service.
test('a service that cannot do a thing is not asked', async () => {
  const { client, service } = await connect()
  const asked = answer(service, {})
  await expect(client.createDroppedFileFolder()).rejects.toThrow("Update the server's Quillfen service")
  expect(await client.codexSupportsNoDaemon('codex')).toBe(false)
  expect(asked).toEqual([])
})

// Missing parts are not all treated alike. Notifications become an empty list and workflow fields
// get defaults, but a missing review document is an error, and so is a folder whose path is not
// absolute.
test('what a reply leaves out has its own meaning', async () => {
  const { client, service } = await connect('dropped-file-folder-v1')
  answer(service, {
    createDroppedFileFolder: () => ({ droppedFileFolder: { path: 'relative' } }),
    workflow: () => ({ workflowJson: '{"workflows":[]}' }),
    splitPane: () => ({
      sessionTab: {
        root: { id: 'n', branch: { axis: 'DOWN', first: { paneId: 'p' } } },
        panes: [{ id: 'p' }],
      },
    }),
  })
  expect(await client.listNotifications()).toEqual([])
  expect(await client.workflow('list')).toEqual({ workflows: [], attention: 0, definitionsDirectory: '' })
  await expect(client.getBrowserReview('b', 1)).rejects.toThrow('Missing browser review document.')
  await expect(client.createDroppedFileFolder()).rejects.toThrow('invalid dropped file folder')
  // The branch came with one side only, so the pane on that side takes its place as the root. Its
  // own id was left out too and reads as an empty text.
  expect((await client.splitPane('p', 'DOWN', '1')).root).toEqual({ id: '', paneId: 'p' })
})

// The script breaks one rule per entry. Workspace `w` comes twice, and its tab `a` names pane 1
// twice and holds a pane 2 that its tree lacks. Among the temporary tabs, `a` repeats a tab id,
// `b` shows a pane that is already taken, `c` has a leaf without a pane, and `d` has too many
// panes.
test('a snapshot has nothing twice, and no tree without its panes', async () => {
  const { client, service } = await connect()
  const leaf = (paneId: string) => ({ id: `leaf of ${paneId}`, paneId })
  const split = (first: object, second: object) => ({
    id: 'n',
    branch: { axis: 'RIGHT', ratio: 0.5, first, second },
  })
  const tab = (id: string, root: object, ...panes: string[]) => ({
    id,
    root,
    panes: panes.map(id => ({ id })),
  })
  // Each was split from the last one.
  const row = Array.from({ length: 120 }, (_, index) => `d${index}`)
  // Without a starting value `reduceRight` begins with the last leaf, d119, and wraps it in d118,
  // d117 and so on. The root thus has d0 on one side and all others on the other, 119 branches
  // deep.
  const rowTree = row.map((id): object => leaf(id)).reduceRight((others, one) => split(one, others))
  answer(service, {
    getSnapshot: () => ({
      snapshot: {
        workspaces: [
          { id: 'w', sessionTabs: [tab('a', split(leaf('1'), leaf('1')), '1', '2')] },
          { id: 'w' },
        ],
        temporaryTabs: [
          tab('a', leaf('3'), '3'),
          tab('b', leaf('1'), '1'),
          tab('c', split(leaf('4'), leaf('5')), '5'),
          tab('d', rowTree, ...row),
        ],
        browserSessionsJson: ['{}'],
        browserProfilesJson: '[',
        browserProfileLeasesJson: '{"default":7}',
      },
    }),
  })
  const { workspaces, temporaryTabs, ...texts } = await client.getSnapshot()
  // `toMatchObject` also compares the length of lists, so this shows that the second `w` and pane
  // 2 are gone. The split of pane 1 with itself shrinks to one leaf, and the tab gets the id of
  // its workspace.
  expect(workspaces).toMatchObject([
    { id: 'w', sessionTabs: [{ id: 'a', workspaceId: 'w', root: leaf('1'), panes: [{ id: '1' }] }] },
  ])
  // Tabs `a` and `b` are dropped whole, while `c` survives with pane 5 as its root, since pane 4
  // is not among its panes.
  expect(temporaryTabs).toMatchObject([{ id: 'c', root: leaf('5'), panes: [{ id: '5' }] }, { id: 'd' }])
  // No window has room for more.
  expect(temporaryTabs[1]!.panes).toHaveLength(100)
  // Each text is bad in its own way: a session that is an empty object, JSON that breaks off, and
  // a lease that is a number. They are emptied one by one, and the rest of the snapshot stays
  // usable.
  expect(texts).toMatchObject({
    browserSessionsJson: [],
    browserProfilesJson: '',
    browserProfileLeasesJson: '',
  })
})
