import { execFile } from 'node:child_process'
import { promisify } from 'node:util'
import { findProgram } from '../../infrastructure/find-program'

/** The best first: those with a branch and a house as wide as letters, those with both, and those with a branch. */
const PATTERNS = [':charset=e0a0 f015:spacing=mono', ':charset=e0a0 f015', ':charset=e0a0']

/** An installed font that has the symbols of prompts, as CSS names it. Null also where fonts cannot be listed so. */
export async function findSymbolFont(): Promise<string | null> {
  try {
    const program = await findProgram('fc-list')
    for (const pattern of PATTERNS) {
      const { stdout } = await promisify(execFile)(program, ['--format', '%{family[0]}\n', pattern])
      // Of the variants of a font, the last one by name is "Mono", whose symbols reach over no letter.
      if (stdout) return JSON.stringify(stdout.trim().split('\n').sort().at(-1))
    }
  } catch {
    // Not every computer has the tools of fontconfig.
  }
  return null
}
