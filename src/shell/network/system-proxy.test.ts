import { expect, test } from 'vitest'
import { environmentProxies, gnomeProxies, isException, macProxies } from './system-proxy'

test('the proxies of each system are found where it names them', () => {
  expect(
    environmentProxies({ https_proxy: 'http://me:p%40ss@proxy:3128', NO_PROXY: 'localhost, .example.org' }),
  ).toEqual({
    http: undefined,
    https: { type: 'http', host: 'proxy', port: 3128, login: 'me:p@ss' },
    direct: ['localhost', '.example.org'],
  })
  const gnome = `org.gnome.system.proxy ignore-hosts ['localhost', '127.0.0.0/8']
org.gnome.system.proxy mode 'manual'
org.gnome.system.proxy.http host 'proxy.example'
org.gnome.system.proxy.http port 8080
org.gnome.system.proxy.https host ''
org.gnome.system.proxy.https port 0
org.gnome.system.proxy.socks host 'socks.example'
org.gnome.system.proxy.socks port 1080`
  expect(gnomeProxies(gnome)).toEqual({
    http: { type: 'http', host: 'proxy.example', port: 8080 },
    https: { type: 'socks', host: 'socks.example', port: 1080 },
    direct: ['localhost', '127.0.0.0/8'],
  })
  expect(gnomeProxies(gnome.replace('manual', 'none'))).toEqual({ direct: [] })
  const mac = `<dictionary> {
  ExceptionsList : <array> {
    0 : *.local
    1 : 169.254/16
  }
  HTTPSEnable : 1
  HTTPSPort : 443
  HTTPSProxy : proxy.example
  HTTPEnable : 0
}`
  expect(macProxies(mac)).toEqual({
    http: undefined,
    https: { type: 'http', host: 'proxy.example', port: 443 },
    direct: ['*.local', '169.254/16'],
  })
})

test('exceptions from a proxy are names with all below them, and networks', () => {
  const cases = [
    ['example.org', 'www.example.org', true],
    ['*.local', 'printer.local', true],
    ['example.org', 'myexample.org', false],
    ['10.0.0.0/8', '10.1.2.3', true],
    ['10.0.0.0/8', '11.1.2.3', false],
    ['192.168/16', '192.168.7.7', true],
    ['fd00::/8', 'fd12::1', true],
    ['fd00::/8', '10.1.2.3', false],
    ['10.0.0.0/8', 'host.test', false],
    ['10.0.0.0/99', '10.1.2.3', false],
  ] as const
  for (const [exception, host, isDirect] of cases) {
    expect([exception, host, isException(host, exception)]).toEqual([exception, host, isDirect])
  }
})
