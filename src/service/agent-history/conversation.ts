import { containsFilePath } from '../../domain/files/paths'

const LONGEST_TITLE = 120
const LONGEST_EXCERPT = 600

/** What an agent has stored of one conversation. Texts are empty where it stored none. */
export interface Conversation {
  provider: string
  sessionId: string
  /** Where it began, which is where it can go on. */
  folder: string
  branch: string
  title: string
  lastPrompt: string
  lastMessage: string
  startedAtMs: number
  lastActiveAtMs: number
}

/** The conversations with these keys, and those in the folders but not in one of the `outside` ones. */
export interface Selection {
  keys: string[]
  folders: string[]
  outside: string[]
  limit: number
  /** The keys of those that are left out in any case. */
  except?: readonly string[]
}

export function conversationKey(provider: string, sessionId: string): string {
  return `${provider}:${sessionId}`
}

/** Newest first, and each once: an agent may go on with a conversation in another file. */
export function selectConversations(all: readonly Conversation[], selection: Selection): Conversation[] {
  const keys = new Set(selection.keys)
  const except = new Set(selection.except)
  const liesIn = (folders: string[], folder: string) => folders.some(root => containsFilePath(root, folder))
  const selected = new Map<string, Conversation>()
  for (const conversation of all.toSorted((a, b) => b.lastActiveAtMs - a.lastActiveAtMs)) {
    if (selected.size === selection.limit) break
    const { provider, sessionId, folder, title } = conversation
    const key = conversationKey(provider, sessionId)
    const isWanted =
      keys.has(key) || (liesIn(selection.folders, folder) && !liesIn(selection.outside, folder))
    // Some agents write a transcript as soon as they start. Without a word in it, it is no conversation yet.
    if (isWanted && title && !selected.has(key) && !except.has(key)) selected.set(key, conversation)
  }
  return [...selected.values()]
}

export function titleOf(text: unknown): string {
  return shorten(excerptOf(text).replace(/\s+/g, ' '), LONGEST_TITLE)
}

/** The beginning of a message, which is a text or a list of blocks of which some have a text. */
export function excerptOf(content: unknown): string {
  const blocks = Array.isArray(content) ? content.map(block => block?.text) : [content]
  const text = blocks.filter(block => typeof block === 'string').join('\n')
  return shorten(text.trim(), LONGEST_EXCERPT)
}

/** Makes a copy, since a slice would keep the whole of a long text in memory. */
function shorten(text: string, length: number): string {
  if (text.length <= length) return text
  return `${[...text.slice(0, length)].slice(0, -1).join('')}…`
}
