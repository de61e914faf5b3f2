/*
 * Checks how names of conversations are changed, limited, read back and moved to a new key. The
 * functions return new records and leave the given one alone, so the tests can compare with the
 * earlier value. Where nothing changes, `toBe` demands the very same object.
 */
import { expect, test } from 'vitest'
import type { Agent } from './agent'
import {
  agentNameKey,
  parseAgentNames,
  readAgentNames,
  rekeyAgentNames,
  renameAgentInNames,
} from './agent-names'

test('names are trimmed and cut, and empty ones taken away', () => {
  const names = renameAgentInNames({ a: 'first' }, 'b', ` ${'x'.repeat(90)}`)
  expect(names).toEqual({ a: 'first', b: 'x'.repeat(80) })
  expect(renameAgentInNames(names, 'a', 'first ')).toBe(names)
  // There is no name under `c`, so an empty one changes nothing.
  expect(renameAgentInNames(names, 'c', ' ')).toBe(names)
  expect(renameAgentInNames(names, 'b', ' ')).toEqual({ a: 'first' })
})

test('of 201 names the oldest one goes', () => {
  let names = renameAgentInNames({}, 'oldest', 'name')
  // Together with the first one these make exactly 200, which must all stay. The next name keeps
  // the last 199 of them and adds itself.
  for (let index = 0; index < 199; index++) names = renameAgentInNames(names, `key ${index}`, 'name')
  expect(Object.keys(names)).toHaveLength(200)
  names = renameAgentInNames(names, 'newest', 'name')
  expect(Object.keys(names)).toHaveLength(200)
  expect(names.oldest).toBeUndefined()
})

// Stored text is read leniently: bad entries are left out, and text that is no record gives no
// names.
test.each([
  ['{"a":"name","b":"","c":3}', { a: 'name' }],
  ['["a"]', {}],
  ['{', {}],
  [null, {}],
])('%s is read as %j', (text, names) => {
  expect(readAgentNames(text)).toEqual(names)
})

// Here one bad entry refuses everything. A name may have 80 characters and a key 400, so 81 and
// 401 are just too long.
test.each([
  [{ key: 'name' }, undefined],
  [{ key: ' ' }, 'Agent names are invalid.'],
  [{ key: 'n'.repeat(81) }, 'Agent names are invalid.'],
  [{ ['k'.repeat(401)]: 'name' }, 'Agent names are invalid.'],
  [['name'], 'Agent names are invalid.'],
  [Object.fromEntries(Array.from({ length: 201 }, (_, key) => [key, 'name'])), 'Too many agent names.'],
])('from another process %j is taken whole or not at all', (value, refusal) => {
  if (refusal) expect(() => parseAgentNames(value)).toThrow(refusal)
  else expect(parseAgentNames(value)).toEqual(value)
})

test('a name follows its conversation when the id becomes known, and replaces no other', () => {
  const unknown = { paneId: 'pane', kind: 'pi', sessionId: '' } as Agent
  const known = { ...unknown, sessionId: 'id' }
  const early = { [agentNameKey(unknown)]: 'Early' }
  const late = { [agentNameKey(known)]: 'Late' }
  // Without a session id there is no better key to move to, so the same object comes back.
  expect(rekeyAgentNames(early, [unknown])).toBe(early)
  expect(rekeyAgentNames(early, [known])).toEqual({ [agentNameKey(known)]: 'Early' })
  // The later name wins, and the entry under the key without an id is gone all the same.
  expect(rekeyAgentNames({ ...early, ...late }, [known])).toEqual(late)
})
