import type { Protocol } from 'devtools-protocol'
import type { BoxSides } from '../../domain/browser-automation/page-command'
import type { PageTools } from '../../shell/page-tools'
import { boxOfQuad } from './box-of-quad'

const LISTENER_GROUP = 'quillfen-listeners'
const LISTENER_MAX = 400
const POINTER_EVENTS = new Set([
  'click',
  'mousedown',
  'mouseup',
  'pointerdown',
  'pointerup',
  'touchstart',
  'touchend',
])

/** Where a page listens for clicks. Asking leaves no trace in it, and without an answer it can still be read. */
export async function clickListenerBoxes(tools: PageTools): Promise<BoxSides[]> {
  try {
    const nodes = await listeningNodes(tools)
    const boxes = await Promise.all(nodes.slice(0, LISTENER_MAX).map(node => borderBox(tools, node)))
    return boxes.filter(box => box !== undefined)
  } catch {
    return []
  } finally {
    tools.send('Runtime.releaseObjectGroup', { objectGroup: LISTENER_GROUP }).catch(() => {})
  }
}

async function listeningNodes(tools: PageTools): Promise<number[]> {
  const { result } = (await tools.send('Runtime.evaluate', {
    expression: 'document',
    objectGroup: LISTENER_GROUP,
  })) as Protocol.Runtime.EvaluateResponse
  const { listeners } = (await tools.send('DOMDebugger.getEventListeners', {
    objectId: result.objectId,
    depth: -1,
    pierce: true,
  })) as Protocol.DOMDebugger.GetEventListenersResponse
  const nodes = listeners
    .filter(({ type }) => POINTER_EVENTS.has(type))
    .flatMap(({ backendNodeId }) => backendNodeId ?? [])
  return [...new Set(nodes)]
}

/** Nothing for what is not drawn. */
async function borderBox(tools: PageTools, backendNodeId: number): Promise<BoxSides | undefined> {
  try {
    const answer = await tools.send('DOM.getBoxModel', { backendNodeId })
    const { x, y, width, height } = boxOfQuad((answer as Protocol.DOM.GetBoxModelResponse).model.border)
    return width > 0 && height > 0 ? [x, y, width, height] : undefined
  } catch {
    return undefined
  }
}
