const TOLD_TEXTS_MAX = 20
const TOLD_TEXT_LENGTH = 300
const LEFT_OUT = '…'

/** The texts that are not among the known ones, or not as often, in a form that an agent can read. */
export function newTexts(known: readonly string[], texts: readonly string[]): string[] {
  const left = new Map<string, number>()
  for (const text of known) left.set(text, (left.get(text) ?? 0) + 1)
  const isNew = (text: string) => {
    const count = left.get(text) ?? 0
    left.set(text, count - 1)
    return count <= 0
  }
  return shortened(texts.filter(isNew))
}

/** What an action has led to may stand last, such as a refusal below a summary. */
function shortened(texts: readonly string[]): string[] {
  const half = TOLD_TEXTS_MAX / 2
  const shown =
    texts.length > TOLD_TEXTS_MAX ? [...texts.slice(0, half), LEFT_OUT, ...texts.slice(-half)] : texts
  return shown.map(text => {
    const half = TOLD_TEXT_LENGTH / 2
    return text.length > TOLD_TEXT_LENGTH ? text.slice(0, half) + LEFT_OUT + text.slice(-half) : text
  })
}
