import { OpenCodeDatabase, type RunOpenCode } from '../agent-history/readers/opencode'

/** The answers of the last 92 days. */
const QUERY = `select session_id, directory, json_extract(data, '$.modelID') as model,
  json_extract(data, '$.tokens') as tokens, json_extract(data, '$.cost') as cost,
  json_extract(data, '$.time.created') as created, json_extract(data, '$.time.completed') as completed
  from message join session on session.id = session_id
  where message.time_created > strftime('%s', 'now', '-92 days') * 1000
    and json_extract(data, '$.role') = 'assistant'`

/** As text, which is long and is read in a thread. */
export function openCodeUsage(home: string, runOpenCode: RunOpenCode) {
  return new OpenCodeDatabase<string>(home, runOpenCode, QUERY, json => json, '')
}
