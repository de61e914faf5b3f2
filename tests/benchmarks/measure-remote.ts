/*
 * Compares typing and connecting in the application with plain ssh, both against one test host
 * whose line can be slowed. The page notes when keys, echoes and new pictures occur, and the
 * functions here type the keys and collect those times. Echoes are measured on a quiet line first,
 * then beside a flood of output at falling bandwidth, and logins come last. The host's line is
 * shared state: a delay or bandwidth set on it holds for everything that follows until it is
 * changed.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { setTimeout as sleep } from 'node:timers/promises'
import { startApp } from '../driver'
import { connectedWindow } from '../driver/connected-window'
import type { DrivenWindow } from '../driver/driven-window'
import { type SSHHost, startSSHHost } from '../remote/ssh-host'
import { savedMachinesIn, showServer, withServers } from '../remote/with-servers'
import { medianOf, openHiddenTerminal, report, sshOptions, timed, times } from './remote-figures'

const LETTERS = 'abcdefghijklmnopqrstuvwxyz0123456789'
const LOGINS = 5
/** Fills a screen with a new colour for every letter, which makes frames as large as they can be. */
const FLOOD = `awk 'BEGIN { for (;;) printf "\\033[3%dm%c", rand() * 8, 33 + rand() * 90 }'\n`

export async function measureRemote(program: string): Promise<void> {
  const host = await startSSHHost()
  host.installService()
  const app = await startApp(withServers([host], { program }))
  try {
    const window = await connectedWindow(app)
    await showServer(window)
    await openRemoteTerminal(window)
    await openHiddenTerminal(window)
    // The delay starts only after the application is connected and both terminals are open, so
    // setting up does not wait for it.
    host.line.roundTripMs = 80

    const plainEcho = await echoOfPlainSSH(host)
    // `JSON.stringify` turns the text into a literal for the script, so control characters and
    // line ends arrive as typed.
    const typeHidden = (text: string) => window.evaluate<number>(`typeHidden(${JSON.stringify(text)})`)
    const pageEcho = await medianOf(LETTERS.length, index =>
      sleep(100).then(() => typeHidden(LETTERS[index]!)),
    )
    const quiet = await typeLetters(window)
    report('echo of plain ssh', plainEcho)
    report('echo in the page', pageEcho, later(pageEcho, plainEcho))
    report('echo of a real key in a drawn pane', quiet.echoMs, later(quiet.echoMs, plainEcho))
    report('predicted letter drawn', quiet.drawnMs)
    // `\x15` is Ctrl+U, which clears the letters typed for the page's echo. Otherwise they would
    // stand before the command. The flood runs in the hidden terminal while the letters go to the
    // drawn one.
    await typeHidden(`\x15${FLOOD}`)
    for (const bitsPerSecond of [Number.POSITIVE_INFINITY, 10e6, 1e6]) {
      host.line.bitsPerSecond = bitsPerSecond
      const { echoMs } = await typeLetters(window)
      report(`echo beside a flood, ${bitsPerSecond / 1e6} Mbit/s`, echoMs, later(echoMs, quiet.echoMs))
    }
    // `\x03` is Ctrl+C. The flood has to end here, or it would share the line with plain ssh. The
    // bandwidth stays at the last value of the loop, 1 Mbit/s, so the next figure compares with
    // that row.
    await typeHidden('\x03')
    const plainFlood = await echoInFloodOfPlainSSH(host)
    report('the same in plain ssh', plainFlood, later(plainFlood, plainEcho))
    host.line.bitsPerSecond = Number.POSITIVE_INFINITY

    // The command `true` ends at once, so the time until `close` is that of logging in and leaving
    // again.
    const login = await medianOf(LOGINS, () => timed(() => once(plainSSH(host, 'true'), 'close')))
    const connect = await medianOf(LOGINS, () => connectAgain(window, host, app.home))
    report('login of plain ssh', login)
    report('second connect', connect, times(connect, login))
  } finally {
    await app.stop()
    await host.stop()
  }
}

/**
 * Opens the drawn terminal and puts listeners into its page. Each key press makes a new `lastKey`
 * record, and `??=` keeps only its first echo and first new picture. A picture is a sum over the
 * pixels of the canvas's top left 600 by 60, so what changes elsewhere is not noticed. The canvas
 * is read in a microtask after drawing, once for several draw calls, and only while
 * `watchesCanvas` is set.
 */
