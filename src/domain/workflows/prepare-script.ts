import { type FoundReference, findReferences, type Reference, type ValueKind } from './references'
import { placeInCode } from './scan-code'
import { placeInFish } from './scan-fish'
import { placeInShell } from './scan-shell'

export interface PreparedScript {
  /** With an expression for each reference, which reads the value of its number: 0 for the first. */
  text: string
  values: PreparedValue[]
  /** References that cannot stand where they do. */
  misplaced: FoundReference[]
}

interface PreparedValue {
  reference: Reference
  kind: ValueKind
}

export type ScriptLanguage = 'shell' | 'fish' | 'python' | 'node'

/** By the program that runs the script. Undefined where references cannot be used. */
export function scriptLanguage(interpreter: string): ScriptLanguage | undefined {
  const name = interpreter.slice(interpreter.lastIndexOf('/') + 1)
  if (/^(?:sh|bash|zsh|dash|ash|m?ksh)$/.test(name)) return 'shell'
  if (name === 'fish') return 'fish'
  if (/^python[\d.]*$/.test(name)) return 'python'
  return /^node(?:js)?$/.test(name) ? 'node' : undefined
}

/**
 * A value is never written into a script, which would run whatever another step has found on a web page. It gets there
 * as a variable in quotes, and cannot stand where the shell, or a program that is known to run texts, reads that place
 * once more. Nobody can know what other programs do with it: who approves a workflow sees which ones get it.
 */
export function prepareScript(script: string, interpreter: string): PreparedScript {
  const references = findReferences(script)
  if (references.length === 0) return { text: script, values: [], misplaced: [] }
  const placements = place(script, scriptLanguage(interpreter)).toSorted((a, b) => a.start - b.start)
  const prepared: PreparedScript = { text: '', values: [], misplaced: [] }
  let from = 0
  for (const { found, start, end, expression, kind = 'text' } of placements) {
    if (!found.reference) continue
    prepared.text += script.slice(from, start) + expression(prepared.values.length)
    prepared.values.push({ reference: found.reference, kind })
    from = end
  }
  prepared.text += script.slice(from)
  const placed = new Set(placements.map(({ found }) => found.start))
  prepared.misplaced = references.filter(({ start }) => !placed.has(start))
  return prepared
}

function place(script: string, language: ScriptLanguage | undefined) {
  if (language === 'shell') return placeInShell(script)
  if (language === 'fish') return placeInFish(script)
  return language ? placeInCode(script, language) : []
}
