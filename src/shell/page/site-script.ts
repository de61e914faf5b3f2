/**
 * Runs in every document of a browser page, in a world of its own: the site can neither see it nor call this way. The
 * page script that the core has given follows it there.
 */
import { createEvent, type Event, type Off } from '../subscription'
import { keepKeysFromAgentsFocus } from './agents-focus'
import { concealFocusLosses } from './conceal-focus-loss'
import { watchDocument } from './document-events'
import { focusedElement, focusedFrame } from './focused-frame'
import { hearWishes } from './hear-wishes'
import { watchHeldKeys } from './held-keys'
import { keepPace } from './keep-pace'
import { keepListeners } from './lasting-listeners'
import { watchRoot } from './missing-root'
import { sendReport } from './send-report'
import { createFinder, type Finder } from './site-finder'
import { type DocumentReport, FOCUS_EVENT, type SignedReport } from './site-report'
import { keepAgentBehind } from './spend-press'
import { watchUserInput } from './user-input'
import { wakeInputMethod } from './wake-input-method'

/** What the page script finds in its world. */
export interface SiteShell {
  readonly presets: Readonly<Record<string, unknown>>
  /** Of the whole page. "zoom" is told when it changes. */
  readonly zoom: number
  tell(name: string, value?: unknown): void
  on(name: string, listener: (value: unknown) => void): Off
}

declare global {
  var siteShell: SiteShell
  /** The shell puts this in front of the script. */
  var sitePresets: Record<string, unknown>
  var siteZoom: number
  /** Called by the shell when it can hear reports, with the frame that they come from. */
  var beginReports: (frame: string) => void
  var hearCore: (name: string, value: unknown) => void
  /** Whether a button of the pointer has been pressed here that has not been let go of here. */
  var isPointerHeld: boolean
  /** Called when the document shows frames of many other sites. */
  var holdToPace: () => void
  var findInSite: Finder['find']
  var showInSite: Finder['show']
  /** Gives the keyboard to what has had it last in this document. */
  var returnFocus: () => void
  /** Whether something in this very document is focused. */
  var hasField: () => boolean
  /** Tells that the keyboard goes for a moment, which the site is not to notice, and that it is back. */
  var lendFocus: (isAway: boolean) => void
  /** Whether what is typed into the site goes to this very document, which then remembers where. */
  var hasTypedFocus: () => boolean
  /** Moves the focus back there, unless the user has pressed something since, and tells whether it is there. */
  var returnTypedFocus: () => boolean
}

/** With a few of two million letters, which Chromium allows, or with many long ones, a site would hold up the window. */
const LONGEST_ADDRESS = 250_000
/** What a site may add to that while it goes on. */
const LETTERS_PER_MS = 50

/** What had to be told before the shell could hear it. */
const held: DocumentReport[] = []
let frame: string | undefined
const messages = new Map<string, Event<unknown>>()

globalThis.beginReports = id => {
  frame = id
  held.splice(0).forEach(report)
  // The keyboard may have left while the frame had no document that could report it.
  if (!document.hasFocus()) report({ type: 'focus', on: false })
}
globalThis.hearCore = (name, value) => messages.get(name)?.emit(value)
globalThis.siteShell = {
  presets: globalThis.sitePresets ?? {},
  get zoom() {
    return globalThis.siteZoom
  },
  tell: (name, value) => report({ type: 'script', name, value }),
  on(name, listener) {
    const event = messages.get(name) ?? createEvent<unknown>()
    messages.set(name, event)
    return event.on(listener)
  },
}

keepListeners()
watchHeldKeys(report)
watchUserInput(input => report({ type: 'input', input }))
watchDocument('site', report)
keepKeysFromAgentsFocus()
for (const type of ['focus', 'blur']) {
  addEventListener(
    type,
    event => {
      if (!event.isTrusted || event.target !== window) return
      followField()
      report({ type: 'focus', on: type === 'focus' })
      if (type === 'focus') wakeInputMethod()
    },
    true,
  )
}
if (document.hasFocus()) report({ type: 'focus', on: true })
concealFocusLosses()
keepAgentBehind()
refuseAddresses()
if (top === self) {
  reportTitles()
  watchRoot(on => report({ type: 'deaf', on }))
}

