import { join } from 'node:path'
import { computer } from '../shell/application'

/** What only a Mac needs comes with the package, or is built beside the application. */
export function nativePart(name: string): string {
  const { packaged, resources } = computer
  return packaged ? join(resources, 'bin', name) : join(resources, '../native', name)
}
