import { expect, test } from 'vitest'
import { isLoopbackLikeHost, routableRemoteHost } from './remote-address'

test('the addresses of a machine itself are told from others, and keep their family', () => {
  const hosts = ['LOCALHOST', '0.0.0.0', '[::]', '[::1]', '127.0.0.2', 'localhost.', 'intranet.test']
  expect(hosts.map(host => [routableRemoteHost(host), isLoopbackLikeHost(host)])).toEqual([
    ['localhost', true],
    ['127.0.0.1', true],
    ['::1', true],
    ['::1', true],
    ['127.0.0.2', false],
    ['localhost.', false],
    ['intranet.test', false],
  ])
  for (const host of ['', 'a b', 'a'.repeat(254)]) {
    expect(() => routableRemoteHost(host)).toThrow('Detected URL host is not routable.')
  }
})
