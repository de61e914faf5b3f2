/*
 * Checks which hosts are routed to the remote machine and under which name it is asked for them.
 */
import { expect, test } from 'vitest'
import { routableRemoteHost, shouldRouteRemoteURL } from './remote-address'

test('the addresses of a machine itself are told from others, and keep their family', () => {
  // Left is the host as a page may write it, right the one the machine is asked for.
  const hosts = {
    LOCALHOST: 'localhost',
    'localhost.': 'localhost',
    'app.localhost': 'localhost',
    '0.0.0.0': '127.0.0.1',
    '127.0.0.2': '127.0.0.2',
    '[::]': '::1',
    '[::1]': '::1',
    '[::ffff:7f00:1]': '::ffff:7f00:1',
    '::ffff:127.0.0.1': '::ffff:127.0.0.1',
  }
  for (const [host, asked] of Object.entries(hosts)) {
    expect([host, routableRemoteHost(host), shouldRouteRemoteURL(host, true)]).toEqual([host, asked, true])
  }
  // `127.example` and `0.pool.test` only begin like loopback addresses, and `::ffff:808:808` is
  // 8.8.8.8.
  const others = ['intranet.test', 'mylocalhost', '127.example', '0.pool.test', '[::2]', '[::ffff:808:808]']
  // The application delivers previews of the machine's files itself.
  for (const host of [...others, `${'a1'.repeat(16)}.localhost`]) {
    expect([host, shouldRouteRemoteURL(host, true)]).toEqual([host, false])
  }
  // The longest host allowed has 253 characters.
  for (const host of ['', 'a b', 'a'.repeat(254)]) {
    expect(() => routableRemoteHost(host)).toThrow('Detected URL host is not routable.')
  }
})
