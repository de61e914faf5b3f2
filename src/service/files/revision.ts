import type { BigIntStats } from 'node:fs'
import { stat } from 'node:fs/promises'
import { undefinedWhenMissing } from './when-missing'

/** Programs can set the time of modification back, but not the time of change. */
export function revisionOf({ ino, size, mtimeNs, ctimeNs }: BigIntStats): string {
  return `${ino}-${size}-${mtimeNs}-${ctimeNs}`
}

/** Of what the path leads to. Empty when that is nothing. */
export async function readRevision(path: string): Promise<string> {
  const found = await stat(path, { bigint: true }).catch(undefinedWhenMissing)
  return found ? revisionOf(found) : ''
}
