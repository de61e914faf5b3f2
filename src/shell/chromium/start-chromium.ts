import { type ChildProcess, spawn } from 'node:child_process'
import { existsSync, mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Readable, Writable } from 'node:stream'
import { temporaryFolder } from '../../infrastructure/temporary-folder'
import { MEDIA_HOST, MEDIA_SITES } from '../media-host'
import type { MediaServer } from '../window/media-server'
import { connectPipes } from './connect-pipes'
import { findChromium } from './find-chromium'
import { adaptPreferences, forgetFormerComputer, profileFolder } from './profile'
import type { Protocol } from './protocol'
import { PAGE_HOST } from './web-app'

export interface ChromiumProcess {
  readonly protocol: Protocol
  /** Resolves when the process has ended, with its last words. */
  readonly ended: Promise<string>
  /** Whether it has ended by a fault of its own. */
  hasFailed(): boolean
  kill(): void
}

const ENABLED_FEATURES = [
  'IsolatedWebApps',
  'IsolatedWebAppDevMode',
  'ControlledFrame',
  'UnframedIwa',
  // Tells pages when their window is moved.
  'DesktopPWAsAdditionalWindowingControlsOnMove',
  // Fields for a time are written in the language of the page, not in Chromium's own.
  'LangAttributeAwareFormControlUI',
  // Video calls go past the proxy. With this, only who has the right reaches the loopback of this computer.
  'LocalNetworkAccessChecksWebRTC:LocalNetworkAccessChecksWebRTCLoopbackOnly/true',
]

const DISABLED_FEATURES = [
  'IsolatedWebAppsWindowOpenPermissionServiceNotification',
  'NetworkTimeServiceQuerying',
  // A process in reserve for the next site, made while the window itself is still coming up.
  'SpareRendererForSitePerProcess',
  // Sites would open its dialog over the whole window.
  'MediaRouter',
  // Chromium cannot hold a frame up whose markup stands in its page ("srcdoc"). In a process of its own, one in a sandbox
  // would begin before our scripts are there, and could end Chromium with a question.
  'IsolateSandboxedIframes',
  // Chromium ends when a site in a pane asks for one.
  'WebIdentityDigitalCredentials',
  'WebIdentityDigitalCredentialsCreation',
]

const FLAGS = [
  '--remote-debugging-pipe',
  // Through that pipe, Chromium would tell every site that a program acts there, and many refuse that or ask for proof.
  '--disable-blink-features=AutomationControlled',
  '--no-startup-window',
  '--no-first-run',
  '--no-default-browser-check',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-sync',
  '--password-store=basic',
  `--enable-features=${ENABLED_FEATURES.join()}`,
  `--disable-features=${DISABLED_FEATURES.join()}`,
  // At every start Chromium would ask its maker for signed-in accounts and for updates of its parts.
  '--gaia-url=http://127.0.0.1:1',
  '--component-updater=url-source=http://127.0.0.1:1',
  // Beyond it, every further terminal takes the drawing context of an older one. A hundred can stand side by side.
  '--max-active-webgl-contexts=128',
  // Terminals get their drawing contexts back, however often a driver fails.
  '--disable-domain-blocking-for-3d-apis',
  // Letters in many colours do not fit into the usual 2 MB, and would be made anew for every picture.
  '--skia-font-cache-limit-mb=16',
  '--disable-background-timer-throttling',
  '--disable-renderer-backgrounding',
  '--disable-backgrounding-occluded-windows',
  // Until a new page has been drawn, no document would get a key, and Chromium closes the window for some that nobody gets.
  '--allow-pre-commit-input',
]

/** Where Linux has them: its own drivers, NVIDIA's, and what Windows lends to the Linux inside it. */
const GRAPHICS_CARDS = ['/dev/dri', '/dev/nvidiactl', '/dev/dxg']

const DESKTOP_TOOLS = [
  'update-desktop-database',
  'xdg-desktop-menu',
  'xdg-email',
  'xdg-icon-resource',
  'xdg-open',
]

/** Flags for tests and for looking into the running application, such as "--remote-debugging-port=9222". */
const EXTRA_FLAGS = 'QUILLFEN_CHROMIUM_FLAGS'

let isThemeDark = false

/** Chromium takes its theme for the system's scheme where the desktop does not tell that. */
export function hasDarkTheme(): boolean {
  return isThemeDark
}

export interface ChromiumSettings {
  pageServerPort: number
  proxyPort: number
  media: MediaServer
  scheme: string
}

