import { answerCore, askCore, tellCore } from '../core-connection'
import { focusedFrame } from '../focused-frame'
import type { PageUser } from '../frame-report'
import { element } from '../front/element'
import { rootElement } from '../root-element'
import { followSetup } from '../setup'
import type { SiteActions, SiteNotice, SitePopup, Spot } from '../site-messages'
import type { NewWindowEvent } from './controlled-frame'
import { passFilesOn } from './file-drags'
import { SiteElement } from './site-element'
import css from './site-layer.css?inline'
import { isSite } from './users-keyboard'

/** In pixels, while a button is pressed and let go of. */
const MOST_SHAKE = 5

const sites = new Map<string, SiteElement>()
let layer: HTMLElement | undefined

/** Keeps the browser pages of the window. Chromium loads a page anew when its element is moved, so none ever is. */
export function serveSiteLayer(): void {
  answerCore('shell:open-site', async (key: string, partition: string) => {
    layer ??= await createLayer()
    addSite(key, partition).frame.src = `about:blank#${key}`
  })
  answerCore('shell:site', (key: string, action: keyof SiteActions, ...values: never[]) => {
    const site = sites.get(key)
    if (action === 'close') sites.delete(key)
    return (site?.[action] as ((...values: never[]) => unknown) | undefined)?.apply(site, values)
  })
}

function addSite(key: string, partition: string): SiteElement {
  const tell = (notice: SiteNotice) => tellCore('shell:site-notice', key, notice)
  const mayPrint = (isPrepared: boolean) => askCore('shell:may-print', key, isPrepared) as Promise<boolean>
  const mayAnswer = (url: string) => askCore('shell:may-answer', key, url) as Promise<boolean>
  const findHost = () => askCore('shell:host-of-site', key) as Promise<string | undefined>
  const findUser = () => askCore('shell:user-of-site', key) as Promise<PageUser | undefined>
  const openPopup = async (event: NewWindowEvent, popup: SitePopup) => {
    const popupKey = (await askCore('shell:open-popup', key, popup)) as string | undefined
    // Chromium would end this whole document over a page that belongs to an element which has gone.
    if (!popupKey || !site.frame.isConnected) event.window.discard()
    // The popup keeps its opener, and outlives it.
    else event.window.attach(addSite(popupKey, partition).frame)
  }
  const site = new SiteElement(layer!, partition, tell, openPopup, mayPrint, mayAnswer, findHost, findUser)
  sites.set(key, site)
  site.frame.id = key
  return site
}

async function createLayer(): Promise<HTMLElement> {
  const root = await rootElement
  const sheet = new CSSStyleSheet()
  sheet.replaceSync(css)
  document.adoptedStyleSheets.push(sheet)
  // Tab reaches what is in here only from within.
  const created = element('div', { className: 'shell-sites', tabIndex: -1 })
  created.attachShadow({ mode: 'open', delegatesFocus: true }).append(element('slot', {}))
  root.append(created)
  // Sites have their own zoom, and their boxes are window pixels.
  followSetup('scale', scale => {
    created.style.zoom = String(1 / scale)
  })
  passDragsOver(created)
  returnHeldPointer()
  passFilesOn((x, y) => siteBelow(created, x, y)?.takeFiles)
  return created
}

/** What a drag passes over. */
function siteBelow({ classList }: HTMLElement, x: number, y: number): SiteElement | undefined {
  if (!classList.contains('is-passed-over')) return undefined
  classList.remove('is-passed-over')
  const found = document.elementFromPoint(x, y)
  classList.add('is-passed-over')
  return [...sites.values()].find(({ frame }) => frame === found)
}

/** Without this, a divider or a tab would be lost as soon as it is dragged over a site. */
function passDragsOver(pages: HTMLElement): void {
  /** The system's own drag, which ends with "dragend" alone. */
  let isDragged = false
  const pass = () => pages.classList.add('is-passed-over')
  const release = () => pages.classList.remove('is-passed-over')
  const follow = ({ type, target }: Event) => {
    isDragged = type === 'dragstart'
    if (type === 'pointerup' || type === 'dragend') release()
    // What begins in a site belongs there.
    else if (!isSite(target)) pass()
  }
  for (const type of ['pointerdown', 'pointerup', 'dragstart', 'dragend'])
    addEventListener(type, follow, true)
  // The press itself takes the keyboard from the site, which is no reason to end.
  addEventListener('blur', ({ target }) => target === window && !isDragged && release(), true)
  // A drag of the system's own begins with this, too.
  addEventListener('pointercancel', ({ pointerType }) => pointerType === 'touch' && release(), true)
}

/**
 * The window gets what follows a press in a site as soon as the pointer leaves that, which then believes it held for ever. A
 * press beside a list that a site has opened only closes it, and looks the same here.
 */
function returnHeldPointer(): void {
  let entered: PointerEvent | undefined
  let isHeld = false
  let isPressedHere = false
  const on = (
    type: 'pointerdown' | 'pointerover' | 'pointerup' | 'pointercancel',
    listener: (event: PointerEvent) => void,
  ) => addEventListener(type, listener, true)
  on('pointerover', event => {
    if (!isHeld) entered = event.buttons === 0 ? undefined : event
    isHeld = event.buttons !== 0
  })
  on('pointerdown', () => (isPressedHere = true))
  // The system drags something from here, and tells of the end in another way.
  on('pointercancel', () => (isPressedHere = false))
  on('pointerup', event => {
    if (!isPressedHere)
      for (const site of sites.values()) site.letGo(event, entered && lostPress(entered, event, site))
    entered = undefined
    isPressedHere = false
    isHeld = false
  })
}

/** Where the user may have pressed. The list's site is still there: one that closes itself when it is pressed keeps its press. */
function lostPress(entered: PointerEvent, left: PointerEvent, { frame }: SiteElement): Spot | undefined {
  const { button, clientX: x, clientY: y } = left
  const hasMoved = Math.hypot(entered.clientX - x, entered.clientY - y) > MOST_SHAKE
  const isFromSite = frame === entered.relatedTarget && frame === focusedFrame()
  return isFromSite && !hasMoved && button === 0 ? { x, y } : undefined
}
