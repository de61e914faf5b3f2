import type { UserInput } from '../page/site-report'
import type { PageInput } from '../page-tools'
import type { On } from '../subscription'
import { withKeyboard } from './lent-keyboard'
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
      const isPress = events.some(takesKeyboard)
      const send = async () => {
        if (isPress) page.presses.hearAgent()
        for (const [method, params] of events) await sendExpected(method, params)
      }
      if (isPress) await withKeyboard(page, events, send)
      else await send()
    },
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
