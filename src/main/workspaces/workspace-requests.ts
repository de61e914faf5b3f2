/*
 * Answers what windows ask about workspaces, session tabs, panes and the saved workbench view. The
 * handlers check the arguments they get and then call the client of the connection that belongs to
 * the asker. A check that throws ends the request before the client's method is called. Where the
 * input is an object, the checked fields are picked out and the rest is dropped; only the
 * workbench record goes on whole. Nothing is remembered between requests: the layout versions,
 * revisions and tokens that a step depends on come with the request.
 */
import type { workspaceChannels } from '../../domain/channels/workspace-channels'
import type { SplitAxis } from '../../domain/workspaces/snapshot'
import type { Asker, RequestHandlers } from '../hub/answer-requests'
import {
  requireAbsolutePath,
  requireBoolean,
  requireId,
  requireIds,
  requireIntegerString,
  requireIntegerStrings,
  requireObject,
  requireOneOf,
  requireToken,
} from '../hub/validators'
import type { SharedConnections } from '../machines/shared-connections'
import { requirePaneSizes } from '../terminals/pane-sizes'

const AXES: readonly SplitAxis[] = ['RIGHT', 'DOWN']
const LONGEST_LABEL = 120
const INVALID_LABEL = 'Invalid workspace label.'
const LONGEST_TAB_NAME = 80

