import { withUnseenShown } from '../prompts/quoted'
import { baseName } from './paths'

/** A file's name as people should see it: without that, "a\u202efdp.sh" would look like "ahs.pdf". */
export function shownName(path: string): string {
  return withUnseenShown(baseName(path))
}

/** Also tells where a link leads. */
export function withTarget(name: string, target?: string): string {
  return target ? `${name} → ${target}` : name
}
