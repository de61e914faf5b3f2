/*
 * Feeds each classifier errors, plain strings and undefined, since all of them are turned into one
 * text before the words are looked for.
 */
import { expect, test } from 'vitest'
import {
  isConnectionLostError,
  isControlLeaseError,
  isEntityNotFoundError,
  isMissingPathError,
  isNotGitRepositoryError,
  isStaleLayoutError,
} from './service-failures'

/**
 * Carries the code in the name alone, which shows that the name is searched along with the
 * message.
 */
const named = (name: string) => Object.assign(new Error('Failed'), { name })

// An underscore counts as part of a word, so NO_ENTITY_NOT_FOUND_HERE has no word boundary around
// the code and isn't recognised. STALE_ENTITY_VERSION is matched by case, unlike the sentences.
test.each<[(failure: unknown) => boolean, unknown, boolean]>([
  [isEntityNotFoundError, named('ENTITY_NOT_FOUND'), true],
  [isEntityNotFoundError, new Error('ENTITY_NOT_FOUND: terminal pane is stale'), true],
  [isEntityNotFoundError, 'The entity was not found', true],
  [isEntityNotFoundError, 'NO_ENTITY_NOT_FOUND_HERE', false],
  [isControlLeaseError, new Error('CONTROL_LEASE_REQUIRED: terminal control must be reacquired'), true],
  [isControlLeaseError, 'The control lease is stale', true],
  [isControlLeaseError, 'The control lease was taken', false],
  [isConnectionLostError, new Error('CONNECTION_LOST: Service connection closed.'), true],
  [isConnectionLostError, new Error('No Machine is connected for this window.'), true],
  [isStaleLayoutError, 'The Layout Version is stale', true],
  [isStaleLayoutError, 'STALE_ENTITY_VERSION: reload', true],
  [isStaleLayoutError, 'stale_entity_version', false],
  [isNotGitRepositoryError, new Error('GIT: this is not a Git repository'), true],
  [isMissingPathError, new Error('open /a: No such file or directory (os error 2)'), true],
  [isMissingPathError, undefined, false],
])('%o of %j is %s', (classify, failure, expected) => {
  expect(classify(failure)).toBe(expected)
})
