/**
 * Replaces a leading /Users/ann or /home/ann with ~; other paths stay.
 */
export function abbreviateHomePath(path: string): string {
  return path.replace(/^\/(?:Users|home)\/[^/]+/, '~')
}
