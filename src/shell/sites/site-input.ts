import type { UserInput } from '../page/site-report'
import type { PageInput } from '../page-tools'
import { createEvent, type On } from '../subscription'
import { withKeyboard } from './lent-keyboard'
import type { SitePage } from './site-page'

/** Some events reach the document only after the protocol has answered. */
const LATEST_EVENT_MS = 1000

interface SentInput {
  type?: string
  x?: number
  y?: number
}

interface SiteInput {
  input(...events: PageInput[]): Promise<void>
  userInput: On<UserInput>
}

/** Sends input to a page, and tells the user's own from it. */
export function createSiteInput(page: SitePage): SiteInput {
  const expected = new Set<Pick<UserInput, 'type' | 'position'>>()
  const userInput = createEvent<UserInput>()
  page.inputHeard(input => {
    const own = [...expected].find(
      ({ type, position }) => type === input.type && isSamePixel(position, input.position),
    )
    if (own) expected.delete(own)
    else userInput.emit(input)
  })

  return {
    userInput: userInput.on,
    async input(...events) {
      const send = async () => {
        for (const [method, params] of events) await sendExpected(method, params)
      }
      if (events.some(takesKeyboard)) await withKeyboard(page, events, send)
      else await send()
    },
  }

  async function sendExpected(method: string, params: object): Promise<void> {
    const event = eventOf(method, params)
    if (event) expected.add(event)
    try {
      await page.target.session.send(method as 'Input.dispatchMouseEvent', params as never)
    } finally {
      if (event) setTimeout(() => expected.delete(event), LATEST_EVENT_MS)
    }
  }
}

function takesKeyboard([method, params]: PageInput): boolean {
  if (method !== 'Input.dispatchMouseEvent') return method !== 'Input.dispatchDragEvent'
  return (params as SentInput).type === 'mousePressed'
}

function eventOf(
  method: string,
  { type, x = 0, y = 0 }: SentInput,
): Pick<UserInput, 'type' | 'position'> | undefined {
  if (method !== 'Input.dispatchMouseEvent') return undefined
  if (type === 'mousePressed') return { type: 'mouseDown', position: { x, y } }
  return type === 'mouseWheel' ? { type, position: { x, y } } : undefined
}

/** Chromium cuts fractions off. In an embedded document the place is not known. */
function isSamePixel(sent: UserInput['position'], heard: UserInput['position']): boolean {
  if (!sent || !heard) return true
  return Math.floor(sent.x) === Math.floor(heard.x) && Math.floor(sent.y) === Math.floor(heard.y)
}
