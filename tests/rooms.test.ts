/*
 * Reads the source files as text, finds their relative imports and checks them against the
 * layering of the folders. One test holds each room to its list, one keeps the floors of the pages
 * pointing down, and two look for circles, first among single files and then among whole features.
 * All of them get their files from `sourceFiles` and their imports from `importsOf`, and compare
 * paths relative to `src`.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { dirname, join, relative, resolve } from 'node:path'
import { expect, test } from 'vitest'

const source = resolve(import.meta.dirname, '../src')

/** What each room may import of the others. `type` allows types only. */
const ROOMS: Record<string, readonly string[]> = {
  domain: [],
  generated: [],
  locales: ['domain'],
  infrastructure: ['domain', 'generated'],
  shell: [
    'domain',
    'infrastructure/ask-disk',
    'infrastructure/find-program',
    'infrastructure/node-program',
    'infrastructure/temporary-folder',
  ],
  main: ['domain', 'generated', 'locales', 'infrastructure', 'shell'],
  bridges: ['domain', 'shell/page'],
  renderer: ['domain', 'locales', 'type bridges'],
  service: [
    'domain',
    'generated',
    'infrastructure/ask-disk',
    'infrastructure/find-program',
    'infrastructure/wire',
    'infrastructure/discovery/multicast',
    'infrastructure/name-process',
    'infrastructure/name-time-zone',
    'infrastructure/prompt-progress',
    'infrastructure/temporary-folder',
    // The machine's own key store.
    'shell/secrets',
  ],
}

// Collects every breach before comparing, so a failure names all the files and what they import.
test('every import stays within the rooms that its own room may use', () => {
  const broken = sourceFiles(source).flatMap(file =>
    importsOf(file)
      .filter(found => !isAllowed(file, found))
      .map(found => `${relative(source, file)} imports ${found.target}`),
  )
  expect(broken).toEqual([])
})

/** The floors of the pages, from the ground up. The pages themselves share the top one. */
const FLOORS = ['kit', 'model', 'features']

test('imports between the floors of the pages point down', () => {
  // The second part of the path, so "renderer/model/tabs" gives "model".
  const folderOf = (path: string): string => path.split('/')[1]!
  // Folders that are not listed are pages and get 3, one above "features" at 2.
  const floorOf = (path: string): number =>
    FLOORS.includes(folderOf(path)) ? FLOORS.indexOf(folderOf(path)) : FLOORS.length
  const broken = sourceFiles(join(source, 'renderer')).flatMap(file => {
    const path = relative(source, file)
    // Imports within one folder are free. Between folders the target must be strictly lower:
    // "features" (2) may use "model" (1) but not the reverse, and two pages, both 3, may not use
    // each other.
    return importsOf(file)
      .filter(({ target }) => target.startsWith('renderer/') && folderOf(target) !== folderOf(path))
      .filter(({ target }) => floorOf(target) >= floorOf(path))
      .map(({ target }) => `${path} imports ${target}`)
  })
  expect(broken).toEqual([])
})

test('no files import each other in a circle, not even for types', () => {
  expect(circlesAmong(path => path)).toEqual([])
})

// Files outside the features give undefined and are left out. All files of one feature count as a
// single part.
test('nor do the features of the pages', () => {
  expect(circlesAmong(path => /^renderer\/features\/([^/]+)/.exec(path)?.[1])).toEqual([])
})

/** `partOf` names what a module counts as, or nothing to leave it out. */
function circlesAmong(partOf: (path: string) => string | undefined): string[] {
  const imported = new Map<string, Set<string>>()
  for (const file of sourceFiles(source)) {
    // Imports are written without an extension, so it is removed here for the two to match.
    const part = partOf(relative(source, file).replace(/\.tsx?$/, ''))
    if (part === undefined) continue
    const others = importsOf(file).flatMap(({ target }) => partOf(target) ?? [])
    // Several files can belong to one part, so their imports are added up. Imports of the part
    // itself are dropped, or every feature of two linked files would be a circle.
    imported.set(part, new Set([...(imported.get(part) ?? []), ...others.filter(other => other !== part)]))
  }

  const circles: string[] = []
  const visited = new Set<string>()
  const visit = (part: string, way: readonly string[]): void => {
    // Must come before the check of `visited`, since a part on the way has been visited already
    // and its circle would go unseen. For a and b importing each other, the second visit to a has
    // the way a, b and reports "a → b → a". Parts that merely lead to the circle are cut off.
    if (way.includes(part)) circles.push([...way.slice(way.indexOf(part)), part].join(' → '))
    // Following each part once is enough to find a circle if there is one, though not every circle
    // is listed.
    if (visited.has(part)) return
    visited.add(part)
    for (const next of imported.get(part) ?? []) visit(next, [...way, part])
  }
  for (const part of imported.keys()) visit(part, [])
  return circles
}

interface Import {
  /**
   * Relative to `src`, as the import spells it, thus usually without an extension.
   */
  target: string
  typeOnly: boolean
}

/**
 * A room may use itself, and a room without an entry in `ROOMS` only itself.
 */
function isAllowed(file: string, { target, typeOnly }: Import): boolean {
  const room = relative(source, file).split('/')[0]!
  if (target.split('/')[0] === room) return true
  return (ROOMS[room] ?? []).some(allowed => {
    const [path, types] = allowed.startsWith('type ') ? [allowed.slice(5), true] : [allowed, false]
    // An entry covers its own path and what lies below. The slash keeps "infrastructure/wire" from
    // also allowing a neighbour whose name merely begins that way.
    return (target === path || target.startsWith(`${path}/`)) && (!types || typeOnly)
  })
}

/**
 * Sees only paths that begin with a dot, so packages are ignored. The pattern covers imports and
 * exports with `from`, imports for their effect, and dynamic ones. Only `type` right after the
 * keyword counts as type-only; `import { type A }` counts as an ordinary import.
 */
function importsOf(file: string): Import[] {
  const text = readFileSync(file, 'utf8')
  const statement =
    /^(?:import|export)\s+(type\s)?[^'"]*?from\s+['"](\.[^'"]+)['"]|^import\s+['"](\.[^'"]+)['"]|import\(\s*['"](\.[^'"]+)['"]/gm
  // At most one of the last three groups is filled, depending on the form of the import. Targets
  // outside `src` are dropped.
  return [...text.matchAll(statement)]
    .map(([, type, from, effect, lazy]) => ({
      target: relative(source, resolve(dirname(file), from ?? effect ?? lazy ?? '')),
      typeOnly: type !== undefined,
    }))
    .filter(({ target }) => !target.startsWith('..'))
}

function sourceFiles(folder: string): string[] {
  return readdirSync(folder, { withFileTypes: true }).flatMap(entry => {
    const path = join(folder, entry.name)
    // Helpers of tests may reach as far as the tests themselves.
    if (entry.isDirectory()) return entry.name === 'testing' ? [] : sourceFiles(path)
    return /\.tsx?$/.test(entry.name) && !/\.test\.tsx?$/.test(entry.name) ? [path] : []
  })
}
