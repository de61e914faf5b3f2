/** Chromium lays out all of a name, also what finds no room, and takes a minute for one without end. */
const LONGEST_NAME = 1000
/** What is cut is still too long for a path. */
const LONGEST_PATH = 5000
/** Nor is an address or a script longer. What is cut is still too long for a command. */
const LONGEST_TEXT = 70_000
/** What all lists of a message hold together. A window that draws many more stands still as well. */
const MOST_ENTRIES = 10_000
/** Folders are listed as a whole, and drawn in parts. Screens have a size of their own. */
const WITH_LONG_LISTS = /^(?:directoryListing|terminalSnapshot|terminalFrame)$/
/** No shorter message has too much of anything: even an empty entry takes two bytes. */
export const SHORTEST_EXCESS = 2 * MOST_ENTRIES

type Fields = Record<string, unknown>

/** Cuts the texts and lists of a message that has just been decoded. Contents are bytes, and whole records JSON. */
export function cutExcess(message: Fields): void {
  let entriesLeft = MOST_ENTRIES
  const cut = (fields: Fields, isListCut: boolean) => {
    for (const name in fields) {
      const value = fields[name]
      if (typeof value === 'string') {
        if (value.length > LONGEST_NAME) fields[name] = value.slice(0, longestIn(name))
        continue
      }
      if (typeof value !== 'object' || value instanceof Uint8Array) continue
      if (Array.isArray(value) && isListCut) {
        value.length = Math.min(value.length, entriesLeft)
        entriesLeft -= value.length
      }
      if (!name.endsWith('Json')) cut(value as Fields, isListCut && !WITH_LONG_LISTS.test(name))
    }
  }
  cut(message, true)
}

function longestIn(field: string): number {
  if (/(?:id|name|label|title|branch|subject|lastPrompt|lastMessage)$/i.test(field)) return LONGEST_NAME
  if (/(?:path|directory|cwd)$/i.test(field)) return LONGEST_PATH
  return field.endsWith('Json') ? Number.POSITIVE_INFINITY : LONGEST_TEXT
}
