/*
 * Walks a text in slices of whole lines and gathers the definition candidates of each, numbered
 * from the start of the text.
 */
import type { Text } from '@codemirror/state'
import {
  type DefinitionCandidate,
  findDefinitionsInText,
} from '../../../../domain/documents/code-definitions'

const SLICE_LENGTH = 4000
const TURN_MS = 5

/** In turns: a large text can take seconds, and the terminals are drawn on the same thread. */
export async function searchBuffer(
  path: string,
  text: Text,
  word: string,
  isWanted: () => boolean,
): Promise<DefinitionCandidate[]> {
  const found: DefinitionCandidate[] = []
  let turnEnd = performance.now() + TURN_MS
  for (let from = 0; from < text.length && isWanted(); ) {
    // The slice runs on to the end of its last line, so no line is cut.
    const { to } = text.lineAt(Math.min(from + SLICE_LENGTH, text.length))
    const linesBefore = text.lineAt(from).number - 1
    for (const candidate of findDefinitionsInText(path, text.sliceString(from, to), word))
      found.push({ ...candidate, line: linesBefore + candidate.line })
    from = to + 1
    if (performance.now() < turnEnd) continue
    await new Promise(resume => setTimeout(resume))
    turnEnd = performance.now() + TURN_MS
  }
  return found
}
