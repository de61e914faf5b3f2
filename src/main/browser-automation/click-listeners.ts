import type { Protocol } from 'devtools-protocol'
import type { BoxSides, PressListeners } from '../../domain/browser-automation/page-command'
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
const PRESS_BEGINNINGS = ['mousedown', 'pointerdown', 'touchstart']
/** Whoever drags by other means than the browser's keeps it from selecting or dragging instead. */
const DRAG_EVENTS = ['dragover', 'dragstart', 'selectstart']

/** Where a page listens for clicks. Asking leaves no trace in it, and without an answer it can still be read. */
export async function findPressListeners(tools: PageTools): Promise<PressListeners> {
  try {
    const nodes = [...(await listeningNodes(tools))].slice(0, LISTENER_MAX)
    const found = await Promise.all(
      nodes.map(async ([node, types]) => ({ box: await borderBox(tools, node), types })),
    )
    const boxesOf = (listening: typeof found) => listening.flatMap(({ box }) => (box ? [box] : []))
    return { listeners: boxesOf(found), sorted: boxesOf(found.filter(({ types }) => sortsParts(types))) }
  } catch {
    return {}
  } finally {
    tools.send('Runtime.releaseObjectGroup', { objectGroup: LISTENER_GROUP }).catch(() => {})
  }
}

/** What is pressed and dragged within one element is put elsewhere in it. */
function sortsParts(types: ReadonlySet<string>): boolean {
  return [DRAG_EVENTS, PRESS_BEGINNINGS].every(events => events.some(type => types.has(type)))
}

/** With the events that each of them listens for. */
async function listeningNodes(tools: PageTools): Promise<Map<number, Set<string>>> {
  const { result } = (await tools.send('Runtime.evaluate', {
    expression: 'document',
    objectGroup: LISTENER_GROUP,
  })) as Protocol.Runtime.EvaluateResponse
  const { listeners } = (await tools.send('DOMDebugger.getEventListeners', {
    objectId: result.objectId,
    depth: -1,
    pierce: true,
  })) as Protocol.DOMDebugger.GetEventListenersResponse
  const nodes = new Map<number, Set<string>>()
  for (const { type, backendNodeId } of listeners) {
    if (backendNodeId === undefined) continue
    nodes.set(backendNodeId, (nodes.get(backendNodeId) ?? new Set()).add(type))
  }
  return new Map([...nodes].filter(([, types]) => [...types].some(type => POINTER_EVENTS.has(type))))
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
