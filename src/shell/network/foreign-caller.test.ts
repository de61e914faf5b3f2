/*
 * Runs a table of request headers through the function and compares whom it names as the caller.
 * An origin stands for a site that can be told, an empty string for a caller that hides where it
 * is, and undefined for a call that counts as nobody's intrusion.
 */
import type { IncomingHttpHeaders } from 'node:http'
import { expect, test } from 'vitest'
import { foreignCaller } from './foreign-caller'

const SITE = 'https://site.test'
/**
 * 32 characters before the ending. With "x.y." in front, all but the last two labels are cut off
 * before the token is looked for.
 */
const PREVIEW = `${'a1'.repeat(16)}.localhost`
/**
 * Names no origin or referer, so alone it gives the empty string. Keys written after it in a case
 * replace its own, as "document" does for the sign-in.
 */
const crossSite = { 'sec-fetch-site': 'cross-site', 'sec-fetch-dest': 'empty' }

/**
 * Title, method, headers, expected caller. The method decides nothing here, since only the headers
 * are read.
 */
const cases: [string, string, IncomingHttpHeaders, string | undefined][] = [
  ['a site sends something', 'POST', { ...crossSite, origin: SITE }, SITE],
  ['a site shows a picture', 'GET', { ...crossSite, referer: `${SITE}/page` }, SITE],
  ['a site in a sandbox reads something', 'GET', { ...crossSite, origin: 'null' }, ''],
  ['a site connects', 'GET', { origin: SITE, upgrade: 'websocket' }, SITE],
  ['a site sends a form to a name', 'POST', { origin: SITE, 'upgrade-insecure-requests': '1' }, SITE],
  ['a site sends something to a name, and hides', 'POST', { origin: 'null' }, ''],
  ['a sign-in leads back', 'POST', { ...crossSite, origin: SITE, 'sec-fetch-dest': 'document' }, undefined],
  ['the user types an address', 'GET', { 'sec-fetch-site': 'none' }, undefined],
  ['a program calls itself', 'POST', { origin: 'null', 'sec-fetch-site': 'same-origin' }, undefined],
  ['one program calls another', 'POST', { ...crossSite, origin: 'http://home.test:3000' }, undefined],
  ['something that hides where it is loads a script', 'GET', crossSite, ''],
  [
    'a preview reads from another port of its name',
    'GET',
    { 'sec-fetch-site': 'same-site', host: PREVIEW },
    '',
  ],
  ['or of one below it', 'GET', { 'sec-fetch-site': 'same-site', host: `x.y.${PREVIEW}:3000` }, ''],
  [
    'a program reads from another port',
    'GET',
    { 'sec-fetch-site': 'same-site', host: 'a.localhost' },
    undefined,
  ],
  ['something that hides where it is reads from a name', 'GET', {}, ''],
]

// Only home.test counts as home; toBe keeps the empty string and undefined apart.
test.each(cases)('%s', (_name, method, headers, caller) => {
  expect(foreignCaller({ method, headers }, ({ hostname }) => hostname === 'home.test')).toBe(caller)
})