export function startChromium({
  pageServerPort,
  proxyPort,
  media,
  scheme,
}: ChromiumSettings): ChromiumProcess {
  const extraFlags = (process.env[EXTRA_FLAGS] ?? '').split(/\s+/).filter(Boolean)
  const flags = [
    ...FLAGS,
    ...drawingFlags(extraFlags.some(flag => flag.startsWith('--headless'))),
    `--user-data-dir=${profileFolder()}`,
    `--host-resolver-rules=MAP ${PAGE_HOST}:80 127.0.0.1:${pageServerPort},MAP ${MEDIA_HOST}:443 127.0.0.1:${media.port},MAP *${MEDIA_SITES}:443 127.0.0.1:${media.port}`,
    `--ignore-certificate-errors-spki-list=${media.keyHash}`,
    // Development servers sign their own.
    '--allow-insecure-localhost',
    `--proxy-server=http://127.0.0.1:${proxyPort}`,
    // Where the proxy is says nothing about where a site comes from. What is stored may have come from an earlier port.
    '--ip-address-space-overrides=127.0.0.0/8=public',
    // The proxy alone knows which site asks for an address of this computer. Windows load their own without it.
    `--proxy-bypass-list=<-loopback>;${PAGE_HOST}:80;${MEDIA_HOST}:443;*${MEDIA_SITES}:443`,
    // A Mac asks for the user's password when another build of Chromium wants the key of the former one.
    ...(process.platform === 'darwin' ? ['--use-mock-keychain'] : []),
    // Chromium's sandbox refuses to work for root.
    ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
    ...extraFlags,
  ]
  forgetFormerComputer()
  adaptPreferences()
  isThemeDark = process.platform === 'linux' && scheme === 'dark'
  const child = spawn(findChromium(), flags, {
    // A group of its own: Control+C in the terminal that started the application must not end Chromium first.
    detached: true,
    stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'],
    env: {
      ...process.env,
      ...utf8Locale(),
      // What a window shows until its page is there; a white one would dazzle.
      ...(isThemeDark ? { GTK_THEME: 'Adwaita:dark' } : {}),
      PATH: pathWithoutDesktopTools(),
      // The input method of most Linux desktops. While it looks at a key, Chromium would go on, and tell of that key twice.
      IBUS_ENABLE_SYNC_MODE: '1',
      TMPDIR: temporaryFolder(),
    },
  })
  const [, , errors, toBrowser, fromBrowser] = child.stdio
  const protocol = connectPipes(toBrowser as Writable, fromBrowser as Readable)
  return {
    protocol,
    ended: untilEnded(child, errors as Readable).then(lastWords => {
      protocol.end()
      return lastWords
    }),
    // Asked to end by a signal, it leaves with status 0.
    hasFailed: () => child.exitCode !== 0 && !/^SIG(HUP|INT|KILL|TERM)$/.test(child.signalCode ?? ''),
    kill: () => child.kill('SIGKILL'),
  }
}

function drawingFlags(headless: boolean): string[] {
  if (process.platform !== 'linux') return []
  if (headless) return ['--enable-unsafe-swiftshader']
  return GRAPHICS_CARDS.some(existsSync)
    ? // For a card without a driver the system's own OpenGL draws three times as fast as Chromium's software renderer.
      ['--use-gl=angle', '--use-angle=gl', '--ignore-gpu-blocklist']
    : // Windows come up sooner, and take less memory, without any OpenGL. Only sites that want WebGL get the renderer.
      ['--disable-gpu', '--enable-unsafe-swiftshader']
}

/** Without a UTF-8 locale Chromium loses dropped files whose names have other than ASCII letters. */
function utf8Locale(): Record<string, string> {
  const { LC_ALL, LC_CTYPE, LANG } = process.env
  return /utf-?8/i.test(LC_ALL || LC_CTYPE || LANG || '') ? {} : { LC_ALL: 'C.UTF-8' }
}

/**
 * Chromium writes a launcher into the user's start menu that would open the pages without the core, and starts the mail
 * program for any site that wants it. Empty stand-ins for the tools it calls prevent that.
 */
function pathWithoutDesktopTools(): string {
  const folder = join(profileFolder(), 'no-desktop')
  mkdirSync(folder, { recursive: true })
  for (const tool of DESKTOP_TOOLS) {
    writeFileSync(join(folder, tool), '#!/bin/sh\n', { mode: 0o755 })
  }
  return `${folder}:${process.env.PATH}`
}

function untilEnded(child: ChildProcess, errors: Readable): Promise<string> {
  let lastWords = ''
  errors.on('data', (data: Buffer) => {
    lastWords = (lastWords + data.toString()).slice(-2000)
  })
  return new Promise(resolve => {
    child.on('error', error => resolve(error.message))
    // Each line begins with its process, its time and its place in the source.
    child.on('exit', () => resolve(lastWords.trim().replace(/^\[.*?\] /gm, '')))
  })
}
