import type { Protocol } from 'devtools-protocol'
import { asOne } from '../../domain/as-one'
import { errorMessage } from '../../domain/error-message'
import type { Target } from '../chromium/browser'
import type { Session } from '../chromium/protocol'
import { inTime } from '../in-time'
import type { PageFrame, PageTools, ProtocolMessage } from '../page-tools'
import { createEvent } from '../subscription'
import { ScriptWorld } from './script-world'
import { createSiteInput } from './site-input'
import type { SitePage } from './site-page'

/** These have one owner, or would show themselves to the site. */
const OWN_COMMANDS = /^(Target\.setAutoAttach|Fetch\..*|Page\.reload|Runtime\.enable)$/

const FRAME_LIMIT_MS = 1000

export function createSiteTools(page: SitePage): PageTools {
  const pageFrame = page.target.info.targetId
  const protocol = createEvent<ProtocolMessage>()
  const follow = ({ session, info }: Target) => {
    const frame = info.targetId === pageFrame ? undefined : info.targetId
    session.onAny(({ method, params }) => protocol.emit({ method, params, frame }))
  }
  page.processes.all.forEach(follow)
  page.processes.added(follow)

  const sessionOf = (frame = pageFrame): Session => {
    const session = page.sessionOf(frame)
    if (!session || page.hasEnded) throw new Error('The page has gone.')
    return session
  }

  return {
    async run(code, { world, frame = pageFrame }) {
      const session = sessionOf(frame)
      const run = () => runIn(session, frame, world, code)
      const { result, exceptionDetails } = await run().catch(error => {
        // The document has been replaced since its world was asked for, and nothing has run yet.
        if (/Cannot find context/.test(errorMessage(error))) return run()
        throw error
      })
      if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text)
      return result.value
    },
    async frames() {
      const trees = await Promise.all(
        [...page.processes.all].map(process => framesOf(process, process === page.target)),
      )
      return trees.flat()
    },
    async send(method, params, frame) {
      if (OWN_COMMANDS.test(method)) throw new Error(`${method} is the desktop shell's own.`)
      // A frame's own process is heard before its document there can be reached.
      const process = [...page.processes.all].find(({ info }) => info.targetId === frame)
      return (process?.session ?? sessionOf(frame)).send(method as 'Page.enable', params as never)
    },
    protocol: listener => asOne(protocol.on(listener), page.processes.watchNetwork()),
    ...createSiteInput(page),
    pretendFocus: page.processes.pretendFocus,
    nextFileChooser: signal => page.fileChoosers.next(signal),
  }
}

async function runIn(
  session: Session,
  frameId: string,
  worldName: string,
  code: string,
): Promise<Protocol.Runtime.CallFunctionOnResponse> {
  const world = await ScriptWorld.open(session, frameId, worldName)
  return world.run(code).finally(() => world.release())
}

/** Of one process; each knows only its own. */
async function framesOf({ session, info }: Target, isPage: boolean): Promise<PageFrame[]> {
  const processRoot = info.targetId
  const answer = session.send('Page.getFrameTree')
  try {
    const tree = await (isPage ? answer : inTime(answer, FRAME_LIMIT_MS))
    // A frame that is busy for ever is there all the same.
    if (!tree) return [{ id: processRoot, parent: info.parentFrameId, processRoot, url: info.url }]
    return flattened(tree.frameTree).map(({ id, parentId, url, urlFragment = '' }) => ({
      id,
      parent: parentId,
      processRoot,
      url: url + urlFragment,
    }))
  } catch (error) {
    if (isPage) throw error
    return []
  }
}

function flattened({ frame, childFrames = [] }: Protocol.Page.FrameTree): Protocol.Page.Frame[] {
  return [frame, ...childFrames.flatMap(flattened)]
}
