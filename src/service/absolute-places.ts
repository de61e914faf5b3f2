import { isAbsolute } from 'node:path'

/**
 * A list such as PATH, without places that depend on the present folder, which may be anybody's. Many a profile leaves an
 * empty one there by `LIST=$LIST:/more`.
 */
export function absolutePlaces(list: string): string {
  return list.split(':').filter(isAbsolute).join(':')
}
