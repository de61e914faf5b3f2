import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, test, vi } from 'vitest'
import type { SiteGrant } from '../../shell/browser-page'
import { BrowserPermissionStore } from './browser-permission-store'
import type { BrowserView } from './browser-view'
import { SitePermissions } from './site-permissions'

const folder = mkdtempSync(join(tmpdir(), 'permissions-'))
afterAll(() => rmSync(folder, { recursive: true }))

const SITE = 'http://localhost:4000'

/**
 * Has just the members that SitePermissions reads. A remote page counts as the machine's own
 * unless told otherwise.
 */
function standInView(id: string, isRemote: boolean, isMachinesOwn = isRemote) {
  const rules = vi.fn<(rules: { grants: SiteGrant[] }) => void>()
  const view = {
    id,
    serviceId: 'service',
    isRemote,
    shownURL: `${SITE}/`,
    isMachinesOwn: () => isMachinesOwn,
    requested: new Set(),
    page: { rules },
    reload: vi.fn(),
  }
  // Reads the latest push and leaves out origins with no rights. A view has to be configured
  // first, or there is no call to read.
  const granted = () => rules.mock.lastCall![0].grants.filter(({ allow }) => allow.length > 0)
  return { view: view as unknown as BrowserView, reload: view.reload, granted }
}

test('a page of a machine and one of this computer at the same address have rights of their own', () => {
  const path = join(folder, 'grants.json')
  const permissions = new SitePermissions(new BrowserPermissionStore(path))
  const here = standInView('here', false)
  const there = standInView('there', true)
  for (const { view } of [here, there]) permissions.configureBrowserPermissions(view)

  expect(permissions.setBrowserPermission(there.view, `${SITE}/`, 'camera', true)).toBe(true)
  expect(there.granted()).toEqual([{ origin: SITE, allow: ['camera'] }])
  expect(here.granted()).toEqual([])
  // Only the page whose scope changed reloads, although both were given their grants again.
  expect([there.reload, here.reload].map(({ mock }) => mock.calls.length)).toEqual([1, 0])

  permissions.setBrowserPermission(here.view, `${SITE}/`, 'location', true)
  expect(here.granted()).toEqual([{ origin: SITE, allow: ['location'] }])
  expect(there.granted()).toEqual([{ origin: SITE, allow: ['camera'] }])
  // No window's number is in there, so the grants are found again after a restart.
  expect(JSON.parse(readFileSync(path, 'utf8'))).toEqual([
    [JSON.stringify(['service/there', SITE]), ['camera']],
    [JSON.stringify([SITE]), ['location']],
  ])

  // The user's program has ended, and a route of a machine has taken its port.
  Object.assign(here.view, { isMachinesOwn: () => true })
  // The view now counts as the machine's own, so its scope is no longer the one under which
  // location was granted. Its old grants stay in force until this call pushes new ones.
  permissions.followRoutes()
  expect(here.granted()).toEqual([])
})

test('what a site may do on this computer, the agents of another machine cannot have it do there', () => {
  const permissions = new SitePermissions(new BrowserPermissionStore(join(folder, 'shared.json')))
  const here = standInView('here', false)
  // Remote, but at an address that is not the machine's own: the scope is then the service and the
  // origin, without the view's id.
  const there = standInView('there', true, false)
  const beside = standInView('beside', true, false)
  for (const { view } of [here, there, beside]) permissions.configureBrowserPermissions(view)

  permissions.setBrowserPermission(here.view, `${SITE}/`, 'microphone', true)
  expect([here, there].map(({ granted }) => granted().length)).toEqual([1, 0])
  permissions.setBrowserPermission(there.view, `${SITE}/`, 'camera', true)
  // The camera was granted through one remote page and reaches the other, as both have the same
  // service. The page of this computer keeps just its microphone.
  expect([here, there, beside].map(({ granted }) => granted()[0]?.allow)).toEqual([
    ['microphone'],
    ['camera'],
    ['camera'],
  ])
})

// The third text names the very scope of the page below, so only the unknown right stands between
// it and a grant.
test.each([
  ['damaged', '[["["http'],
  ['of another kind', '{"camera":true}'],
  ['with unknown rights', `[${JSON.stringify([JSON.stringify([SITE]), ['everything']])}]`],
])('a file that is %s grants nothing', (_, text) => {
  const path = join(folder, 'odd.json')
  writeFileSync(path, text)
  const permissions = new SitePermissions(new BrowserPermissionStore(path))
  const { view, granted } = standInView('here', false)
  permissions.configureBrowserPermissions(view)
  // Configuring the view must not throw either, whatever the file holds.
  expect(granted()).toEqual([])
})
