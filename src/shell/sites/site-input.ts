import type { UserInput } from '../page/site-report'
import type { PageInput } from '../page-tools'
import type { On } from '../subscription'
import { keysToldBy, untilSent, withKeyboard } from './lent-keyboard'
import type { SitePage } from './site-page'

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
  return {
    userInput: page.presses.byUser,
    async input(...events) {
      const last = events.findLastIndex(takesKeyboard)
      if (last < 0) {
        await sendAll(events)
        return
      }
      const taking = events.slice(0, last + 1)
      await withKeyboard(page, taking, () => {
        page.presses.hearAgent()
        return sendAll(taking)
      })
      const release = events.slice(last + 1)
      if (release.length === 0) return
      // It can start a long script, in which none of the user's keys may be caught.
      await keysToldBy(page)
      await untilSent(page, sendAll(release))
    },
  }

  async function sendAll(events: readonly PageInput[]): Promise<void> {
    for (const [method, params] of events) await sendExpected(method, params)
  }

  async function sendExpected(method: string, params: object): Promise<void> {
    const event = eventOf(method, params)
    const hasBeenSent = event && page.presses.expect(event)
    try {
      await page.target.session.send(method as 'Input.dispatchMouseEvent', params as never)
    } finally {
      hasBeenSent?.()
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
