import { RE2JS } from 're2js'
import {
  codeSearchRule,
  type DefinitionCandidate,
  definitionCandidate,
  definitionRules,
  findDefinitionsInText,
} from '../../../../domain/documents/code-definitions'

/** The page's own expressions backtrack: on a long line they would hold up every terminal of the window. */
export function searchBuffer(path: string, text: string, word: string): DefinitionCandidate[] {
  return findDefinitionsInText(path, text, word, source => RE2JS.compile(source))
}

/** In all files but the open one, whose text on the disk may be old. */
export async function searchProject(
  root: string,
  openPath: string,
  word: string,
): Promise<{ candidates: DefinitionCandidate[]; truncated: boolean }> {
  const rules = definitionRules(word)
  const { matches, truncated } = await quilfen.searchCode(root, word, rules.map(codeSearchRule))
  const elsewhere = matches.filter(({ path }) => path !== openPath)
  return { candidates: elsewhere.flatMap(match => definitionCandidate(match, rules, word) ?? []), truncated }
}
