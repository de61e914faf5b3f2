import { setTimeout as sleep } from 'node:timers/promises'
import type { Protocol as Types } from 'devtools-protocol'
import { createEvent, type On } from '../subscription'
import { type BrowserIdentity, identityOverride } from './identity'
import { limitStart } from './limit-start'
import type { Protocol, Session } from './protocol'
import { type ChromiumProcess, type ChromiumSettings, startChromium } from './start-chromium'
import { GRANTED_PERMISSIONS, MANIFEST_ID, PAGE_HOST } from './web-app'

export interface Target {
  readonly info: Types.Target.TargetInfo
  readonly session: Session
  /** The page that a frame or worker belongs to. */
  readonly parent?: Target
  readonly ended: On
}

/** A new page, frame or worker. It waits until all listeners have returned, and obeys what they have sent. */
export const targetAttached = createEvent<Target>()

/** The browser has ended unasked: by itself, or by somebody's signal. */
export const browserDied = createEvent<{ byItself: boolean }>()

let running: Promise<ChromiumProcess> | undefined
/** Also while it is still coming up. */
let latestProcess: ChromiumProcess | undefined
let ending = false
let version = ''
let identity: Types.Network.SetUserAgentOverrideRequest

/**
 * Chromium ends no service worker that somebody is attached to, and may hold its page's requests back for ever once the next
 * one takes over.
 */
const AUTO_ATTACH = {
  autoAttach: true,
  waitForDebuggerOnStart: true,
  flatten: true,
  filter: [...['browser', 'tab', 'service_worker'].map(type => ({ type, exclude: true })), {}],
}

/** Chromium refuses a profile while an earlier process is still closing it. */
const PROFILE_WAIT_MS = 5000
const NEXT_TRY_MS = 100

/** Makes the identity that all pages show out of Chromium's own. */
export type Identify = (userAgent: string, chromiumVersion: string) => BrowserIdentity

export function startBrowser(settings: ChromiumSettings, identify: Identify): void {
  running = startInProfile(settings, identify)
  running.then(
    async chromium => {
      const lastWords = await chromium.ended
      if (ending) return
      console.error(`Chromium has ended. ${lastWords}`)
      browserDied.emit({ byItself: chromium.hasFailed() })
    },
    () => {},
  )
}

export function browserVersion(): string {
  return version
}

/** Rejects when Chromium could not be started. */
export async function browserSession(): Promise<Session> {
  if (!running) throw new Error('The desktop shell has not been started.')
  return (await running).protocol.browser
}

export async function endBrowser(): Promise<void> {
  ending = true
  if (!latestProcess) return
  latestProcess.protocol.browser.send('Browser.close')
  const tooLate = setTimeout(latestProcess.kill, 3000)
  await latestProcess.ended
  clearTimeout(tooLate)
}

async function startInProfile(settings: ChromiumSettings, identify: Identify): Promise<ChromiumProcess> {
  const deadline = Date.now() + PROFILE_WAIT_MS
  for (;;) {
    const chromium = startChromium(settings)
    latestProcess = chromium
    let endLimit = () => {}
    const failure = await Promise.race([
      prepare(chromium, identify),
      chromium.ended,
      new Promise<string>(giveUp => {
        endLimit = limitStart(giveUp)
      }),
    ])
    endLimit()
    if (failure === undefined) return chromium
    chromium.kill()
    if (ending || Date.now() > deadline) throw new Error(`Chromium could not be started. ${failure}`)
    await sleep(NEXT_TRY_MS)
  }
}

async function prepare({ protocol }: ChromiumProcess, identify: Identify): Promise<void> {
  const { browser } = protocol
  attachTargets(protocol)
  browser.send('Target.setAutoAttach', AUTO_ATTACH)
  browser.send('Browser.grantPermissions', {
    origin: MANIFEST_ID,
    permissions: GRANTED_PERMISSIONS as Types.Browser.PermissionType[],
  })
  // Sites may copy what their user presses for, which Chromium would refuse to those in panes.
  browser.send('Browser.setPermission', { permission: { name: 'clipboard-write' }, setting: 'granted' })
  // Until this answer is there, Chromium could open no page.
  const installed = arePagesInstalled(browser)
  const { product, userAgent } = await browser.send('Browser.getVersion')
  version = product.replace(/^.*\//, '')
  identity = identityOverride(identify(userAgent, version), version)
  // Only the first start has something to install.
  if (!(await installed)) await installPages(browser)
}

async function installPages(browser: Session): Promise<void> {
  try {
    await browser.send('PWA.install', {
      manifestId: MANIFEST_ID,
      installUrlOrBundleUrl: `http://${PAGE_HOST}/`,
    })
  } catch (error) {
    // At a slow start Chromium knows of an installation only a moment after it was first asked.
    if (!(await arePagesInstalled(browser))) throw error
  }
}

async function arePagesInstalled(browser: Session): Promise<boolean> {
  try {
    await browser.send('PWA.getOsAppState', { manifestId: MANIFEST_ID })
    return true
  } catch {
    return false
  }
}

/** The page that a frame or worker belongs to, however deep; a page itself. */
export function pageAround(target: Target): Target {
  return target.parent ? pageAround(target.parent) : target
}

/**
 * A shared worker from a "data:" address says to no server where it comes from, and Chromium tells of nothing it asks for. It
 * could call local programs behind a page of theirs that hides as well, so it never runs.
 */
export function isWorkerOfNobody({ type, url }: Types.Target.TargetInfo): boolean {
  return type === 'shared_worker' && url.startsWith('data:')
}

/**
 * Chromium runs what a site opens without knowing it before any element shows it. By then it could have opened others, and
 * they further ones. So it waits until it is let through.
 */
function waitsForGate({ type, openerId, canAccessOpener }: Types.Target.TargetInfo): boolean {
  return type === 'other' && openerId !== undefined && !canAccessOpener
}

function attachTargets(protocol: Protocol): void {
  const targets = new Set<Target>()

  const watch = (session: Session, parent?: Target) => {
    const ends = new Map<string, () => void>()
    session.on('Target.attachedToTarget', ({ sessionId, targetInfo }) => {
      const ended = createEvent()
      const target: Target = {
        info: targetInfo,
        session: protocol.session(sessionId),
        parent,
        ended: ended.on,
      }
      targets.add(target)
      ends.set(sessionId, () => {
        ends.delete(sessionId)
        targets.delete(target)
        ended.emit()
      })
      target.session.send('Network.setUserAgentOverride', identity)
      watch(target.session, target)
      targetAttached.emit(target)
      // window.open() holds the process that called it until somebody lets it go on, which can be a frame's. By then the
      // new page has its rules.
      for (const other of targets)
        if (pageAround(other).info.targetId === targetInfo.openerId)
          other.session.send('Runtime.runIfWaitingForDebugger')
      target.session.send('Target.setAutoAttach', AUTO_ATTACH)
      if (!waitsForGate(targetInfo) && !isWorkerOfNobody(targetInfo))
        target.session.send('Runtime.runIfWaitingForDebugger')
    })
    session.on('Target.detachedFromTarget', ({ sessionId }) => ends.get(sessionId)?.())
  }

  watch(protocol.browser)
}
