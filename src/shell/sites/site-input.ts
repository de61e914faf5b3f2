import { setTimeout as sleep } from 'node:timers/promises'
import { NO_ANSWER } from '../../domain/browser-automation/browser-command'
import type { Session } from '../chromium/protocol'
import { inTime } from '../in-time'
import type { UserInput } from '../page/site-report'
import type { PageInput } from '../page-tools'
import type { On } from '../subscription'
import { windowOf } from '../window/application-window'
import { untilSent, untilTypedInto, withKeyboard } from './lent-keyboard'
import type { ScriptWorld } from './script-world'
import { type KeyEvent, NOTHING, sentKey, sentToSite } from './sent-key'
import type { SitePage } from './site-page'
import type { SiteDocument } from './site-script'

const FOCUS_LIMIT_MS = 2000
const NEXT_LOOK_MS = 20
/** So much goes to nobody when the user takes the keyboard away. */
const EVENTS_AT_ONCE = 20
const MOST_TRIES = 20
const LOST_FOCUS = 'The field has lost the focus. Inspect the page again.'

interface SentInput {
  type?: string
  key?: string
  x?: number
  y?: number
}

interface SiteInput {
  input(...events: PageInput[]): Promise<void>
  userInput: On<UserInput>
  agentPresses: On
}

