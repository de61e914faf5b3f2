/**
 * Runs in the site's own world, before the site does. Some calls would cover the whole window, so the shell is asked
 * before them. Others Chromium refuses without a word, or does not say which device they are about, so the shell is
 * told of them. Nothing is decided here.
 *
 * The site may replace whatever it can reach, so what carries a call of Chromium's is taken before it begins. A popup is
 * prepared later, and so without lists, since the site may have replaced how they are read, too.
 */
import type { BrowserPermission } from '../../domain/browser/site-info'
import { paceConsole } from './pace-console'
import {
  answerEvent,
  FOCUS_EVENT,
  HEARING_EVENT,
  OPENED_EVENT,
  OPENING_EVENT,
  PREPARED_QUESTION,
  PRINT_QUESTION,
  WISH_EVENT,
} from './site-report'

type World = typeof globalThis
type Call = (...words: never[]) => unknown
type ViewerWorld = World & { chrome?: { contentSettings?: { javascript: { get: Call } } } }

const Wrapping = Proxy
const Message = CustomEvent
const Handover = MessageEvent
const { apply, defineProperty, deleteProperty, getOwnPropertyDescriptor } = Reflect
const { includes, toLowerCase } = String.prototype
const { toString: textOf } = Function.prototype

/** Chromium's own words. */
const NOT_ALLOWED =
  'The operation either timed out or was not allowed. See: https://www.w3.org/TR/webauthn-2/#sctn-privacy-considerations-client.'

let lastQuestion = 0

prepare(globalThis)

function prepare(world: World): void {
  // A document can take over the world of the one before.
  if (!apply(includes, apply(textOf, world.print, []), ['print'])) return
  const { dispatchEvent } = world
  /** False when our own world has stopped it. */
  const ask = (detail: string): boolean =>
    apply(dispatchEvent, world, [new Message(WISH_EVENT, { detail, cancelable: true })])
  const wish = (detail: string) => {
    // Our own world stops all that it has heard, and may still be on its way.
    if (ask(detail)) world.addEventListener(HEARING_EVENT, () => wish(detail), { once: true })
  }
  hideFilePickers(world)
  hidePanels(world)
  followRights(world, wish)
  askForKeys(world, wish)
  askToPrint(world, wish)
  askToCopy(world, ask)
  tellOfAgents(world, ask)
  askInTop(world)
  silencePapers(world)
  refuseFullScreen(world, ask)
  paceConsole(world)
  const open = (call: Call, self: unknown, words: never[]) => {
    const name = `${words[1] ?? ''}`
    if (name && name[0] !== '_') ask('other-page')
    const opened = prepareOpened(call, self, words)
    if (opened?.window === opened) {
      const handedOver = { __proto__: null, source: opened } as MessageEventInit
      apply(dispatchEvent, world, [new Handover(OPENED_EVENT, handedOver)])
    }
    return opened
  }
  replace(world, 'open', open)
  replace(world.Document.prototype, 'open', open)
  replace(world, 'focus', (call, self, words) => {
    const { opener } = world
    // It is mostly the opener that calls this.
    if (isOwn(opener)) apply(dispatchEvent, opener, [new Message(WISH_EVENT, { detail: 'other-page' })])
    return apply(call, self, words)
  })
  tellOfOpenings(world)
  tellOfFocus(world)
}

/** The first document of a popup is in the hands of its opener before any script can be sent there. */
function prepareOpened(open: Call, self: unknown, words: never[]): (Window & World) | null {
  const opened = apply(open, self, words)
  try {
    if (opened?.window === opened) prepare(opened)
  } catch {
    // It shows another site.
  }
  return opened
}

/**
 * A document that is opened anew loses all listeners. Ours have to be back before the site can add its own: else it would
 * hear, ahead of us, what the user types elsewhere while an agent has the keyboard here.
 */
