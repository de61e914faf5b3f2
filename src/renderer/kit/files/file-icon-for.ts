/*
 * Chooses the icon of a file from its name, as plain data that a component draws. Whole names are
 * looked up before extensions, and what neither table lists falls to a few general rules. Both
 * tables are written with several words to a key and spread into maps once, when the module loads.
 */
import {
  Braces,
  CodeXml,
  Container,
  Database,
  File,
  FileArchive,
  FileText,
  Film,
  Hammer,
  Image,
  type LucideIcon,
  Music,
  Settings,
  Table,
} from 'lucide-react'
import { extensionOf } from '../../../domain/files/content-type'
import { baseName } from '../../../domain/files/paths'

type FileIconSpec = Glyph | Badge

interface Glyph {
  kind: 'glyph'
  Icon: LucideIcon
  /** Carries the colour. */
  className: string
}

/**
 * Letters on a coloured ground, for languages. `kind` tells it from a `Glyph`, and only a badge
 * has a title.
 */
interface Badge {
  kind: 'badge'
  label: string
  color: string
  ink: 'light' | 'dark'
  /** A language's own name, or a description to translate. */
  title: string | { generic: 'notebook' | 'cHeader' | 'shellScript' | 'stylesheet' }
}

/** Goes by the name alone, which may come as a path. */
export function fileIconFor(path: string): FileIconSpec {
  // The tables hold lower case only, so `Main.TSX` is looked up as `tsx`.
  const name = baseName(path).toLowerCase()
  const extension = extensionOf(name)
  // Comes before the extensions, or `Dockerfile.md` would count as text. A bare `Dockerfile` has
  // no dot and is found by name.
  if (name.startsWith('dockerfile.')) return CONTAINER
  const listed = FILE_ICONS_BY_NAME.get(name) ?? FILE_ICONS_BY_EXTENSION.get(extension)
  if (listed) return listed
  // Only after the tables: `.eslintrc.json` has its icon from `json` by now, and dotfiles with no
  // listed extension end here.
  if (name.startsWith('.')) return CONFIGURATION
  return extension === 'lock' || extension === 'map' ? DATA : GENERAL
}

/**
 * These stand before the tables, which read them while the module loads. `fileIconFor` may stand
 * above, as it reads them only when called.
 */
const BUILD = glyph(Hammer, 'build-icon')
const CONTAINER = glyph(Container, 'docker-icon')
const CONFIGURATION = glyph(Settings, 'config-icon')
const DATA = glyph(Database, 'data-icon')
const GENERAL = glyph(File, 'default-icon')

const FILE_ICONS_BY_NAME = byWord({ 'makefile gnumakefile': BUILD, 'dockerfile containerfile': CONTAINER })

/**
 * Keys are lower-case extensions without their dot, parted by single spaces. A word listed twice
 * would take its later icon.
 */
const FILE_ICONS_BY_EXTENSION = byWord({
  mk: BUILD,
  'py pyi pyw': badge('PY', '#3f7cc0', 'light', 'Python'),
  ipynb: badge('NB', '#f37726', 'dark', { generic: 'notebook' }),
  'js mjs cjs': badge('JS', '#f0d84a', 'dark', 'JavaScript'),
  jsx: badge('JSX', '#f0d84a', 'dark', 'JavaScript React'),
  'ts mts cts': badge('TS', '#3178c6', 'light', 'TypeScript'),
  tsx: badge('TSX', '#3178c6', 'light', 'TypeScript React'),
  rs: badge('RS', '#dea584', 'dark', 'Rust'),
  go: badge('GO', '#00add8', 'dark', 'Go'),
  java: badge('JV', '#e76f00', 'dark', 'Java'),
  'kt kts': badge('KT', '#a97bff', 'dark', 'Kotlin'),
  swift: badge('SW', '#f05138', 'light', 'Swift'),
  c: badge('C', '#7f9ab8', 'dark', 'C'),
  h: badge('H', '#7f9ab8', 'dark', { generic: 'cHeader' }),
  'cpp cc cxx hpp hh hxx': badge('C++', '#659ad2', 'dark', 'C++'),
  cs: badge('C#', '#9b4f96', 'light', 'C#'),
  rb: badge('RB', '#cc342d', 'light', 'Ruby'),
  php: badge('PHP', '#777bb4', 'light', 'PHP'),
  lua: badge('LUA', '#5a6fd6', 'light', 'Lua'),
  r: badge('R', '#276dc3', 'light', 'R'),
  'scala sc': badge('SC', '#dc322f', 'light', 'Scala'),
  dart: badge('DT', '#0175c2', 'light', 'Dart'),
  'sh bash zsh fish': badge('SH', '#6fbf4a', 'dark', { generic: 'shellScript' }),
  sql: badge('SQL', '#e38c00', 'dark', 'SQL'),
  'html htm': badge('<>', '#e34c26', 'light', 'HTML'),
  css: badge('CSS', '#7a5ccf', 'light', 'CSS'),
  'scss sass less': badge('CSS', '#c6538c', 'light', { generic: 'stylesheet' }),
  vue: badge('VUE', '#41b883', 'dark', 'Vue'),
  svelte: badge('SV', '#ff3e00', 'light', 'Svelte'),
  'graphql gql': badge('GQL', '#e10098', 'light', 'GraphQL'),
  proto: badge('PB', '#4a8f8c', 'light', 'Protocol Buffers'),
  'png jpg jpeg gif webp svg ico avif bmp heic': glyph(Image, 'image-icon'),
  'mp4 m4v mov webm ogv mkv avi': glyph(Film, 'video-icon'),
  'mp3 m4a aac wav flac ogg oga opus aiff aif wma': glyph(Music, 'audio-icon'),
  'json jsonc': glyph(Braces, 'json-icon'),
  'csv tsv parquet': glyph(Table, 'table-icon'),
  'zip gz tgz tar bz2 xz 7z zst': glyph(FileArchive, 'archive-icon'),
  'md mdx txt log rst pdf': glyph(FileText, 'text-icon'),
  'xml xhtml': glyph(CodeXml, 'web-icon'),
  'toml yaml yml ini conf cfg env': CONFIGURATION,
})

function glyph(Icon: LucideIcon, className: string): Glyph {
  return { kind: 'glyph', Icon, className }
}

function badge(label: string, color: string, ink: Badge['ink'], title: Badge['title']): Badge {
  return { kind: 'badge', label, color, ink, title }
}

/**
 * `'py pyi pyw'` becomes three entries that share one icon. A map, unlike a plain object, has no
 * inherited keys, so a file named `a.constructor` finds nothing.
 */
function byWord(table: Record<string, FileIconSpec>): ReadonlyMap<string, FileIconSpec> {
  return new Map(Object.entries(table).flatMap(([words, icon]) => words.split(' ').map(word => [word, icon])))
}
