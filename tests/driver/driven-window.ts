import { mkdirSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import type { Protocol } from 'devtools-protocol'
import { errorMessage } from '../../src/domain/error-message'
import type { Session } from '../../src/shell/chromium/protocol'
import { countObjects } from './count-objects'
import { findingCode, type Spot } from './find-element'
import { findKey, MODIFIER_FLAGS, strokeFor } from './keyboard'

const LIMIT_MS = 10_000
const NEXT_TRY_MS = 20

/** One window of the running application, used as a person would use it. */
export class DrivenWindow {
  readonly #session: Session
  /** The document, where it is not the window's own. */
  readonly #contextId: number | undefined
  /** The modifiers that are held during a use of the pointer. */
  #heldModifiers = 0
  /** Of the security key. */
  #credentials: Protocol.WebAuthn.Credential[] | undefined

  constructor(session: Session, contextId?: number) {
    this.#session = session
    this.#contextId = contextId
  }

  /** A new window starts with an empty document, and sometimes one that has missed the first script. */
  isLoaded(): Promise<boolean> {
    return this.evaluate<boolean>('"pageShell" in globalThis && document.readyState === "complete"').catch(
      () => false,
    )
  }

  /** Why it may not count as loaded. */
  describe(): Promise<string> {
    return this.evaluate<string>(
      '[location, document.readyState, "pageShell" in globalThis].join(" ")',
    ).catch(String)
  }

  /** The value of an expression in the page; promises are awaited. */
  async evaluate<Value = unknown>(expression: string): Promise<Value> {
    const { result, exceptionDetails } = await this.#session.send('Runtime.evaluate', {
      expression,
      contextId: this.#contextId,
      awaitPromise: true,
      returnByValue: true,
      userGesture: true,
    })
    if (exceptionDetails) {
      throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text)
    }
    return result.value
  }

  /** The same document, where all calls are Chromium's own. */
  async untouched(): Promise<DrivenWindow> {
    const { frameTree } = await this.#session.send('Page.getFrameTree')
    const world = { frameId: frameTree.frame.id, worldName: 'untouched' }
    const { executionContextId } = await this.#session.send('Page.createIsolatedWorld', world)
    return new DrivenWindow(this.#session, executionContextId)
  }

  /** How many objects the scripts of the page still hold. */
  countObjects(): Promise<number> {
    return countObjects(this.#session)
  }

  /** The roles of all dialogs and controls that a screen reader has no name for. */
  async unnamedControls(): Promise<string[]> {
    const { nodes } = await this.#session.send('Accessibility.getFullAXTree')
    return nodes
      .filter(({ ignored, name }) => !ignored && !/\p{L}/u.test(name?.value ?? ''))
      .filter(
        ({ role, properties }) =>
          role?.value === 'dialog' || properties?.some(({ name }) => name === 'focusable'),
      )
      .map(({ role }) => role?.value)
  }

  /** Waits until the element is shown, and the text in it if one is given. */
  async waitFor(selector: string, text?: string): Promise<void> {
    await this.#find(selector, text, () => true)
  }

  async waitForGone(selector: string, text?: string): Promise<void> {
    await this.#until(
      `${described(selector, text)} is still shown`,
      async () => !(await this.#spot(selector, text)),
    )
  }

  /** Waits until an expression in the page holds. In a document that is just being replaced, nothing does. */
  async waitUntil(expression: string): Promise<void> {
    await this.#until(`${expression} does not hold`, () =>
      this.evaluate(expression).catch(error => {
        if (!/Inspected target navigated/.test(errorMessage(error))) throw error
      }),
    )
  }

  /** Presses a stroke by its physical keys, such as "Control+KeyW", "Shift+Tab" or "Alt+Meta". */
  async press(stroke: string): Promise<void> {
    const names = stroke.split('+')
    for (const [index, name] of names.entries()) await this.#key('down', name, names.slice(0, index + 1))
    for (const [index, name] of [...names.entries()].reverse())
      await this.#key('up', name, names.slice(0, index))
  }

  /** Presses a key, and lets go of it before a busy window has noticed the press. */
  async tap(name: string): Promise<void> {
    await Promise.all([this.#key('down', name, [name]), this.#key('up', name, [])])
  }

  /** Presses a stroke for long enough that its last key repeats. */
  async hold(stroke: string, meanwhile?: () => Promise<unknown>): Promise<void> {
    const names = stroke.split('+')
    for (const [index, name] of names.entries()) await this.#key('down', name, names.slice(0, index + 1))
    await meanwhile?.()
    await this.#key('repeat', names.at(-1)!, names)
    for (const [index, name] of [...names.entries()].reverse())
      await this.#key('up', name, names.slice(0, index))
  }

  async type(text: string): Promise<void> {
    for (const character of text) {
      const stroke = strokeFor(character)
      if (stroke) await this.press(stroke)
      else await this.enter(character)
    }
  }

  /** Types a letter. Something happens between its key and its text, which come one after the other. */
  async typeAround(letter: string, happen: () => Promise<void>): Promise<void> {
    const name = strokeFor(letter)!
    const { text, ...key } = findKey(name, false)
    await this.#session.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', ...key })
    await happen()
    await this.#session.send('Input.dispatchKeyEvent', { type: 'char', ...key, text })
    await this.#key('up', name, [])
  }

  /** Types letters as the shell does which has held them back for a while. */
  async typeAgain(letters: string): Promise<void> {
    for (const letter of letters) {
      const key = findKey(strokeFor(letter)!, false)
      await this.#session.send('Input.dispatchKeyEvent', { type: 'keyDown', timestamp: 0, ...key })
      await this.#session.send('Input.dispatchKeyEvent', { type: 'keyUp', timestamp: 0, ...key })
    }
  }

  /** Puts in a whole text without keys, as an input method does. Each key of `type` waits for a drawn frame. */
  async enter(text: string): Promise<void> {
    await this.#session.send('Input.insertText', { text })
  }

  /** What an input method does while it composes a text. `type` ends it. */
  async compose(text: string): Promise<void> {
    await this.#session.send('Input.imeSetComposition', {
      text,
      selectionStart: text.length,
      selectionEnd: text.length,
    })
  }

  async click(selector: string, text?: string): Promise<void> {
    const spot = await this.#pointAt(selector, text)
    await this.pointer('mousePressed', spot)
    await this.pointer('mouseReleased', spot)
  }

  async rightClick(selector: string, text?: string): Promise<void> {
    const spot = await this.#pointAt(selector, text)
    await this.pointer('mousePressed', spot, 'right')
    await this.pointer('mouseReleased', spot, 'right')
  }

  /** Holds a modifier down while something else is pressed. */
  async holding(modifier: 'Alt' | 'Control' | 'Meta' | 'Shift', use: () => Promise<void>): Promise<void> {
    await this.#key('down', modifier, [modifier])
    this.#heldModifiers = MODIFIER_FLAGS[modifier]!
    await use()
    this.#heldModifiers = 0
    await this.#key('up', modifier, [])
  }

  async hover(selector: string, text?: string): Promise<void> {
    await this.#pointAt(selector, text)
  }

  /** Presses on the one element, moves in steps and lets go on the other. */
  async drag(from: string, to: string): Promise<void> {
    const start = await this.#pointAt(from)
    const end = await this.#find(to, undefined, () => true)
    await this.pointer('mousePressed', start)
    const steps = 8
    for (let step = 1; step <= steps; step++) {
      const part = step / steps
      const x = start.x + (end.x - start.x) * part
      const y = start.y + (end.y - start.y) * part
      await this.pointer('mouseMoved', { x, y }, 'left')
    }
    await this.pointer('mouseReleased', end)
  }

  /**
   * Drags the element out of the window, past these places beside it. Answers the paths of the files that another
   * program can take there.
   */
  async dragOut(selector: string, past = [10, 20]): Promise<string[]> {
    const start = await this.#pointAt(selector)
    await this.pointer('mousePressed', start)
    // The window fetches the files at the press, and answers this afterwards. A person is slower anyway.
    await this.evaluate('quilfen.getFilesAtPaths([])')
    // A press before the end of this drag would begin no other one.
    await this.evaluate(`window.draggedPaths = new Promise(resolve => {
      addEventListener('dragstart', ({ dataTransfer: { files } }) => {
        const paths = Promise.all(Array.from(files, quilfen.getPathForFile))
        addEventListener('dragend', () => resolve(paths), { once: true })
      }, { once: true })
    }), undefined`)
    for (const x of [...past.map(distance => start.x - distance), -10, -20])
      await this.pointer('mouseMoved', { x, y: start.y }, 'left')
    await this.pointer('mouseReleased', { x: -20, y: start.y })
    return this.evaluate('draggedPaths')
  }

  /** A single step, for drags that stop halfway. A move holds the given button. */
  async pointer(
    type: 'mouseMoved' | 'mousePressed' | 'mouseReleased',
    { x, y }: { x: number; y: number },
    button: 'none' | 'left' | 'right' = type === 'mouseMoved' ? 'none' : 'left',
  ): Promise<void> {
    await this.#session.send('Input.dispatchMouseEvent', {
      type,
      x,
      y,
      button,
      buttons: type === 'mouseReleased' || button === 'none' ? 0 : button === 'left' ? 1 : 2,
      modifiers: this.#heldModifiers,
      clickCount: type === 'mouseMoved' ? 0 : 1,
    })
  }

  /** The text on the clipboard. Without a display the application has a clipboard of its own. */
  async clipboardText(): Promise<string> {
    return this.#withFocus(() => this.evaluate('navigator.clipboard.readText()'))
  }

  async setClipboardText(text: string): Promise<void> {
    await this.#withFocus(() => this.evaluate(`navigator.clipboard.writeText(${JSON.stringify(text)})`))
  }

  /** Drops files from outside the application on an element. */
  async dropFiles(selector: string, paths: string[]): Promise<void> {
    const { x, y } = await this.#free(selector)
    const data = { items: [], files: paths, dragOperationsMask: 1 }
    for (const type of ['dragEnter', 'dragOver', 'drop'] as const) {
      await this.#session.send('Input.dispatchDragEvent', { type, x, y, data })
    }
  }

  /** Turns the wheel over an element; positive distances scroll down and to the right. */
  async wheel(selector: string, distance: number, sideways = 0): Promise<void> {
    const { x, y } = await this.#pointAt(selector)
    await this.#session.send('Input.dispatchMouseEvent', {
      type: 'mouseWheel',
      x,
      y,
      deltaX: sideways,
      deltaY: distance,
      modifiers: this.#heldModifiers,
    })
  }

  /** Does what the window's own close button does. */
  async pressCloseButton(): Promise<void> {
    await this.#session.send('Page.close')
  }

  /** What the close button does while a page is still loading: Chromium asks nobody. */
  async closeUnasked(): Promise<void> {
    const { targetInfo } = await this.#session.send('Target.getTargetInfo')
    await this.#session.send('Target.closeTarget', { targetId: targetInfo.targetId }).catch(() => {})
  }

  /** Without a display this is how a window loses the keyboard. Resolves when the core knows it. */
  async minimise(): Promise<void> {
    await this.evaluate(`{
      const blurred = new Promise(done => addEventListener('blur', () => done(), { once: true }))
      void (globalThis.keyboardLost = document.hasFocus() && blurred)
    }`)
    const { windowId } = await this.#session.send('Browser.getWindowForTarget')
    await this.#session.send('Browser.setWindowBounds', { windowId, bounds: { windowState: 'minimized' } })
    await this.evaluate('keyboardLost')
  }

  /** Loads the page anew. Without its own scripts it is an empty stage for those of a test. */
  async reload(scripts: 'with scripts' | 'without scripts' = 'with scripts'): Promise<void> {
    await this.#session.send('Network.enable')
    await this.#session.send('Network.setBlockedURLs', { urls: scripts === 'with scripts' ? [] : ['*.js'] })
    await this.evaluate('globalThis.isOld = true; void setTimeout(() => location.reload())')
    await this.#until('The page has not loaded', async () => {
      const isNew = await this.evaluate('!globalThis.isOld').catch(() => false)
      return isNew && this.isLoaded()
    })
  }

  /** Has each page that loads from now on run a script before its own ones. */
  async runFirst(script: string): Promise<void> {
    await this.#session.send('Page.enable', {})
    await this.#session.send('Page.addScriptToEvaluateOnNewDocument', { source: script })
  }

  /** Plugs a security key in, whose owner touches it whenever it is asked. It is always the same one. */
  async plugSecurityKeyIn(): Promise<void> {
    this.#credentials ??= this.#keepCredentials()
    await this.#session.send('WebAuthn.enable', {})
    const { authenticatorId } = await this.#session.send('WebAuthn.addVirtualAuthenticator', {
      options: { protocol: 'ctap2', transport: 'usb', automaticPresenceSimulation: true },
    })
    for (const credential of this.#credentials)
      await this.#session.send('WebAuthn.addCredential', { authenticatorId, credential })
  }

  #keepCredentials(): Protocol.WebAuthn.Credential[] {
    const kept: Protocol.WebAuthn.Credential[] = []
    this.#session.on('WebAuthn.credentialAdded', ({ credential }) => kept.push(credential))
    return kept
  }

  /** Ends the process of the page, as a fault in Chromium would. */
  async crash(): Promise<void> {
    await this.#session.send('Page.crash').catch(() => {})
  }

  async screenshot(path: string): Promise<void> {
    const { data } = await this.#session.send('Page.captureScreenshot')
    mkdirSync(dirname(path), { recursive: true })
    writeFileSync(path, data, 'base64')
  }

  /** Only a page that has the keyboard reaches the clipboard. */
  async #withFocus<Value>(use: () => Promise<Value>): Promise<Value> {
    await this.#session.send('Emulation.setFocusEmulationEnabled', { enabled: true })
    const value = await use()
    await this.#session.send('Emulation.setFocusEmulationEnabled', { enabled: false })
    return value
  }

  /**
   * Moves the pointer until the page feels it on the element, or no more where another page shows. What has just been
   * added to a page is reached only once it is on the screen: until then Chromium gives the pointer to the site below, or
   * to what has stood there before.
   */
  async #pointAt(selector: string, text?: string): Promise<Spot> {
    let spot: Spot
    // A move to where the pointer is already would not be felt.
    let nudge = 1
    await this.#until(`The pointer does not reach ${described(selector, text)}`, async () => {
      const found = await this.#free(selector, text)
      nudge = 1 - nudge
      spot = { ...found, x: found.x + nudge }
      await this.evaluate(`{
        globalThis.isPointerFelt = false
        addEventListener('pointermove', () => void (isPointerFelt = true), { capture: true, once: true })
        const isOverSite = document.elementsFromPoint(${spot.x}, ${spot.y}).some(({ localName }) => localName === 'controlledframe')
        isOverSite && new Promise(drawn => requestAnimationFrame(() => requestAnimationFrame(drawn)))
      }`)
      await this.pointer('mouseMoved', spot)
      // What changes beside it may have moved it away by now.
      const now = await this.#spot(selector, text)
      if (now?.x !== found.x || now.y !== found.y) return false
      return (await this.evaluate('isPointerFelt')) !== spot.framed
    })
    return spot!
  }

  #free(selector: string, text?: string): Promise<Spot> {
    return this.#find(selector, text, spot => spot.free)
  }

  async #find(selector: string, text: string | undefined, wanted: (spot: Spot) => boolean): Promise<Spot> {
    let found: Spot | undefined
    await this.#until(`${described(selector, text)} is not shown, or covered`, async () => {
      found = await this.#spot(selector, text)
      return found && wanted(found)
    })
    return found!
  }

  #spot(selector: string, text?: string): Promise<Spot | undefined> {
    return this.evaluate(findingCode(selector, text))
  }

  async #until(failure: string, holds: () => Promise<unknown>): Promise<void> {
    const deadline = Date.now() + LIMIT_MS
    while (!(await holds())) {
      if (Date.now() > deadline) {
        const picture = join(tmpdir(), `quillfen-${Date.now()}.png`)
        // Chromium takes none of a minimised window.
        await Promise.race([this.screenshot(picture), sleep(LIMIT_MS)])
        throw new Error(`${failure} after ${LIMIT_MS / 1000} s. See ${picture}`)
      }
      await sleep(NEXT_TRY_MS)
    }
  }

  async #key(direction: 'down' | 'repeat' | 'up', name: string, held: string[]): Promise<void> {
    const { text, ...key } = findKey(name, held.includes('Shift'))
    const isTyping = text && !held.some(other => other === 'Control' || other === 'Meta' || other === 'Alt')
    await this.#session.send('Input.dispatchKeyEvent', {
      type: direction === 'up' ? 'keyUp' : isTyping ? 'keyDown' : 'rawKeyDown',
      ...key,
      text: isTyping ? text : undefined,
      autoRepeat: direction === 'repeat',
      modifiers: held.reduce((flags, other) => flags | (MODIFIER_FLAGS[other] ?? 0), this.#heldModifiers),
    })
  }
}

function described(selector: string, text: string | undefined): string {
  return text ? `"${selector}" with "${text}"` : `"${selector}"`
}