function tellOfOpenings(world: World): void {
  const { dispatchEvent, Document, Node } = world
  const firstChildOf = getterOf(Node.prototype, 'firstChild')
  const windowOf = getterOf(Document.prototype, 'defaultView')
  const navigationOf = getterOf(world, 'navigation')
  const tell = (opened: unknown) => {
    // Some write thousands of times, and only what has just been opened is empty.
    const window = apply(firstChildOf, opened, []) === null && apply(windowOf, opened, [])
    if (window) apply(dispatchEvent, apply(navigationOf, window, []), [new Message(OPENING_EVENT)])
  }
  const { write } = Document.prototype
  const openFirst = (call: Call, self: unknown, words: never[]) => {
    // To write nothing opens the document where that is due. The text itself can have scripts.
    apply(write, self, [])
    tell(self)
    return apply(call, self, words)
  }
  replace(Document.prototype, 'write', openFirst)
  replace(Document.prototype, 'writeln', openFirst)
  replace(Document.prototype, 'open', (call, self, words) => {
    const opened = apply(call, self, words)
    tell(self)
    return opened
  })
}

/** While the keyboard is elsewhere, Chromium tells of it late, and may have taken it from the document by then. */
function tellOfFocus(world: World): void {
  const { dispatchEvent, HTMLElement } = world
  replace(HTMLElement.prototype as unknown as Record<string, Call>, 'focus', (call, self, words) => {
    apply(call, self, words)
    apply(dispatchEvent, world, [new Message(FOCUS_EVENT)])
  })
}

function getterOf(owner: object, name: string): () => unknown {
  return getOwnPropertyDescriptor(owner, name)!.get!
}

/** Chromium refuses these to every site in a pane. Without them, sites use a field for files and a download. */
function hideFilePickers(world: World): void {
  deleteProperty(world, 'showOpenFilePicker')
  deleteProperty(world, 'showSaveFilePicker')
  deleteProperty(world, 'showDirectoryPicker')
}

/**
 * Chromium opens them where nobody sees them, and without a word to the window, which would take one for the site's next
 * popup, and so show each later one under the address of the one before.
 */
function hidePanels(world: World): void {
  deleteProperty(world, 'documentPictureInPicture')
}

/** No pane ever covers the screen. Chromium would refuse it only once it has brought the window in front. */
function refuseFullScreen({ Document, Element }: World, ask: (text: string) => void): void {
  for (const name of ['fullscreenEnabled', 'webkitFullscreenEnabled'])
    defineProperty(Document.prototype, name, { get: () => false })
  for (const name of ['requestFullscreen', 'webkitRequestFullscreen', 'webkitRequestFullScreen'])
    replace(Element.prototype as unknown as Record<string, Call>, name, (call, self, words) => {
      ask('full-screen')
      return apply(call, self, words)
    })
}

function followRights(
  { Geolocation, MediaDevices, Notification }: World,
  wish: (right: BrowserPermission) => void,
): void {
  const follow = <Name extends string>(
    owner: Record<Name, Call> | undefined,
    name: Name,
    right: BrowserPermission,
  ) =>
    replace(owner, name, (call, self, words) => {
      wish(right)
      return apply(call, self, words)
    })
  follow(MediaDevices?.prototype, 'getDisplayMedia', 'screen')
  follow(Notification, 'requestPermission', 'notifications')
  follow(Geolocation?.prototype, 'getCurrentPosition', 'location')
  follow(Geolocation?.prototype, 'watchPosition', 'location')
  replace(MediaDevices?.prototype, 'getUserMedia', (call, self, words) => {
    const wanted = words[0] as MediaStreamConstraints | undefined
    if (wanted?.audio) wish('microphone')
    if (wanted?.video) wish('camera')
    return apply(call, self, words)
  })
}

/** A site that finds a way around this finds no key: see `SecurityKeys`. */
function askForKeys(world: World, wish: (text: string) => void): void {
  const ask = (call: Call, self: unknown, words: never[]) => {
    const options = words[0] as CredentialRequestOptions | undefined
    // What waits in a field's list of accounts shows nothing by itself.
    if (!options?.publicKey || options.mediation === 'conditional') return apply(call, self, words)
    return new Promise((resolve, reject) => {
      const question = ++lastQuestion
      const hear = ({ detail: isGranted }: CustomEvent<boolean>) => {
        if (isGranted) resolve(apply(call, self, words))
        else reject(new DOMException(NOT_ALLOWED, 'NotAllowedError'))
      }
      world.addEventListener(answerEvent(question), hear as EventListener, { once: true })
      wish(`security-key ${question}`)
    })
  }
  replace(world.CredentialsContainer?.prototype, 'create', ask)
  replace(world.CredentialsContainer?.prototype, 'get', ask)
}