async function openRemoteTerminal(window: DrivenWindow): Promise<void> {
  await window.click('.rail-nav-item', 'New terminal')
  await window.waitFor('.terminal-native-input:focus')
  // Notes how long after a key its echo arrives, and when the canvas first shows something new.
  await window.evaluate(`quilfen.getSnapshot().then(({ temporaryTabs: [{ panes: [pane] }] }) => {
    let key, shown
    addEventListener('keydown', ({ timeStamp }) => {
      key = globalThis.lastKey = { at: timeStamp }
    }, true)
    quilfen.onServiceEvent(({ paneId, rowPatches }) => {
      if (key && paneId === pane.id && rowPatches?.length) key.echoMs ??= performance.now() - key.at
    })
    const row = new OffscreenCanvas(600, 60).getContext('2d', { willReadFrequently: true })
    const { drawArrays } = WebGL2RenderingContext.prototype
    let isLooking = false
    WebGL2RenderingContext.prototype.drawArrays = function (...words) {
      drawArrays.apply(this, words)
      if (isLooking || !globalThis.watchesCanvas) return
      isLooking = true
      queueMicrotask(() => {
        const now = performance.now()
        row.drawImage(this.canvas, 0, 0)
        const picture = row.getImageData(0, 0, 600, 60).data.reduce((sum, value) => (sum * 31 + value) | 0)
        if (key && picture !== shown) key.drawnMs ??= now - key.at
        shown = picture
        isLooking = false
      })
    }
  })`)
}

/**
 * Types all the letters twice, once for each figure, because watching the canvas would falsify the
 * echo.
 */
async function typeLetters(window: DrivenWindow): Promise<{ echoMs: number; drawnMs: number }> {
  const measure = async (figure: 'echoMs' | 'drawnMs') => {
    // Reading the canvas back would delay the echo.
    await window.evaluate(`globalThis.watchesCanvas = ${figure === 'drawnMs'}`)
    // Ctrl+U empties the input line, so each pass starts from the same place on the screen. The
    // second of waiting lets that settle.
    await window.press('Control+KeyU')
    await sleep(1000)
    return medianOf(LETTERS.length, async index => {
      await window.type(LETTERS[index]!)
      await sleep(200)
      await window.waitUntil('lastKey.echoMs')
      // A letter that was not drawn within the wait counts as the slowest possible instead of
      // being left out. The median stays useful as long as fewer than half are missing.
      return window.evaluate<number>(`lastKey.${figure} ?? Number.MAX_VALUE`)
    })
  }
  // The properties are evaluated in this order, so the echo pass comes last and leaves the
  // watching of the canvas switched off.
  return { drawnMs: await measure('drawnMs'), echoMs: await measure('echoMs') }
}

/** A further profile of the same host has no open connection to use. */
function connectAgain(window: DrivenWindow, host: SSHHost, home: string): Promise<number> {
  // The profile is saved before the clock starts, so the figure holds the connecting alone.
  const { profiles, overrides } = savedMachinesIn(home)
  const profile = host.profile()
  profiles.save(profile)
  overrides.save(host.override(profile))
  return timed(() => window.evaluate(`quilfen.connectRemote('${profile.connectionId}')`))
}

async function echoOfPlainSSH(host: SSHHost): Promise<number> {
  // An ordinary account's sshd cannot give a terminal away, so the session makes its own.
  const ssh = plainSSH(host, 'exec script -qc bash /dev/null')
  // The first output shows that the shell has started. The second after it lets the rest of the
  // prompt pass, which would otherwise be taken for the echo of the first letter.
  await once(ssh.stdout, 'data')
  await sleep(1000)
  const echoMs = await medianOf(LETTERS.length, async index => {
    await sleep(100)
    // The listener is set before the letter is written, as the array is evaluated in order. The
    // next output of any kind counts as the echo, which holds only while the terminal is quiet.
    return timed(() => Promise.all([once(ssh.stdout, 'data'), ssh.stdin.write(LETTERS[index]!)]))
  })
  ssh.kill()
  return echoMs
}

/** It has one terminal, where the terminal itself echoes what is typed beside the flood. */
async function echoInFloodOfPlainSSH(host: SSHHost): Promise<number> {
  const ssh = plainSSH(host, 'exec script -qc bash /dev/null')
  // Decoding in the stream keeps a letter whole when its two bytes arrive in different chunks.
  const output = ssh.stdout.setEncoding('utf8')
  await once(output, 'data')
  ssh.stdin.write(FLOOD)
  await sleep(3000)
  const echoMs = await medianOf(3, index => {
    // The flood prints only characters 33 to 122, so these letters can come only from the echo.
    // One of them is looked for in each chunk until it appears.
    const letter = 'äöü'[index]!
    return timed(async () => {
      ssh.stdin.write(letter)
      for (let text = ''; !text.includes(letter); ) [text] = await once(output, 'data')
    })
  })
  ssh.kill()
  return echoMs
}

function plainSSH(host: SSHHost, command: string) {
  // With an empty environment ssh finds no agent of the user, so it logs in with the key from the
  // options.
  return spawn('/usr/bin/ssh', [...sshOptions(host), `${host.user}@127.0.0.1`, command], {
    env: {},
  })
}

/**
 * An echo of 95.2 ms against 83 ms gives `12.2 ms later`. A faster value gives a negative number.
 */
function later(value: number, base: number): string {
  return `${(value - base).toFixed(1)} ms later`
}
