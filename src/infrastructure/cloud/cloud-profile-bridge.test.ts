/*
 * Small shell scripts play the cloud profile helper here, so the bridge is tested with real
 * processes, pipes, signals and exit codes. The first tests fix how each kind of ending becomes an
 * error message, then come the limits of output and time. The last test covers the search for the
 * helper, with another script in the place of codesign.
 */
import { readFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { writeScript } from '../testing/write-script'
import { CloudProfileBridge, cloudProfileBridge } from './cloud-profile-bridge'
import { verifyHelperSignature } from './helper-signature'

/**
 * The script takes in the request line before it does anything else, so a quick exit is not
 * mistaken for a request that could not be written.
 */
const helper = (script: string) => new CloudProfileBridge(writeScript(`read -r request\n${script}`))
const STATUS = `printf '{"status":"fine"}'`
/**
 * The status text is 17 bytes long, and spaces after it fill up to the wanted size. JSON allows
 * such spaces, so a reply of exactly 4 MiB still parses.
 */
const padded = (bytes: number) => `${STATUS}; head -c ${bytes - 17} /dev/zero | tr '\\0' ' '`

test.each([
  ['exit 1', 'Cloud profile helper exited with status 1.'],
  ['echo " No account. " >&2; exit 1', 'No account.'],
  ['kill $$', 'Cloud profile helper terminated by SIGTERM.'],
  ['true', 'Cloud profile helper returned invalid JSON.'],
  ['echo null', 'Cloud profile helper response is invalid.'],
  ['echo {}', 'Cloud profile helper account status is invalid.'],
])('a helper that does "%s" fails with: %s', async (script, message) => {
  await expect(helper(script).accountStatus()).rejects.toThrow(new Error(message))
})

// The million bytes on standard error exceed the 64 KiB that are kept. They must still be drained,
// or the helper would block before it prints its answer.
test('4 MiB of output are read, beside any amount of error output', async () => {
  expect(await helper(`head -c 1000000 /dev/zero >&2; ${padded(4 * 2 ** 20)}`).accountStatus()).toBe('fine')
})

test('a helper that prints one byte more is killed', async () => {
  // `exec` lets sleep take over the shell's process id, so the number in the file is that of the
  // process to be killed.
  const path = writeScript(`read -r request; echo $$ > "$0.pid"; ${padded(4 * 2 ** 20 + 1)}; exec sleep 100`)
  await expect(new CloudProfileBridge(path).accountStatus()).rejects.toThrow(
    'Cloud profile helper output exceeded its limit.',
  )
  const pid = Number(readFileSync(`${path}.pid`, 'utf8'))
  // Signal 0 only asks whether the process exists. The error can arrive before the killed process
  // has gone, hence the waiting.
  await vi.waitFor(() => expect(() => process.kill(pid, 0)).toThrow('ESRCH'))
})

test('a helper that never answers is given up', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  // The timeout is set before the first await inside `pull`, so the clock can be moved on as soon
  // as the call returns.
  const asking = helper('exec sleep 100').pull()
  vi.advanceTimersByTime(15_000)
  await expect(asking).rejects.toThrow('Cloud profile helper timed out.')
})

// An exit status outranks the broken pipe. In the second row the helper closes its input and lives
// on until it is killed, which leaves no status, so the write error is reported. The secret of 2
// MiB is too big for a pipe to swallow unread.
test.each([
  ['exit 1', 'exited with status 1.'],
  ['exec sleep 100 <&-', 'request failed: write EPIPE'],
])('a helper that does "%s" without reading its request has %s', async (script, message) => {
  const bridge = new CloudProfileBridge(writeScript(script))
  await expect(bridge.saveCredential('id', 'keychain-key', 'x'.repeat(2 ** 21))).rejects.toThrow(message)
})

test('only a file at an absolute path is a helper, and only with the right signature', async () => {
  const identity = ['Identifier=quilfen.cloud-profile-helper', 'TeamIdentifier=TEAM1']
  const signed = [...identity, 'Authority=Developer ID Application: Example']
  const find = (path: string, details = signed) => {
    vi.stubEnv('QUILFEN_CLOUD_HELPER_PATH', path)
    const codesign = writeScript(`printf '${details.join('\\n')}' >&2`)
    return cloudProfileBridge('/nowhere', found => verifyHelperSignature(found, 'TEAM1', codesign))
  }
  onTestFinished(() => void vi.unstubAllEnvs())
  const path = writeScript('')

  expect(await find(path)).toBeInstanceOf(CloudProfileBridge)
  // A relative path, a folder and a missing file. Each ends in undefined, not in an error.
  for (const other of ['package.json', dirname(path), `${path}.gone`])
    expect(await find(other)).toBeUndefined()
  // Its identifier begins with the right one and goes on with `.evil`, so a mere search for the
  // text would accept it.
  const lookalike = signed.map(line => line.replace('helper', 'helper.evil'))
  for (const details of [identity, [...signed, 'Signature=adhoc'], lookalike]) {
    await expect(find(path, details)).rejects.toThrow('is not signed with the required product identity.')
  }
})