/**
 * Many sites close what they print as soon as the call returns, so that the answer has to be there by then. What comes
 * before Chromium's dialog can take seconds, and its user may turn elsewhere meanwhile. So it is done beforehand, and then
 * the site asks once more. Our own world keeps what Chromium tells of the same again.
 */
function askToPrint(world: World, wish: (text: string) => void): void {
  const { print, prompt, dispatchEvent, top, navigator, UserActivation } = world
  const isActive = getterOf(UserActivation.prototype, 'isActive')
  const layOut = getterOf(world, 'scrollY')
  let hasAsked = false
  // Chromium ends when a question is answered whose process has gone, which is easy for frames of other sites.
  const ask = (question: string) => (isOwn(top) ? apply(prompt, top, [question]) : null)
  const printWhenAllowed = (printed: unknown) => {
    // A new document may have been opened by a press. Later there is nothing to ask without one.
    if (hasAsked && !apply(isActive, navigator.userActivation, [])) return
    hasAsked = true
    const answer = ask(PRINT_QUESTION)
    if (answer === null) wish('print')
    if (!answer) return
    const tell = (type: string) =>
      apply(dispatchEvent, printed, [new Message(type, { detail: PRINT_QUESTION })])
    tell('beforeprint')
    apply(layOut, printed, [])
    if (ask(PREPARED_QUESTION)) apply(print, printed, [])
    else tell('afterprint')
  }
  replace(world, 'print', (_, self) => printWhenAllowed(self))
  replace(world.Document.prototype, 'execCommand', (call, self, words: unknown[]) => {
    // An object can be another text each time.
    if (words.length > 0) words[0] = `${words[0]}`
    if (apply(toLowerCase, words[0] ?? '', []) !== 'print') return apply(call, self, words)
    printWhenAllowed(world)
    return true
  })
}

/** The answer is there at once. What copies by an older way is seen by its event. */
function askToCopy({ Clipboard, navigator }: World, mayDo: (text: string) => boolean): void {
  const { clipboard } = navigator
  const ask = (call: Call, self: unknown, words: never[]) => {
    // Who has pressed something in another window is not known here.
    if (self === clipboard && mayDo('copy')) return apply(call, self, words)
    return Promise.reject(new DOMException('Write permission denied.', 'NotAllowedError'))
  }
  replace(Clipboard?.prototype, 'write', ask)
  replace(Clipboard?.prototype, 'writeText', ask)
}

/** Chromium would tell the site only with a bar over the whole window, which moves all that its user is about to press. */
function tellOfAgents({ Navigator }: World, isUsers: (text: string) => boolean): void {
  const name = 'webdriver'
  const own = getterOf(Navigator.prototype, name)
  const get = new Wrapping(own, {
    __proto__: null,
    apply: (call, self) => apply(call, self, []) || !isUsers('act'),
  } as ProxyHandler<() => unknown>)
  defineProperty(Navigator.prototype, name, { get })
}

/**
 * An answer after the frame that has asked is gone would end Chromium, so the whole page asks in place of its own frames.
 * Those of other sites, which cannot reach it, ask nothing.
 */
function askInTop(world: World): void {
  const { top } = world
  const ask = (name: 'alert' | 'confirm' | 'prompt', unasked: unknown) =>
    replace(world, name, (call, _self, words) => (isOwn(top) ? apply(call, top, words) : unasked))
  ask('alert', undefined)
  ask('confirm', false)
  ask('prompt', null)
}

/**
 * PDF documents ask nothing either, which run in a process of their own. Their scripts ask past every call that could be
 * held up, so Chromium's viewer, which runs this too, learns that its user allows them none.
 */
function silencePapers({ chrome }: ViewerWorld): void {
  replace(chrome?.contentSettings?.javascript, 'get', (_, _settings, words) => {
    const [, answer] = words as unknown as [object, (answer: { setting: string }) => void]
    answer({ setting: 'block' })
  })
}

function isOwn(page: Window | null): boolean {
  try {
    return Boolean(page?.document)
  } catch {
    return false
  }
}

/** A proxy looks like the function itself. */
function replace<Name extends string>(
  owner: Record<Name, Call> | undefined,
  name: Name,
  run: (call: Call, self: unknown, words: never[]) => unknown,
): void {
  // What the site adds to all objects would be a part of the proxy, too, and be given the function.
  if (owner) owner[name] = new Wrapping(owner[name], { __proto__: null, apply: run } as ProxyHandler<Call>)
}
