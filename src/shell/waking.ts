import { spawn } from 'node:child_process'
import type { Off } from './subscription'

const CHECK_MS = 2000
const LATE_MS = 5000

/** Tells when the computer has slept or the screen has been unlocked, until the returned function is called. */
export function watchWaking(listener: (event: 'resumed' | 'unlocked') => void): Off {
  const stopClock = watchSleep(() => listener('resumed'))
  const stopScreen = watchScreenLock(() => listener('unlocked'))
  return () => {
    stopClock()
    stopScreen()
  }
}

/**
 * The steady clock stands still while the computer sleeps, the clock on the wall does not. On a Mac both run on, and a
 * late check has to do, though a busy machine makes it late, too.
 */
function watchSleep(resumed: () => void): Off {
  const isMac = process.platform === 'darwin'
  const longestMs = isMac ? CHECK_MS + LATE_MS : CHECK_MS
  const time = () => Date.now() - (isMac ? 0 : performance.now())
  let last = time()
  const timer = setInterval(() => {
    const now = time()
    if (now - last > longestMs) resumed()
    last = now
  }, CHECK_MS)
  timer.unref()
  return () => clearInterval(timer)
}

/** The screen savers of all usual desktops send the same signal. Without a session bus there is nothing to hear. */
function watchScreenLock(unlocked: () => void): Off {
  if (process.platform !== 'linux' || !process.env.DBUS_SESSION_BUS_ADDRESS) return () => {}
  // The end of its input, which comes with the end of this process, ends the monitor.
  const monitor = spawn(
    'sh',
    ['-c', `dbus-monitor --session "type='signal',member='ActiveChanged'" & cat; kill $!`],
    {
      stdio: ['pipe', 'pipe', 'ignore'],
    },
  )
  monitor.stdout.on('data', (text: Buffer) => {
    if (text.includes('boolean false')) unlocked()
  })
  return () => monitor.stdin.end()
}
