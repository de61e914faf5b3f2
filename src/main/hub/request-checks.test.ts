import { expect, test, vi } from 'vitest'
import type { Requests } from '../../domain/channels/channels'
import { answer, connect } from '../../infrastructure/testing/scripted-service'
import { agentRequests } from '../agents/agent-requests'
import { alarmRequests } from '../alarms/alarm-requests'
import { applicationRequests } from '../application/application-requests'
import { explorerRequests } from '../files/explorer-requests'
import { fileRequests } from '../files/file-requests'
import { RunningBatches } from '../files/running-batches'
import { transferRequests } from '../files/transfers/transfer-requests'
import { gitRequests } from '../git/git-requests'
import { machineRequests } from '../machines/machine-requests'
import { portRequests } from '../machines/port-requests'
import { SharedConnections } from '../machines/shared-connections'
import { terminalRequests } from '../terminals/terminal-requests'
import { standInWindow } from '../testing/stand-in-window'
import { workflowRequests } from '../workflows/workflow-requests'
import { workspaceRequests } from '../workspaces/workspace-requests'

const copied = vi.hoisted(() => [] as string[])
vi.mock('../../shell/desktop', () => ({
  clipboard: {
    writeText: async (text: string) => copied.push(text),
    readImage: async () => new Uint8Array(3 * 2 ** 20 + 1),
  },
  openAddress: () => {},
  openFile: () => {},
}))

const id = '0b54cafe-0000-4000-a000-000000000000'
const nil = '00000000-0000-0000-0000-000000000000'
const token = 'a'.repeat(36)
const size = { paneId: id, rows: 24, columns: 80 }
const appearance = {
  foreground: 0,
  background: 0xffffff,
  cursor: 1,
  colorScheme: 'dark',
  defaultCursorStyle: 'bar',
}
const split = {
  sessionTabId: id,
  splitNodeId: id,
  expectedLayoutVersion: 1,
  ratio: 0.9,
  leaseEpoch: '7',
  paneSizes: [size],
}
const move = { paneId: id, targetNodeId: id, axis: 'DOWN', before: false, expectedLayoutVersion: 12 }
const settings = {
  version: 3,
  codexResumeCommand: ' codex ',
  claudeResumeCommand: 'claude',
  piResumeCommand: 'pi',
  codexSkillDiscoveryPaths: [],
  claudeSkillDiscoveryPaths: [],
}
const alarm = { title: '', body: '', category: 'test', sound: false, delivery: 'always' }

type Case = [member: keyof Requests, words: unknown[], expected: unknown]

