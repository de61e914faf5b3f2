import type { Session } from '../chromium/protocol'
import { inTime } from '../in-time'
import type { UserInput } from '../page/site-report'
import type { PageInput } from '../page-tools'
import type { On } from '../subscription'
import { NO_ANSWER, SENT_KEY, untilSent, untilTypedInto, withKeyboard } from './lent-keyboard'
import type { SitePage } from './site-page'
import type { SiteDocument } from './site-script'

const FOCUS_LIMIT_MS = 2000
/** No button is let go of. A page hears nothing of that. */
const NOTHING: PageInput = ['Input.dispatchMouseEvent', { type: 'mouseReleased', x: 0, y: 0, button: 'none' }]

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
  const { session } = page.target
  return {
    userInput: page.presses.byUser,
    async input(...events) {
      if (events.some(isTyped)) return typeIn(events)
      const presses = events.slice(0, events.findLastIndex(isPress) + 1)
      const pressed = presses.at(-1)
      if (!pressed) return sendAll(session, events)
      await withKeyboard(page, () => sendHandled(session, presses), moveAfter(pressed))
      await sendHandled(session, events.slice(presses.length))
    },
  }

  /** Chromium gives keys to a frame of another process wherever the keyboard is, and to the page only with it. */
  async function typeIn(events: readonly PageInput[]): Promise<void> {
    const focused = await inTime(page.typedInto(), FOCUS_LIMIT_MS)
    if (!focused) throw new Error(NO_ANSWER)
    // Some pages move on to the next field by themselves, which can be in another frame.
    await inTime(page.runInDocuments(expecting(events.flatMap(nameOfKey))), FOCUS_LIMIT_MS)
    if (focused.session !== session) await sendHandled(focused.session, events)
    else await withKeyboard(page, () => sendWithKeyboard(focused, events), NOTHING)
    void page.runInDocuments(expecting([])).catch(() => {})
  }

  /**
   * The user takes the keyboard away by any press elsewhere in the window, and the rest would be typed there. With a
   * press in the page they take the page.
   */
  async function sendWithKeyboard({ world }: SiteDocument, events: readonly PageInput[]): Promise<void> {
    let isThere = false
    let isUsers = false
    const stop = page.presses.byUser(() => {
      isUsers = true
    })
    try {
      for (const event of events) {
        if (page.state.dialog || isUsers) return
        if (!isReleased(event)) isThere = (await page.moveKeyboard('site')) && isThere
        if (!isThere) {
          await untilTypedInto(page)
          if (isUsers) return
          // With the keyboard, Chromium gives the focus to the top document.
          const { result } = await world.run('returnTypedFocus()')
          if (result.value !== true) throw new Error('The field has lost the focus. Inspect the page again.')
          isThere = true
        }
        await sendHandled(session, [event])
      }
    } finally {
      stop()
    }
  }

  /** As far as the page takes it: none of it is meant for a dialog that it opens. */
  async function sendHandled(to: Session, events: readonly PageInput[]): Promise<void> {
    for (const event of events) {
      if (page.state.dialog) return
      if (isTyped(event) || isPress(event)) page.presses.hearAgent()
      await untilSent(page, sendAll(to, [event]))
    }
  }

  async function sendAll(to: Session, events: readonly PageInput[]): Promise<void> {
    for (const [method, params] of events) await sendExpected(to, method, params)
  }

  async function sendExpected(to: Session, method: string, params: object): Promise<void> {
    const event = eventOf(method, params)
    const hasBeenSent = event && page.presses.expect(event)
    try {
      const sent = method === 'Input.dispatchKeyEvent' ? { ...params, ...SENT_KEY } : params
      await to.send(method as 'Input.dispatchMouseEvent', sent as never)
    } finally {
      hasBeenSent?.()
    }
  }
}

function isTyped([method]: PageInput): boolean {
  return method === 'Input.dispatchKeyEvent' || method === 'Input.insertText'
}

function isReleased([, params]: PageInput): boolean {
  return (params as SentInput).type === 'keyUp'
}

function isPress([method, params]: PageInput): boolean {
  return method === 'Input.dispatchMouseEvent' && (params as SentInput).type === 'mousePressed'
}

/** To where the pointer is already. */
function moveAfter([method, params]: PageInput): PageInput {
  return [method, { ...params, type: 'mouseMoved' }]
}

function nameOfKey([method, params]: PageInput): string[] {
  if (method !== 'Input.dispatchKeyEvent') return []
  const { type, key } = params as { type: string; key: string }
  return [`${type.toLowerCase()} ${key}`]
}

function expecting(keys: readonly string[]): string {
  return `expectAgentsKeys(${JSON.stringify(keys)})`
}

function eventOf(
  method: string,
  { type, x = 0, y = 0 }: SentInput,
): Pick<UserInput, 'type' | 'position'> | undefined {
  if (method !== 'Input.dispatchMouseEvent') return undefined
  if (type === 'mousePressed') return { type: 'mouseDown', position: { x, y } }
  return type === 'mouseWheel' ? { type, position: { x, y } } : undefined
}