export function workspaceRequests(connections: SharedConnections): RequestHandlers<typeof workspaceChannels> {
  // Looked up anew for each request, so a handler never holds on to the client of an earlier
  // connection.
  const clientOf = (from: Asker) => connections.require(from).client

  return {
    createWorkspace: (from, rootPath, label) => {
      const path = requireAbsolutePath(rootPath)
      // Bounds the raw label, in UTF-16 units and before trimming, so it is stricter than the
      // check in `requireName`: 61 emoji of two units each make 122 and are refused here. A label
      // that is not a string passes this line and is refused by the next.
      if (typeof label === 'string' && label.length > LONGEST_LABEL) throw new Error(INVALID_LABEL)
      return clientOf(from).createWorkspace(path, requireName(label, LONGEST_LABEL, INVALID_LABEL))
    },
    getWorkspaceDirectory: (from, workspaceId) =>
      clientOf(from).getWorkspaceDirectory(requireId(workspaceId, 'workspaceId')),
    reassignWorkspaceDirectory: (from, workspaceId, expectedRootPath, rootPath) =>
      clientOf(from).reassignWorkspaceDirectory(
        requireId(workspaceId, 'workspaceId'),
        requireAbsolutePath(expectedRootPath),
        requireAbsolutePath(rootPath),
      ),
    renameWorkspace: (from, workspaceId, label) => {
      const name = requireName(label, LONGEST_LABEL, INVALID_LABEL)
      return clientOf(from).renameWorkspace(requireId(workspaceId, 'workspaceId'), name)
    },
    // The position is relative: `before` tells on which side of the target the moved workspace
    // goes. It has to be a boolean, so leaving it out is refused rather than read as false.
    reorderWorkspace: (from, input) => {
      const move = requireObject(input)
      const before = requireBoolean(move.before, 'Invalid workspace insertion position.')
      const ids = requireIds(move, 'workspaceId', 'targetWorkspaceId')
      return clientOf(from).reorderWorkspace({ ...ids, before })
    },
    prepareCloseWorkspace: (from, workspaceId) =>
      clientOf(from).prepareCloseWorkspace(requireId(workspaceId, 'workspaceId')),
    closeWorkspace: (from, workspaceId, token) =>
      clientOf(from).closeWorkspace(requireId(workspaceId, 'workspaceId'), requireToken(token)),

    // Null is a valid workspace here and is passed on as it is, while undefined still goes through
    // `requireId`. The tab and the pane are required in either case.
    setActiveView: (from, workspaceId, sessionTabId, paneId) =>
      clientOf(from).setActiveView(
        workspaceId === null ? null : requireId(workspaceId, 'workspaceId'),
        requireId(sessionTabId, 'sessionTabId'),
        requireId(paneId, 'paneId'),
      ),
    saveWorkbenchView: (from, serviceId, record, expectedRevision) => {
      const { client, identity } = connections.require(from)
      // The view belongs to one service. A window that still sends the view of another one, with
      // its connection now leading elsewhere, must not write it into the wrong place.
      if (serviceId !== identity.serviceId) throw new Error('Workbench belongs to another service.')
      const revision = requireIntegerString(expectedRevision, 'expectedRevision')
      // The revision arrives as a string of digits and the client takes it as a number, unlike the
      // layout versions, which stay strings all the way.
      return client.saveWorkbenchView(requireObject(record), Number(revision))
    },

    createSessionTab: (from, workspaceId, workingDirectory) =>
      clientOf(from).createSessionTab(
        requireId(workspaceId, 'workspaceId'),
        requireAbsolutePath(workingDirectory),
      ),
    createTemporaryTab: from => clientOf(from).createTemporaryTab(),
    // Only the exact empty string resets the name. A name of blanks is trimmed to nothing by
    // `requireName` and refused, so it cannot reset a tab by accident.
    renameSessionTab: (from, sessionTabId, name) => {
      // The empty name gives the tab its automatic one back.
      const customName = name === '' ? '' : requireName(name, LONGEST_TAB_NAME, 'Invalid session tab name.')
      return clientOf(from).renameSessionTab(requireId(sessionTabId, 'sessionTabId'), customName)
    },
    reorderSessionTab: (from, input) => {
      const move = requireObject(input)
      const before = requireBoolean(move.before, 'Invalid tab insertion position.')
      const ids = requireIds(move, 'sessionTabId', 'targetSessionTabId')
      return clientOf(from).reorderSessionTab({ ...ids, before })
    },
    mergeSessionTab: (from, input) => {
      const merge = requireObject(input)
      const axis = requireOneOf(merge.axis, AXES, 'Invalid tab merge axis.')
      const before = requireBoolean(merge.before, 'Invalid tab merge position.')
      const ids = requireIds(merge, 'sourceSessionTabId', 'targetNodeId')
      // A merge involves two layouts, that of the source and that of the target, so it carries an
      // expected version for each, where the requests on a single pane carry one.
      const versions = requireIntegerStrings(
        merge,
        'expectedSourceLayoutVersion',
        'expectedTargetLayoutVersion',
      )
      return clientOf(from).mergeSessionTab({ ...ids, ...versions, axis, before })
    },
    prepareCloseSessionTab: (from, sessionTabId, expectedLayoutVersion) =>
      clientOf(from).prepareCloseSessionTab(
        requireId(sessionTabId, 'sessionTabId'),
        requireIntegerString(expectedLayoutVersion, 'expectedLayoutVersion'),
      ),
    // Needs a token on top of the layout version that `prepareCloseSessionTab` takes as well.
    // Workspaces and panes are closed by the same pair of requests.
    closeSessionTab: (from, sessionTabId, expectedLayoutVersion, token) =>
      clientOf(from).closeSessionTab(
        requireId(sessionTabId, 'sessionTabId'),
        requireIntegerString(expectedLayoutVersion, 'expectedLayoutVersion'),
        requireToken(token),
      ),

    splitPane: (from, input) => {
      const split = requireObject(input)
      const axis = requireOneOf(split.axis, AXES, 'Invalid split axis.')
      const { paneId } = requireIds(split, 'paneId')
      const { expectedLayoutVersion } = requireIntegerStrings(split, 'expectedLayoutVersion')
      return clientOf(from).splitPane(paneId, axis, expectedLayoutVersion)
    },
    movePane: (from, input) => {
      const move = requireObject(input)
      const axis = requireOneOf(move.axis, AXES, 'Invalid pane move axis.')
      const before = requireBoolean(move.before, 'Invalid pane move position.')
      const ids = requireIds(move, 'paneId', 'targetNodeId')
      // Stays an object with its one field, so that it can be spread into the request under the
      // name the client expects.
      const version = requireIntegerStrings(move, 'expectedLayoutVersion')
      return clientOf(from).movePane({ ...ids, ...version, axis, before })
    },
    detachPaneToTab: (from, input) => {
      const detach = requireObject(input)
      const before = requireBoolean(detach.before, 'Invalid tab insertion position.')
      const ids = requireIds(detach, 'paneId', 'targetSessionTabId')
      const version = requireIntegerStrings(detach, 'expectedLayoutVersion')
      return clientOf(from).detachPaneToTab({ ...ids, ...version, before })
    },
    prepareClosePane: (from, paneId, expectedLayoutVersion) =>
      clientOf(from).prepareClosePane(
        requireId(paneId, 'paneId'),
        requireIntegerString(expectedLayoutVersion, 'expectedLayoutVersion'),
      ),
    closePane: async (from, paneId, expectedLayoutVersion, token) => {
      const tab = await clientOf(from).closePane(
        requireId(paneId, 'paneId'),
        requireIntegerString(expectedLayoutVersion, 'expectedLayoutVersion'),
        requireToken(token),
      )
      // The client may answer with no tab. The window then gets an explicit null instead of
      // undefined, which is why this handler awaits the result while the others return the
      // client's promise directly.
      return tab ?? null
    },
    resizeSplit: (from, input) => {
      const resize = requireObject(input)
      const { ratio } = resize
      // Written as a negated range so that NaN is refused too: every comparison with NaN is false,
      // and `ratio < 0.1 || ratio > 0.9` would let it through. Both ends are allowed, so 0.1 and
      // 0.9 pass and 0.95 does not.
      if (typeof ratio !== 'number' || !(ratio >= 0.1 && ratio <= 0.9))
        throw new Error('Invalid split ratio.')
      const ids = requireIds(resize, 'sessionTabId', 'splitNodeId')
      // The resize is tied to a `leaseEpoch` besides the layout version, and both must be integer
      // strings.
      const versions = requireIntegerStrings(resize, 'expectedLayoutVersion', 'leaseEpoch')
      const paneSizes = requirePaneSizes(resize.paneSizes)
      return clientOf(from).resizeSplit({ ...ids, ...versions, ratio, paneSizes })
    },
  }
}

/** Trimmed. The length counts characters, not UTF-16 units. */
function requireName(value: unknown, longest: number, refusal: string): string {
  // What is not a string becomes the empty name, so it meets the same refusal as a blank one.
  const name = typeof value === 'string' ? value.trim() : ''
  // Spreading splits by code points: an emoji of two UTF-16 units counts as one, but one joined
  // from several emoji counts each part and each joiner.
  if (name === '' || [...name].length > longest) throw new Error(refusal)
  return name
}
