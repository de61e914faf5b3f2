/*
 * A script stands in for dns-sd and answers both kinds of call, browsing and lookup. The tests
 * check which browse lines lead to a service, and what becomes of a browser that is silent or
 * missing.
 */
import { expect, test } from 'vitest'
import { writeScript } from '../testing/write-script'
import { discoverByDnsSd } from './dns-sd'

const serviceId = '0b54cafe-0000-4000-a000-000000000000'
/** These programs end by themselves, long before. */
const TIMEOUT_MS = 60_000

test('each instance that is added and answers completely is found once on each interface', async () => {
  // With `-B` the script lists instances. Otherwise it answers a lookup, where `$2` is the name,
  // `$3` the type and `$4` the domain. `incomplete` gets no protocolMajor and so must drop out.
  const program = writeScript(`
if [ "$1" = -B ]; then cat <<END
Browsing for _quilfen-ssh._tcp.local.
Timestamp     A/R    Flags  if Domain               Service Type         Instance Name
14:39:57.995  Add        3   4 local.               _quilfen-ssh._tcp.   Build box
14:39:57.996  Add        2   4 local.               _quilfen-ssh._tcp.   Build box
 9:39:57.997  7  Add  2  local.  _quilfen-ssh._tcp.  Build box
14:39:57.998  Rmv        0   4 local.               _quilfen-ssh._tcp.   gone
14:39:57.999  Add        2   4 local.               _ssh._tcp.           stranger
14:39:58.000  Add        2   4 local.               _quilfen-ssh._tcp.   incomplete
END
else
  echo "14:39:59.001  $2.$3.$4 can be reached at build.local.:2222 (interface 4)"
  echo " serviceID=${serviceId} $([ "$2" = incomplete ] || echo protocolMajor=2)"
fi`)
  const service = {
    domain: 'local.',
    name: 'Build box',
    hostname: 'build.local',
    port: 2222,
    serviceId,
    protocolMajor: 2,
  }
  // The two lines for interface 4 become one service. Interface 7 comes from the browse line,
  // since each lookup here answers with interface 4.
  expect(await discoverByDnsSd(TIMEOUT_MS, program)).toEqual([
    { ...service, interface: 4 },
    { ...service, interface: 7 },
  ])
})

test('a silent browser is ended and gives nothing, and a missing one fails', async () => {
  // `exec` matters: a sleep started as a child of the shell would survive the kill and hold the
  // output open.
  expect(await discoverByDnsSd(50, writeScript('exec sleep 100'))).toEqual([])
  await expect(discoverByDnsSd(TIMEOUT_MS, '/nowhere/dns-sd')).rejects.toThrow('ENOENT')
})
