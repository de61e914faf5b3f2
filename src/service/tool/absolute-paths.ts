import { isAbsolute, join, resolve } from 'node:path'
import type { Parameter } from './operations'

/** What a caller gives, in words that mean the same in another folder. */
export function withAbsolutePaths(type: Parameter['type'], value: unknown): unknown {
  if (type === 'paths' && Array.isArray(value)) return value.map(path => resolve(path))
  if (typeof value !== 'string') return value
  if (type === 'path') return resolve(value)
  if (type !== 'places') return value
  // What follows the path on a line stays as it is.
  const absolute = (place: string) => (isAbsolute(place) ? place : `${join(process.cwd(), '/')}${place}`)
  return value
    .split('\n')
    .map(line => line.trim())
    .filter(line => line !== '')
    .map(absolute)
    .join('\n')
}