const refused: Case[] = [
  ['createWorkspace', ['home', 'A'], 'Invalid resource path.'],
  ['createWorkspace', ['/home', ` ${'a'.repeat(120)}`], 'Invalid workspace label.'],
  ['renameWorkspace', [id, '😀'.repeat(121)], 'Invalid workspace label.'],
  ['setActiveView', [42, id, id], 'Invalid workspaceId.'],
  ['saveWorkbenchView', ['another', {}, 1], 'Workbench belongs to another service.'],
  ['renameSessionTab', [id, '  '], 'Invalid session tab name.'],
  ['closeSessionTab', [id, -1, token], 'Invalid expectedLayoutVersion.'],
  ['reorderSessionTab', [{ sessionTabId: id, targetSessionTabId: id }], 'Invalid tab insertion position.'],
  ['mergeSessionTab', [{ axis: 'LEFT' }], 'Invalid tab merge axis.'],
  ['splitPane', [null], 'Invalid IPC payload.'],
  ['splitPane', [{ axis: 'UP' }], 'Invalid split axis.'],
  ['movePane', [{ ...move, before: 'yes' }], 'Invalid pane move position.'],
  ['movePane', [{ ...move, targetNodeId: nil }], 'Invalid targetNodeId.'],
  ['closePane', [id, 1, token.slice(1)], 'Invalid confirmation token.'],
  ['resizeSplit', [{ ...split, ratio: 0.91 }], 'Invalid split ratio.'],
  ['resizeSplit', [{ ...split, ratio: Number.NaN }], 'Invalid split ratio.'],
  ['resizeSplit', [{ ...split, paneSizes: [] }], 'Invalid terminal resize payload.'],
  ['resizeTerminals', [{ paneSizes: Array(65).fill(size) }], 'Invalid terminal resize payload.'],
  ['resizeTerminals', [{ paneSizes: [{ ...size, rows: 0 }] }], 'Invalid rows.'],
  ['subscribeTerminal', [nil], 'Invalid paneId.'],
  ['sendInput', [id, 1, new Uint8Array(262_145)], 'Invalid terminal input payload.'],
  ['sendInput', [id, 1, 'text'], 'Invalid terminal input payload.'],
  ['sendInput', [id, 1, new Uint8Array(1), { streamId: id, sequence: '' }], 'Invalid sequence.'],
  ['scrollTerminal', [id, 1.5], 'Invalid terminal scroll request.'],
  ['scrollTerminal', [id, '3'], 'Invalid terminal scroll request.'],
  [
    'configureTerminalAppearance',
    [id, { ...appearance, colorScheme: 'auto' }],
    'Invalid terminal color scheme.',
  ],
  [
    'configureTerminalAppearance',
    [id, { ...appearance, cursor: 0x1000000 }],
    'Invalid terminal cursor color.',
  ],
  ['typePrompt', [id, 1, { text: '', images: [new Uint8Array(9)] }], 'Capture must be a PNG image.'],
  ['resolveTerminalPath', [['a'], '/', 1], 'Invalid terminal path candidates.'],
  ['resolveTerminalPath', [['a\n'], '/', 0], 'Invalid terminal path candidates.'],
  ['listDirectory', ['home'], 'Invalid resource path.'],
  ['openPathInDefaultApplication', ['home'], 'Invalid resource path.'],
  ['searchFiles', ['/', ' ', false], 'Invalid file search.'],
  ['searchFiles', ['home', 'a', false], 'Invalid file path.'],
  ['searchCode', ['/', '1a', [{ extensions: ['c'], patterns: ['a'] }]], 'Invalid code search.'],
  ['searchCode', ['/', 'a', [{ extensions: ['c'], patterns: [] }]], 'Invalid code search.'],
  ['saveFile', ['/a', 7, new Uint8Array(1)], 'Invalid file revision.'],
  ['saveFile', ['/a', '', new Uint8Array(2 ** 24 + 1)], 'Invalid file content.'],
  ['saveFile', ['/a', '', new Uint8Array(1), 'yes'], 'Invalid confirmation token.'],
  ['runFileOperations', ['id', []], 'Invalid file operations.'],
  ['runFileOperations', ['id', [{ kind: 'delete', path: '//' }]], 'Invalid file operation.'],
  ['runFileOperations', ['id', [{ kind: 'trash', path: '/a/..' }]], 'Invalid file operation.'],
  ['runFileOperations', ['id', [{ kind: 'move', path: '/a', destination: 'b' }]], 'Invalid file path.'],
  ['downloadFilesToLocal', [[]], 'Select between 1 and 100000 entries.'],
  ['prepareFilesDrag', [['/a']], 'Local entries are dragged directly.'],
  ['holdDraggedPaths', [id, ['/a', 'sh']], 'Invalid file path.'],
  ['deleteFile', ['/.'], 'Invalid file operation.'],
  ['moveFile', ['/a', 'b'], 'Invalid resource path.'],
  ['createDroppedFileFolder', [], 'Dropped files are only uploaded to remote machines.'],
  ['downloadFileToLocal', ['/a'], 'Download to Local is only available for remote files.'],
  ['uploadFilesFromLocal', ['a'], 'Invalid resource path.'],
  ['uploadLocalFiles', ['/a', []], 'Upload from Local is only available for remote directories.'],
  ['cancelFileTransfer', ['a'], 'Invalid transferId.'],
  ['openGitDiff', [id, '/a', ''], 'Invalid git path.'],
  ['listGitWorktrees', [id], 'Invalid Git worktree summary option.'],
  ['listGitHistory', [id, 501], 'Invalid Git history limit.'],
  ['replaceServiceSettings', [{ shellPath: 'sh' }], 'Invalid shell path.'],
  ['replaceServiceSettings', [{ shellPath: '/sh', scrollbackLines: 99 }], 'Invalid scrollback line count.'],
  [
    'replaceServiceSettings',
    [{ shellPath: '/sh', scrollbackLines: '500' }],
    'Invalid scrollback line count.',
  ],
  ['setAgentSettings', [{ ...settings, piResumeCommand: ' ' }], 'Invalid piResumeCommand.'],
  ['setAgentSettings', [{ ...settings, launchCommands: { pi: 'pi' } }], 'Invalid agent launch command.'],
  ['validateAgentCommand', ['other', 'a'], 'Invalid agent command.'],
  ['installAgentIntegration', ['gemini', 'x'], 'Unsupported agent integration provider.'],
  ['listAgentHistory', [id, 501, 'workspace', ''], 'Invalid history limit.'],
  ['listAgentHistory', [id, 1, 'all', ''], 'Invalid history scope.'],
  ['unlinkAgentSession', [id, 'other', id], 'Invalid agent provider.'],
  ['getUsageSnapshot', [8], 'Invalid usage range.'],
  ['markNotificationsSeen', ['n'], 'Invalid notification ids.'],
  ['workflow', ['List'], 'Invalid workflow action.'],
  ['workflow', ['list', null], 'Invalid workflow arguments.'],
  ['workflow', ['list', []], 'Invalid workflow arguments.'],
  ['showAlarm', [{ ...alarm, title: 'a'.repeat(101) }], 'Invalid notification payload.'],
  ['showAlarm', [{ ...alarm, target: { paneId: id } }], 'Invalid workspaceId.'],
  ['writeClipboardText', [`${'é'.repeat(2_097_152)}a`], 'Invalid clipboard text.'],
  ['pasteClipboardImage', [id, 1], 'Clipboard image exceeds the 3 MiB limit.'],
  ['writeClipboardImage', [new Uint8Array(8)], 'Clipboard images must be PNG or JPEG.'],
  ['openExternalURL', ['file:///etc/passwd'], 'External URL is not allowed.'],
  ['connectRemote', ['local'], 'Invalid profileId.'],
  ['openPortForward', [nil, 3000, 0], 'Invalid profileId.'],
  ['closePortForward', ['a'], 'Invalid forwardId.'],
  ['openDetectedURL', ['http://localhost', 'yes', id], 'Invalid detected URL.'],
  ['openDetectedURL', ['file:///etc/passwd', true, id], 'Only HTTP(S) URLs can be routed.'],
  ['openDetectedURL', ['http://me:secret@localhost', true, id], 'Detected URL is not routable.'],
  ['openDetectedURL', ['http://localhost', true], 'Source terminal pane is required.'],
]

