/*
 * Follows one name through being led home, being answered from elsewhere, and a restart.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { HomeNames } from './home-names'
import { NamesElsewhere } from './names-elsewhere'

test('a site leads its name home neither while its page is open nor when that comes back from the cache', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'names-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  // Each call reads the same file into new objects, as a restart would; the names led home are not
  // in it.
  const start = () => new HomeNames('one', new NamesElsewhere(join(folder, 'names')))
  const names = start()
  const leadsHome = (host: string, later = names) => later.mayLead(host, true, true)
  const isHome = (url: string) => names.areHome(new URL(url))

  expect(await leadsHome('site.test')).toBe(true)
  expect([isHome('http://site.test'), isHome('https://site.test')]).toEqual([true, false])
  // A plain answer from another computer takes the name off the list and records it in the file.
  await names.mayLead('site.test', false, true)
  expect([await leadsHome('site.test'), isHome('http://site.test')]).toEqual([false, false])
  // The file is written without waiting, so a new start may need several looks.
  await expect.poll(() => leadsHome('site.test', start())).toBe(false)
  expect(await leadsHome('program.test', start())).toBe(true)
  // An address passes without a record, and its brackets in a URL are removed before the
  // comparison.
  expect([await leadsHome('fd00::2'), isHome('http://[fd00::2]:3000')]).toEqual([true, true])
})
