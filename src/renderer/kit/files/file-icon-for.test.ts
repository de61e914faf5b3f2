/*
 * Checks which rule wins where several could apply: `.eslintrc.json` starts with a dot, yet its
 * extension decides.
 */
import { expect, test } from 'vitest'
import { fileIconFor } from './file-icon-for'

test.each([
  ['/w/Makefile', 'build-icon'],
  ['Dockerfile.dev', 'docker-icon'],
  ['archive.tar.gz', 'archive-icon'],
  ['.env', 'config-icon'],
  ['.eslintrc.json', 'json-icon'],
  ['Cargo.lock', 'data-icon'],
  ['Main.TSX', 'TSX'],
  ['go', 'default-icon'],
  ['a.constructor', 'default-icon'],
])('%s has the icon %s', (name, expected) => {
  const icon = fileIconFor(name)
  // A badge is known by its label, a glyph by its class.
  expect(icon.kind === 'badge' ? icon.label : icon.className).toBe(expected)
})
