import { stat } from 'node:fs/promises'
import { join } from 'node:path'
import { errorMessage } from '../../../domain/error-message'
import { parseJson } from '../../../domain/parse-json'
import { shareReads } from '../../../domain/share-reads'
import { numberValue, stringValue } from '../../state/value-readers'
import { type Conversation, excerptOf, titleOf } from '../conversation'
import { fieldsOf } from '../json-lines'

/** OpenCode takes a second to answer, and changes its database all the time while it works. */
const RECENT_MS = 10_000

const said = (role: string, order: string) => `(
  select substr(json_extract(part.data, '$.text'), 1, 1000) from message join part on part.message_id = message.id
  where message.session_id = session.id and json_extract(message.data, '$.role') = '${role}'
    and json_extract(part.data, '$.type') = 'text' and json_extract(part.data, '$.synthetic') is not 1
  order by message.time_created ${order}, part.id ${order} limit 1)`

const QUERY = `select id, directory, title, time_created, time_updated, ${said('user', 'asc')} as first_prompt,
  ${said('user', 'desc')} as last_prompt, ${said('assistant', 'desc')} as last_message
  from session where parent_id is null and time_archived is null`

/** OpenCode keeps its conversations in SQLite, which this Node.js cannot read. Its own program is asked instead. */
export class OpenCodeDatabase {
  private known = { conversations: [] as Conversation[], fileTimes: '', readAt: 0 }
  /** Never older than the call. */
  readonly fresh = shareReads(() => this.read())

  constructor(
    private readonly home: string,
    private readonly runOpenCode: (...words: string[]) => Promise<string>,
  ) {}

  /** Does not wait for changes of the last seconds. The next call has them. */
  async recent(): Promise<Conversation[]> {
    const fresh = this.fresh()
    return Date.now() - this.known.readAt < RECENT_MS ? this.known.conversations : fresh
  }

  async delete(sessionId: string): Promise<void> {
    await this.runOpenCode('session', 'delete', sessionId)
    await this.fresh()
  }

  private async read(): Promise<Conversation[]> {
    const fileTimes = await this.fileTimes()
    if (!fileTimes) return []
    const conversations = fileTimes === this.known.fileTimes ? this.known.conversations : await this.query()
    this.known = { conversations, fileTimes, readAt: Date.now() }
    return conversations
  }

  private async query(): Promise<Conversation[]> {
    try {
      const rows = parseJson(await this.runOpenCode('db', QUERY, '--format', 'json'))
      if (!Array.isArray(rows)) throw new Error('Its answer is no list.')
      return rows.map(conversationOf)
    } catch (error) {
      // The conversations of other agents are still worth listing.
      console.error('Cannot ask OpenCode for its conversations:', errorMessage(error))
      return this.known.conversations
    }
  }

  /** Empty without a database. */
  private async fileTimes(): Promise<string> {
    const database = join(this.home, '.local/share/opencode/opencode.db')
    const timeOf = (path: string) =>
      stat(path).then(
        ({ size, mtimeMs }) => (size > 0 ? `${mtimeMs} ` : ''),
        () => '',
      )
    return (await Promise.all([database, `${database}-wal`].map(timeOf))).join('')
  }
}

function conversationOf(row: unknown): Conversation {
  const { id, directory, title, time_created, time_updated, first_prompt, last_prompt, last_message } =
    fieldsOf(row)
  const isUnnamed = /^New session - \d{4}-/.test(stringValue(title))
  return {
    provider: 'opencode',
    sessionId: stringValue(id),
    folder: stringValue(directory),
    branch: '',
    title: titleOf(isUnnamed ? first_prompt : title),
    lastPrompt: excerptOf(last_prompt),
    lastMessage: excerptOf(last_message),
    startedAtMs: numberValue(time_created),
    lastActiveAtMs: numberValue(time_updated),
  }
}
