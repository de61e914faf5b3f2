import { answerCore, tellCore } from './core-connection'
import { focusedFrame } from './focused-frame'
import { clickedLink } from './links'
import { setup } from './setup'

/**
 * A window shows its page as long as it lives: links and new windows go to the user's browser, and closing is
 * decided by the core.
 */
export function keepPage(): void {
  let reloads = false
  navigation.addEventListener('navigate', event => {
    reloads = event.navigationType === 'reload'
    refuseNewDocument(event)
  })
  addEventListener(
    'beforeunload',
    event => {
      if (!event.isTrusted) return
      event.stopImmediatePropagation()
      // Chromium then asks the shell before it closes the window, and takes the keyboard for that from another one.
      if (!reloads && (setup.mainWindows < 2 || hasSites() || hasUnsavedWork())) event.preventDefault()
    },
    true,
  )
  answerCore('shell:unsaved-work', hasUnsavedWork)

  window.open = address => {
    openOutside(String(address ?? ''))
    return null
  }
  for (const type of ['click', 'auxclick'] as const) addEventListener(type, followLink)
  refuseDrops()
}

/** They hear of their end only from the shell. */
function hasSites(): boolean {
  return document.querySelector('controlledframe') !== null
}

/** The page's own listeners say so, as they would say to a browser. */
function hasUnsavedWork(): boolean {
  return !dispatchEvent(new Event('beforeunload', { cancelable: true }))
}

/** A panel's page goes nowhere either, and opens nothing. */
export function keepPanelPage(): void {
  navigation.addEventListener('navigate', refuseNewDocument)
  window.open = () => null
  refuseDrops()
}

function refuseNewDocument(event: NavigateEvent): void {
  const { navigationType, destination, downloadRequest } = event
  if (navigationType !== 'reload' && !destination.sameDocument && downloadRequest === null)
    event.preventDefault()
}

/** A dropped file or link would open in place of the page. */
function refuseDrops(): void {
  for (const type of ['dragover', 'drop'] as const) addEventListener(type, refuseDrop)
}

function followLink(event: MouseEvent): void {
  const link = clickedLink(event)
  if (!link || event.defaultPrevented) return
  event.preventDefault()
  openOutside(link.href)
}

/** While a frame has the keyboard, it may be the frame that asks. */
function openOutside(address: string): void {
  if (!focusedFrame()) tellCore('shell:open-address', address)
}

function refuseDrop(event: DragEvent): void {
  const [target] = event.composedPath()
  const isTextInText =
    target instanceof Element &&
    target.matches(':read-write') &&
    !event.dataTransfer?.types.some(type => type === 'Files' || type === 'text/uri-list')
  if (event.defaultPrevented || isTextInText) return
  event.preventDefault()
  if (event.dataTransfer) event.dataTransfer.dropEffect = 'none'
}