const sent: Case[] = [
  [
    'renameWorkspace',
    [id, ` ${'😀'.repeat(120)}`],
    { renameWorkspace: { workspaceId: id, label: '😀'.repeat(120) } },
  ],
  ['renameSessionTab', [id, ''], { renameSessionTab: { sessionTabId: id, name: '' } }],
  ['setActiveView', [null, id, id], { setActiveView: { workspaceId: '', sessionTabId: id, paneId: id } }],
  ['prepareClosePane', [id, 7], { prepareClosePane: { paneId: id, expectedLayoutVersion: '7' } }],
  ['movePane', [{ ...move, other: 1 }], { movePane: { ...move, expectedLayoutVersion: '12' } }],
  ['resizeSplit', [split], { resizeSplit: { ...split, expectedLayoutVersion: '1' } }],
  ['acquireControl', [id, 'yes'], { acquireControl: { sessionTabId: id, takeOver: false } }],
  [
    'scrollTerminal',
    [id, Number.MIN_SAFE_INTEGER],
    { scrollTerminal: { paneId: id, deltaRows: '-9007199254740991' } },
  ],
  ['listDirectory', [''], { listDirectory: { path: '' } }],
  [
    'unlinkAgentSession',
    [id, 'claude', id],
    { unlinkAgentSession: { workspaceId: id, provider: 'claude', sessionId: id } },
  ],
  ['workflow', ['list'], { workflow: { action: 'list', argumentsJson: '{"origin":"ui"}' } }],
  [
    'workflow',
    ['approve', { name: 'a', origin: 'mcp' }],
    { workflow: { action: 'approve', argumentsJson: '{"name":"a","origin":"ui"}' } },
  ],
]

async function openHub() {
  const { client, identity, service } = await connect()
  const asked = answer(service, {})
  const connections = new SharedConnections()
  const window = standInWindow(1)
  connections.set({ key: 'local', client, identity })
  connections.activate(window.caller.window, 'local')
  const handlers = {
    ...applicationRequests(undefined as never),
    ...alarmRequests(connections),
    ...machineRequests(connections, undefined as never, undefined as never, undefined as never),
    ...portRequests(
      connections,
      { profiles: {} } as never,
      { portForwards: {} } as never,
      undefined as never,
    ),
    ...workspaceRequests(connections),
    ...terminalRequests(connections),
    ...agentRequests(connections),
    ...workflowRequests(connections),
    ...fileRequests(connections),
    ...explorerRequests(connections, '', new RunningBatches()),
    ...transferRequests(connections, undefined as never, undefined as never, new RunningBatches()),
    ...gitRequests(connections),
  } as Record<string, (...words: unknown[]) => unknown>
  const ask = async (member: string, words: unknown[]) => handlers[member]!(window.caller, ...words)
  return { ask, asked }
}

test('a bad value gives its sentence and reaches no service', async () => {
  const { ask, asked } = await openHub()
  for (const [member, words, sentence] of refused) {
    await expect.soft(ask(member, words), member).rejects.toThrow(new Error(sentence as string))
  }
  expect(asked).toEqual([])
  expect(copied).toEqual([])
})

test('only the checked values are sent', async () => {
  const { ask, asked } = await openHub()
  for (const [member, words, request] of sent) {
    await ask(member, words).catch(() => {})
    expect.soft(Object.fromEntries([asked.at(-1)!])).toEqual(request)
  }
})

test('the clipboard takes a text of exactly 4 MiB', async () => {
  const { ask } = await openHub()
  const text = 'é'.repeat(2_097_152)
  await ask('writeClipboardText', [text])
  expect(copied).toEqual([text])
})
