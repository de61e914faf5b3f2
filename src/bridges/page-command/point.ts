/*
 * Turns a place in the viewport into something the caller can refer to. After the hit test, the
 * collected elements that do more than say something are matched against the hit, going outward
 * from it. If none is found, the hit element itself is described, without a role. An embedded
 * document ends the search early.
 */
import type { PageCommand } from '../../domain/browser-automation/page-command'
import { aimAt } from './aim'
import { connectedElement, reference } from './document-state'
import { closestComposed, elementAt, isOwned } from './element-tests'
import { nameOf } from './element-text'
import { collect } from './observe'

/** What only says something, or holds what does. */
const PASSIVE_TAGS = ['h1', 'h2', 'h3', 'label']
const PASSIVE_ROLES =
  'heading img progressbar meter status alert log tooltip dialog alertdialog tabpanel'.split(' ')

/** The control at a place in the viewport, or the embedded document that lies there. */
export function point(command: PageCommand): object {
  const [x, y] = [Number(command.x), Number(command.y)]
  // The far edges lie outside: at a width of 800, x may be 799.5 but not 800. NaN fails each
  // comparison and is refused too.
  const isInside = x >= 0 && y >= 0 && x < innerWidth && y < innerHeight
  if (!isInside) throw new Error(`Coordinates must be inside the ${innerWidth}x${innerHeight} viewport.`)
  const hit = elementAt(x, y)
  if (!hit || isOwned(hit)) throw new Error('Nothing to act on at that point. Look again.')
  if (hit.localName === 'iframe') {
    const { left, top } = hit.getBoundingClientRect()
    // The frame's document starts inside its border: x 150 in a frame at left 100 with a border of
    // 2 becomes 48.
    return { frame: reference(hit), x: x - left - hit.clientLeft, y: y - top - hit.clientTop }
  }
  const controls = new Map(
    collect(command)
      .elements.filter(({ tag, role }) => !PASSIVE_TAGS.includes(tag) && !PASSIVE_ROLES.includes(role ?? ''))
      .map(control => [connectedElement(control.ref), control]),
  )
  const under = reference(hit)
  const control = closestComposed(hit, element => controls.has(element))
  aimAt(control ?? hit, x, y)
  const target = controls.get(control)
  if (target) return { ref: target.ref, under, x, y, target, region: target.region }
  const place = { x: Math.round(x), y: Math.round(y) }
  return {
    ref: under,
    under,
    x,
    y,
    target: { ref: under, tag: hit.localName, role: null, name: nameOf(hit), connected: true, ...place },
  }
}
