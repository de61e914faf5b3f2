/*
 * Works through the requests that `quilfen` holds and opens each on this computer, whichever
 * machine the window shows. An announced request or a change in the connection or launch leads to
 * `processExternalOpenRequests`, which runs one step through `inTurn` and repeats while steps
 * report that more may be left. A request is completed after its attempt, failed or not, or when
 * the whole queue is dropped. `isBusy` keeps two steps from handling the same request.
 */
import { shallow } from 'zustand/vanilla/shallow'
import { relocatedFilePath } from '../../../domain/files/paths'
import type {
  ExternalOpenRequest,
  ExternalWorkspaceRequest,
} from '../../../domain/open-requests/external-open-request'
import type { Workspace } from '../../../domain/workspaces/snapshot'
import { t } from '../../../locales/i18n'
import { resolveLinks } from '../../model/folders/real-place'
import { selectWorkspace } from '../../model/selection/select-terminals'
import { showUnasked } from '../../model/selection/show-unasked'
import { answerAfterTyping, userRests } from '../../model/selection/typing-pause'
import { isRemoteMachine, isSnapshotCurrent } from '../../model/state/selectors'
import type { ShellState } from '../../model/state/shell-state'
import { shell } from '../../model/state/shell-store'
import { refusalWhenLeft } from '../../model/state/still-shown'
import { showErrorToast } from '../../model/toasts/show-toast'
import { openBrowserView } from '../browser/tabs/open-browser-view'
import { openDocument } from '../documents/open-document'
import { connectToThisMac } from '../machines/connect-machine'
import { createWorkspaceIn } from '../workspaces/new-workspace'

/**
 * Shared by opening and dropping. A call that comes while a step runs returns at once and is not
 * queued.
 */
let isBusy = false

/** Opens what the system or a command line hands over, whenever the window is ready for it. */
export function keepOpeningRequestedItems(): () => void {
  const unsubscribe = quilfen.onExternalOpenAvailable(processExternalOpenRequests)
  // The selector builds a new array each time, so without the shallow comparison every change of
  // the store would start a run.
  const stopFollowing = shell.subscribe(
    ({ connectionState, activeConnectionId, launchPhase, serviceIdentity }) => [
      connectionState,
      activeConnectionId,
      launchPhase,
      serviceIdentity,
    ],
    (_, [before]) => {
      // `before` is the earlier connection state, the first entry of the selected array. Only an
      // attempt that was under way can have just been refused.
      const isRefused = before === 'connecting' && hasRefusedUpdate(shell.getState())
      // Another attempt would ask at once what the user has just refused.
      void (isRefused ? inTurn(dropAll) : processExternalOpenRequests())
    },
    { equalityFn: shallow },
  )
  return () => {
    unsubscribe()
    stopFollowing()
  }
}

/** A lost connection has a reason. */
function hasRefusedUpdate(state: ShellState): boolean {
  const { connectionState, connectionFailureReason } = state
  return connectionState === 'disconnected' && connectionFailureReason === null && !isRemoteMachine(state)
}

export async function processExternalOpenRequests(): Promise<void> {
  const { connectionState, launchPhase } = shell.getState()
  // Failed and disconnected states pass on purpose, because `openNext` connects by itself. While
  // an attempt is under way, its end changes the followed state and leads back here.
  const isConnecting = connectionState === 'connecting' || connectionState === 'reconnecting'
  if (!isConnecting && launchPhase === 'hidden') await inTurn(openNext)
}

/** A step is true when there may be something left that can be opened now. */
async function inTurn(step: () => Promise<boolean>): Promise<void> {
  if (isBusy) return
  isBusy = true
  // A step that throws is told to the user and counts as false, so the loop ends and the flag is
  // still cleared. It has to be cleared before the next call, which would otherwise return at
  // once.
  const isThereMore = await step().catch(showFailure)
  isBusy = false
  if (isThereMore) await processExternalOpenRequests()
}

async function openNext(): Promise<boolean> {
  const request = await quilfen.nextExternalOpenRequest()
  if (!request) return false
  // Nobody tells whether it comes of the last command, or by itself.
  await userRests()
  // Read after the wait, since the window may have changed machine or lost its connection
  // meanwhile.
  const state = shell.getState()
  if (isRemoteMachine(state) || state.connectionState !== 'connected') {
    // The request is not completed here. After connecting, true makes the loop ask for it again,
    // now with this computer shown.
    return (await connectToThisMac()) !== undefined || dropAll()
  }
  if (!isSnapshotCurrent(state)) return false
  try {
    await open(request)
  } catch (failure) {
    showFailure(failure)
  }
  // Also reached after a failure, so that a bad item is told once and does not block those behind
  // it.
  await quilfen.completeExternalOpenRequest(request.id)
  return true
}

/** It has been told why this computer cannot be reached. Coming back to an item later would be a surprise. */
async function dropAll(): Promise<true> {
  const { nextExternalOpenRequest, completeExternalOpenRequest } = quilfen
  for (let next = await nextExternalOpenRequest(); next; next = await nextExternalOpenRequest())
    await completeExternalOpenRequest(next.id)
  return true
}

async function open(request: ExternalOpenRequest): Promise<void> {
  if (request.kind === 'browser')
    await showUnasked(null, () => openBrowserView(request.url, { workspaceId: null }))
  else await openWorkspace(request)
}

async function openWorkspace({ rootPath, filePath }: ExternalWorkspaceRequest): Promise<void> {
  const refuseWhenLeft = refusalWhenLeft()
  const known = await answerAfterTyping(knownWorkspace(rootPath))
  // Throws when the window has turned to another machine since the start. The check is repeated
  // after each wait that comes before a further step, or a workspace or file of this computer
  // would be asked of the other machine.
  refuseWhenLeft()
  if (known) selectWorkspace(known.id)
  const workspace = known ?? (await createWorkspaceIn(rootPath))
  if (filePath === null) return
  refuseWhenLeft()
  // With a request for '/d/a' in '/d' and a workspace opened as '/d/link', the file becomes
  // '/d/link/a'.
  const path = relocatedFilePath(filePath, rootPath, workspace.rootPath)
  await openDocument(path, { workspaceId: workspace.id })
}

/** Its folder may have been opened through other links. */
async function knownWorkspace(rootPath: string): Promise<Workspace | undefined> {
  const workspaces = shell.getState().snapshot?.workspaces ?? []
  const paths = workspaces.map(workspace => workspace.rootPath)
  if (paths.includes(rootPath)) return workspaces[paths.indexOf(rootPath)]
  // The requested folder is resolved first and split off, so the remaining places line up with
  // `workspaces`. Without a match the index is -1, which gives undefined.
  const [realPath, ...realPaths] = await Promise.all([rootPath, ...paths].map(resolveLinks))
  return workspaces[realPaths.indexOf(realPath!)]
}

function showFailure(failure: unknown): false {
  showErrorToast(t('app.errors.openRequestedItem'), failure)
  return false
}