/** Sends input to a page, and tells the user's own from it. */
export function createSiteInput(page: SitePage): SiteInput {
  const { session } = page.target
  return {
    userInput: page.presses.byUser,
    agentPresses: page.presses.byAgent,
    async input(...events) {
      windowOf(page.window).leaveToAgent()
      const { pressedAt } = page.presses
      const hasUserPressed = () => page.presses.pressedAt !== pressedAt
      if (events.some(isTyped)) return typeIn(events, hasUserPressed)
      const presses = events.slice(0, events.findLastIndex(isPress) + 1)
      const pressed = presses.at(-1)
      if (!pressed) return sendAll(session, events)
      const name = page.fileChoosers.isAwaited ? 'press for files' : 'press'
      await whileExpected(JSON.stringify([name]), async () => {
        const move = moveAfter(pressed)
        let isPressed = false
        const press = async () => {
          if (hasUserPressed()) return
          isPressed = true
          await sendHandled(session, presses)
        }
        await withKeyboard(page, 'press', press, move)
        if (!isPressed) return
        // Each document has to hear of this move, and a hidden page passes it on to no frame.
        const [, , inFrame] = pressed
        if (inFrame) await sendHandled(session, [move])
        await sendHandled(session, events.slice(presses.length))
      })
    },
  }

  /**
   * Chromium gives keys to a frame of another process wherever the keyboard is, and to the page only with it. Tab leads
   * out of the frame, and on from where the keyboard is.
   */
  function needsKeyboard(to: SiteDocument, events: readonly PageInput[]): boolean {
    return to.session === session || events.some(isTab)
  }

  async function typeIn(events: readonly PageInput[], hasUserPressed: () => boolean): Promise<void> {
    const focused = await documentTypedInto()
    // Some pages move on to the next field by themselves, which can be in another frame.
    const names = namesOf(events)
    await whileExpected(names, async () => {
      const { result } = await focused.world.run(`takeAgentsInput(${names})`)
      const sendIn = result.value === true ? sendCounted : sendUncounted
      const send = () => sendIn(focused, events, hasUserPressed)
      if (!needsKeyboard(focused, events)) await send()
      else await withKeyboard(page, 'typing', send, ['Input.dispatchMouseEvent', NOTHING])
    })
  }

  /** Between two documents, the focus is on its way for a moment, and none has it. */
  async function documentTypedInto(): Promise<SiteDocument> {
    for (const end = Date.now() + FOCUS_LIMIT_MS; Date.now() < end; await sleep(NEXT_LOOK_MS)) {
      const focused = await inTime(page.typedInto(), end - Date.now())
      if (focused) return focused
    }
    throw new Error(NO_ANSWER)
  }

  async function whileExpected(names: string, send: () => Promise<void>): Promise<void> {
    await inTime(page.runInDocuments(`expectAgentsInput(${names})`), FOCUS_LIMIT_MS)
    try {
      await send()
    } finally {
      void page.runInDocuments('expectAgentsInput([])').catch(() => {})
    }
  }

  async function sendUncounted(
    to: SiteDocument,
    events: readonly PageInput[],
    hasUserPressed: () => boolean,
  ): Promise<void> {
    if (needsKeyboard(to, events)) await takeKeyboard(to, hasUserPressed)
    if (hasUserPressed()) return
    const last = lastStroke(events)
    await sendHandled(to.session, events.slice(0, last))
    if (page.state.dialog) return
    page.presses.hearAgent()
    // Let go later, it would hold up the keyboard until another page is there that it has led to.
    await sendLast(to, events.slice(last))
  }

  /** The user takes the keyboard away by any press elsewhere in the window. What has not come by then is sent again. */
  async function sendCounted(
    to: SiteDocument,
    events: readonly PageInput[],
    hasUserPressed: () => boolean,
  ): Promise<void> {
    const wanted = lastStroke(events) + 1
    let isThere = false
    for (let heard = 0, tries = 0; heard < wanted && !hasUserPressed(); tries++) {
      if (tries > MOST_TRIES) throw new Error(LOST_FOCUS)
      if (!isThere && needsKeyboard(to, events)) await takeKeyboard(to, hasUserPressed)
      if (hasUserPressed()) return
      const part = events.slice(heard, heard + EVENTS_AT_ONCE)
      page.presses.hearAgent()
      const send = heard + part.length < wanted ? sendTogether : sendLast
      await send(to, part)
      if (page.state.dialog) return
      const present = await heardIn(to.world)
      // A key may have led the page on.
      if (present === undefined) return
      isThere = present === heard + part.length
      if (isThere) tries = 0
      heard = present
    }
  }

  async function takeKeyboard({ world }: SiteDocument, hasUserPressed: () => boolean): Promise<void> {
    await page.moveKeyboard('site')
    await untilTypedInto(page)
    // The documents of another process know nothing of a press.
    if (hasUserPressed()) return
    // With the keyboard, Chromium gives the focus to the top document.
    const { result } = await world.run('returnTypedFocus()')
    if (result.value !== true && !hasUserPressed()) throw new Error(LOST_FOCUS)
  }

  async function heardIn(world: ScriptWorld): Promise<number | undefined> {
    try {
      const counted = Promise.all([page.runInDocuments('countAgentsInput()'), world.run('0')])
      const [counts] = (await page.unlessLeaving(counted)) ?? []
      return (counts as number[] | undefined)?.reduce((sum, count) => sum + count, 0)
    } catch {
      return undefined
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

  async function sendTogether(to: SiteDocument, events: readonly PageInput[]): Promise<void> {
    await untilSent(page, Promise.all(events.map(event => sendExpected(to.session, event))))
  }

  /**
   * They may open a dialog, and what the user typed into the page behind them would be lost with that. Tab may lead out of
   * the page, and has to do so before the user is back.
   */
  async function sendLast(to: SiteDocument, events: readonly PageInput[]): Promise<void> {
    const sent = sendTogether(to, events)
    // Chromium answers this by itself, once it has given them to the page.
    await session.send('Page.getNavigationHistory')
    if (to.session === session && !events.some(isTab)) void page.moveKeyboard('user')
    await sent
  }

  async function sendAll(to: Session, events: readonly PageInput[]): Promise<void> {
    for (const event of events) await sendExpected(to, event)
  }

  /** From a page that is hidden, Chromium passes nothing of the pointer on to the process of a frame. */
  async function sendExpected(to: Session, [method, params, inFrame]: PageInput): Promise<void> {
    const event = eventOf(method, params)
    const hasBeenSent = event && page.presses.expect(event)
    try {
      const { frame, ...place } = inFrame ?? {}
      const sent =
        method === 'Input.dispatchKeyEvent'
          ? sentToSite(sentKey(params as KeyEvent))
          : { ...params, ...place }
      const receiver = (frame && page.sessionOf(frame)) || to
      const answer = receiver.send(method as 'Input.dispatchMouseEvent', sent as never)
      await (isTyped([method, params]) ? answer : untilFelt(answer))
    } finally {
      hasBeenSent?.()
    }
  }

  /**
   * Chromium never answers what the pointer does in a frame from another site while that goes, or gets another document,
   * and tells of the change afterwards.
   */
  async function untilFelt(answer: Promise<unknown>): Promise<void> {
    let stop = () => {}
    const frameChanged = new Promise<void>(resolve => {
      stop = page.processes.frameChanged(resolve)
    })
    await Promise.race([answer, frameChanged]).finally(stop)
  }
}

function isTyped([method]: PageInput): boolean {
  return method === 'Input.dispatchKeyEvent' || method === 'Input.insertText'
}

function isTab([, params]: PageInput): boolean {
  return (params as SentInput).key === 'Tab'
}

/** Which one is the last that is more than letting go. */
function lastStroke(events: readonly PageInput[]): number {
  return events.findLastIndex(([, params]) => (params as SentInput).type !== 'keyUp')
}

function isPress([method, params]: PageInput): boolean {
  return method === 'Input.dispatchMouseEvent' && (params as SentInput).type === 'mousePressed'
}

/** To where the pointer is already. */
function moveAfter([method, params, inFrame]: PageInput): PageInput {
  return [method, { ...params, type: 'mouseMoved' }, inFrame]
}

/** As documents know them. */
function namesOf(events: readonly PageInput[]): string {
  const names = events.map(([method, params]) => {
    const { type = '', key } = params as SentInput
    return method === 'Input.dispatchKeyEvent' ? `${type.toLowerCase()} ${key}` : 'text'
  })
  return JSON.stringify(names)
}

function eventOf(
  method: string,
  { type, x = 0, y = 0 }: SentInput,
): Pick<UserInput, 'type' | 'position'> | undefined {
  if (method !== 'Input.dispatchMouseEvent') return undefined
  if (type === 'mousePressed') return { type: 'mouseDown', position: { x, y } }
  return type === 'mouseWheel' ? { type, position: { x, y } } : undefined
}