hearWishes(report, listener => globalThis.siteShell.on('shell-errand', listener as never))

globalThis.isPointerHeld = false
const followPointer = (event: PointerEvent) => {
  // A list opens at once, and keeps the end of its press.
  if (event.type === 'pointerdown')
    globalThis.isPointerHeld = !(event.composedPath()[0] instanceof HTMLSelectElement)
  else if (event.buttons === 0) globalThis.isPointerHeld = false
}
for (const type of ['pointerdown', 'pointermove', 'pointerup'] as const)
  addEventListener(type, followPointer, true)

/** What has the keyboard in this document, or had it last. Chromium forgets that when the keyboard goes to another one. */
let field: HTMLElement | undefined
let isLent = false
globalThis.returnFocus = () => {
  // The site may have moved on just now.
  followField()
  field?.focus({ preventScroll: true })
  // There may be none, or the site has taken it away meanwhile.
  if (!hasKeyboard()) window.focus()
}
globalThis.hasField = () => presentField() !== undefined
globalThis.lendFocus = isAway => {
  followField()
  isLent = isAway
  if (!isAway) wakeInputMethod()
}
addEventListener('focusin', followField, true)
// What leaves its field while it has the keyboard does not want that again.
addEventListener('focusout', () => setTimeout(() => hasKeyboard() && !isLent && leaveField()), true)
addEventListener('pointerdown', leaveField, true)
// A frame hears of nothing else when its site moves on to another field while the keyboard is away.
for (const type of [FOCUS_EVENT, 'selectionchange'])
  addEventListener(type, () => document.hasFocus() || followField(), true)

let typedInto: HTMLElement | undefined
globalThis.hasTypedFocus = () => {
  typedInto = focusedElement()
  return document.hasFocus() && !/frame$/.test(typedInto.localName)
}
globalThis.returnTypedFocus = () => {
  if (globalThis.hasAgentsTypingEnded()) return false
  const isThere = () => document.hasFocus() && focusedElement() === typedInto
  if (!isThere()) window.focus()
  // A body that can be edited passes for focused before it is, and would hear only of some of the text.
  typedInto?.focus({ preventScroll: true })
  return isThere()
}

function followField(): void {
  const present = presentField()
  if (!present) return
  field = present
  if (document.hasFocus()) report({ type: 'field' })
}

function leaveField(): void {
  field = presentField()
}

function presentField(): HTMLElement | undefined {
  const focused = focusedElement()
  // There is no body at first.
  const isNone = focused === document.body && !focused?.isContentEditable
  return isNone || focusedFrame() ? undefined : focused
}

/** This very document has it, and none of its frames. */
function hasKeyboard(): boolean {
  return document.hasFocus() && !focusedFrame()
}

/** Where a site cannot go, it stays. */
function refuseAddresses(): void {
  let letters = 0
  let last = 0
  navigation.addEventListener('navigate', event => {
    const { url } = event.destination
    letters = Math.max(0, letters - (event.timeStamp - last) * LETTERS_PER_MS)
    last = event.timeStamp
    const length = /^(https?|mailto):/.test(url) ? url.length : 0
    const isEndless = letters + length > LONGEST_ADDRESS
    // Chromium starts no other program for a site than that for mail, and would put an error page in its place.
    const isForProgram = !/^(https?|about|blob|data|file|mailto|chrome-extension):/.test(url)
    if (isEndless || isForProgram) event.preventDefault()
    else letters += length
  })
}

globalThis.holdToPace = keepPace

let finder: Finder | undefined
globalThis.findInSite = text => {
  finder ??= createFinder()
  return finder.find(text)
}
globalThis.showInSite = match => finder?.show(match)

function reportTitles(): void {
  let last = ''
  const tell = () => {
    if (document.title === last) return
    last = document.title
    report({ type: 'title', title: last })
  }
  const observer = new MutationObserver(tell)
  const watchHead = () => {
    tell()
    if (document.head)
      observer.observe(document.head, { subtree: true, childList: true, characterData: true })
  }
  document.addEventListener('DOMContentLoaded', watchHead)
  if (document.readyState !== 'loading') watchHead()
}

function report(message: DocumentReport): void {
  if (frame === undefined) held.push(message)
  else sendReport({ frame, report: message } satisfies SignedReport)
}
