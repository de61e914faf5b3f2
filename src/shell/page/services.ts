/*
 * Connects requests from the core to browser features that need a document: focus, clipboard,
 * microphone and screens. One call of serveCore registers a handler under each message name, and
 * nothing here runs until the core sends that name. Handlers about the user's keyboard come from
 * another module, while those for pictures, recording and displays are the functions below.
 */
import type { Display } from '../display'
import { answerCore, onPush } from './core-connection'
import { focusedFrame } from './focused-frame'
import { serveNotices } from './notices'
import { untilSilent } from './own-recording'
import {
  keyboardArrived,
  lastPressInPage,
  leftPlaces,
  typeLate,
  typingAgain,
  usersFrame,
} from './sites/users-keyboard'

/** What the core cannot do without a document. */
export function serveCore(): void {
  onPush('shell:take-focus', () => focusedFrame()?.blur())
  answerCore('shell:keyboard-arrived', keyboardArrived)
  answerCore('shell:last-press', lastPressInPage)
  answerCore('shell:left-places', leftPlaces)
  answerCore('shell:type-late', typeLate)
  answerCore('shell:typing-again', typingAgain)
  answerCore('shell:users-frame', () => usersFrame()?.id)
  // Does nothing itself: the core gets an answer without a value once this page has got round to
  // the request.
  answerCore('shell:keep-pace', () => {})
  answerCore('shell:write-text', (text: string) => navigator.clipboard.writeText(text))
  answerCore('shell:write-image', (png: Uint8Array<ArrayBuffer>) =>
    navigator.clipboard.write([new ClipboardItem({ 'image/png': new Blob([png], { type: 'image/png' }) })]),
  )
  answerCore('shell:read-image', readImage)
  answerCore('shell:can-record', canRecord)
  answerCore('shell:until-silent', untilSilent)
  answerCore('shell:displays', listDisplays)
  serveNotices()
}

/**
 * Takes the first clipboard item that offers a PNG and gives null if none does. A read that the
 * browser refuses rejects instead of giving null.
 */
async function readImage(): Promise<Uint8Array | null> {
  for (const item of await navigator.clipboard.read()) {
    if (!item.types.includes('image/png')) continue
    return new Uint8Array(await (await item.getType('image/png')).arrayBuffer())
  }
  return null
}

/** Not yet among TypeScript's types. */
declare function getScreenDetails(): Promise<{ screens: ScreenDetailed[] }>

interface ScreenDetailed extends Screen {
  left: number
  top: number
  availLeft: number
  availTop: number
  isPrimary: boolean
}

async function listDisplays(): Promise<Display[]> {
  const { screens } = await getScreenDetails()
  // Puts the primary screen first: if only the other one is primary, 1 - 0 is positive and it
  // moves ahead. Equal screens keep their order.
  return screens
    .toSorted((one, other) => Number(other.isPrimary) - Number(one.isPrimary))
    .map(({ left, top, width, height, availLeft, availTop, availWidth, availHeight }) => ({
      bounds: { x: left, y: top, width, height },
      workArea: { x: availLeft, y: availTop, width: availWidth, height: availHeight },
    }))
}

/** Without any microphone there is nothing to refuse. */
async function canRecord(): Promise<boolean> {
  try {
    const stream = await navigator.mediaDevices.getUserMedia({ audio: true })
    // The stream was opened only to learn whether it may be; unstopped tracks would keep the
    // microphone in use.
    for (const track of stream.getTracks()) track.stop()
    return true
  } catch (error) {
    // Other failures, such as a device that cannot be read, also count as permitted.
    return !(error instanceof DOMException && error.name === 'NotAllowedError')
  }
}
