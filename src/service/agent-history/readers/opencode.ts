/*
 * Gets OpenCode's conversations by running its program with an SQL query and turning the JSON
 * answer into `Conversation` values. The last answer is kept with the times of the database files
 * it belongs to, and the program runs again only when those times differ. `fresh` waits for such a
 * reading, while `recent` starts one but settles for the kept answer if that is under ten seconds
 * old.
 */
import { stat } from 'node:fs/promises'
import { join } from 'node:path'
import { errorMessage } from '../../../domain/error-message'
import { parseJson } from '../../../domain/parse-json'
import { fieldsOf } from '../../../domain/plain-record'
import { shareReads } from '../../../domain/share-reads'
import { numberValue, stringValue } from '../../state/value-readers'
import { type Conversation, excerptOf, titleOf } from '../conversation'

/** OpenCode takes a second to answer, and changes its database all the time while it works. */
const RECENT_MS = 10_000

/**
 * A subquery for one session: 'asc' gives the first text in this role, 'desc' the last. `is not 1`
 * also holds where `synthetic` is absent, whereas `<> 1` would give null and drop those parts. The
 * role goes into the SQL as it is, so pass fixed words only.
 */
const said = (role: string, order: string) => `(
  select substr(json_extract(part.data, '$.text'), 1, 1000) from message join part on part.message_id = message.id
  where message.session_id = session.id and json_extract(message.data, '$.role') = '${role}'
    and json_extract(part.data, '$.type') = 'text' and json_extract(part.data, '$.synthetic') is not 1
  order by message.time_created ${order}, part.id ${order} limit 1)`

const CONVERSATIONS = `select id, directory, title, time_created, time_updated, ${said('user', 'asc')} as first_prompt,
  ${said('user', 'desc')} as last_prompt, ${said('assistant', 'desc')} as last_message
  from session where parent_id is null and time_archived is null`

export type RunOpenCode = (...words: string[]) => Promise<string>

/**
 * OpenCode keeps its conversations in SQLite, which this Node.js cannot read. Its own program is asked instead, again
 * only when its files have changed.
 */
export class OpenCodeDatabase<Answer> {
  private known: { answer: Answer; fileTimes: string; readAt: number }
  /** Never older than the call. */
  readonly fresh = shareReads(() => this.read())

  constructor(
    private readonly home: string,
    private readonly runOpenCode: RunOpenCode,
    private readonly query: string,
    private readonly readAnswer: (json: string) => Answer,
    private readonly nothing: Answer,
  ) {
    // With `readAt` at 0 the first `recent` has to wait for a real reading.
    this.known = { answer: nothing, fileTimes: '', readAt: 0 }
  }

  /** Does not wait for changes of the last seconds. The next call has them. */
  async recent(): Promise<Answer> {
    // Started in any case, even if its result is not awaited here.
    const fresh = this.fresh()
    return Date.now() - this.known.readAt < RECENT_MS ? this.known.answer : fresh
  }

  private async read(): Promise<Answer> {
    // Taken before the program is asked. A change during the question then gives other times at
    // the next reading, and the program is asked again.
    const fileTimes = await this.fileTimes()
    if (!fileTimes) return this.nothing
    const answer = fileTimes === this.known.fileTimes ? this.known.answer : await this.ask()
    this.known = { answer, fileTimes, readAt: Date.now() }
    return answer
  }

  private async ask(): Promise<Answer> {
    try {
      return this.readAnswer(await this.runOpenCode('db', this.query, '--format', 'json'))
    } catch (error) {
      // What other agents have stored is still worth showing.
      console.error('Cannot ask OpenCode for its conversations:', errorMessage(error))
      return this.known.answer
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
    // SQLite may write to the `-wal` file first and leave the database file untouched, so both
    // count. Times of 100 and 250 give '100 250 '; an empty or absent file adds nothing.
    return (await Promise.all([database, `${database}-wal`].map(timeOf))).join('')
  }
}

export function openCodeConversations(home: string, runOpenCode: RunOpenCode) {
  const readRows = (json: string): Conversation[] => {
    const rows = parseJson(json)
    // `ask` catches this, logs it and stays with the last answer.
    if (!Array.isArray(rows)) throw new Error('Its answer is no list.')
    return rows.map(conversationOf)
  }
  return new OpenCodeDatabase<Conversation[]>(home, runOpenCode, CONVERSATIONS, readRows, [])
}

function conversationOf(row: unknown): Conversation {
  const { id, directory, title, time_created, time_updated, first_prompt, last_prompt, last_message } =
    fieldsOf(row)
  // A title such as 'New session - 2026-01-02' says nothing about the content, so the first prompt
  // takes its place.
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
