/*
 * Plays a service and a user against one `SessionEdits`: `receive` and `receiveAll` bring the
 * service's records, `edit` the user's, and `nextSave` merges both into what would be sent.
 * `saved` then settles an edit, while leaving it out stands for an answer that never came. The
 * tests tell late answers from lost data by revisions, and follow long reviews, which arrive apart
 * from their records.
 */
import { expect, test } from 'vitest'
import { BrowserEditConflictError, type BrowserSessionRecord, newBrowserSession } from './browser-session'
import { SessionEdits } from './session-edits'

/**
 * Every record starts from the same tab `a` at revision 1, so a test names only what differs.
 */
const record = (change: Partial<BrowserSessionRecord> = {}) =>
  newBrowserSession({
    id: 'a',
    revision: 1,
    url: 'https://example.org/',
    title: 'Example',
    reviewRevision: 1,
    ...change,
  })

test('changes of different fields are both kept, and of the same field the later one waits', () => {
  const edits = new SessionEdits('local')
  edits.receive(record())
  edits.edit(record({ title: 'Mine' }))
  edits.receive(record({ revision: 2, browserProfileId: 'theirs' }))
  expect(edits.nextSave()!.record).toMatchObject({ revision: 2, title: 'Mine', browserProfileId: 'theirs' })

  // Both sides have now changed the title since the edit began, so no merge can keep both.
  edits.receive(record({ revision: 3, title: 'Theirs' }))
  expect(() => edits.nextSave()).toThrow(BrowserEditConflictError)
  // The block holds for revision 3; the user's title stays visible meanwhile.
  edits.block('a')
  expect(edits.nextSave()).toBeUndefined()
  expect(edits.find('a')!.title).toBe('Mine')
  // A new edit lifts the block, and its title now agrees with the service's.
  edits.edit(record({ revision: 3, title: 'Theirs', url: 'https://example.org/mine' }))
  expect(edits.nextSave()!.record).toMatchObject({ title: 'Theirs', url: 'https://example.org/mine' })
})

test('what the user changes during a save does not conflict with itself', () => {
  const edits = new SessionEdits('local')
  edits.edit(record({ revision: 0, url: 'https://example.org/1' }))
  const save = edits.nextSave()!
  edits.edit(record({ revision: 0, url: 'https://example.org/2' }))
  const answer = record({ url: 'https://example.org/1' })
  edits.receive(answer)
  // The map holds a newer edit than the one sent, so that one is kept and goes on from the answer.
  edits.saved(save, answer)
  const next = edits.nextSave()!
  expect([next.latest.revision, next.record.url]).toEqual([1, 'https://example.org/2'])
  // Nothing was edited since this save, so the edit is dropped.
  edits.saved(next, record({ revision: 2, url: 'https://example.org/2' }))
  expect(edits.nextSave()).toBeUndefined()
})

test('a save whose answer is lost does not conflict with what the user has changed since', () => {
  const edits = new SessionEdits('local')
  edits.receive(record({ title: 'a' }))
  edits.edit(record({ title: 'ab' }))
  // Only the call matters: it remembers the edited record as sent, though `saved` never follows.
  edits.nextSave()
  edits.edit(record({ title: 'abc' }))
  edits.nextSave()
  // The title `ab` was sent from here, so it counts as an arrived change of the user's own and not
  // as somebody else's.
  edits.receive(record({ revision: 2, title: 'ab', browserProfileId: 'theirs' }))
  expect(edits.nextSave()!.record).toMatchObject({ revision: 2, title: 'abc', browserProfileId: 'theirs' })
  // Going back to the first title is still a change, as the service has `ab` by now.
  edits.edit(record({ title: 'a' }))
  expect(edits.nextSave()!.record).toMatchObject({ title: 'a', browserProfileId: 'theirs' })
})

test('a changed review that has to be fetched is named also where its tab is closed at the service', () => {
  const edits = new SessionEdits('local')
  // An empty review means that the service left it out. For a closed tab without edits nobody
  // needs it.
  edits.receive(record({ closed: true, reviewStateJson: '' }))
  expect(edits.withoutReview()).toEqual([])
  edits.edit(record({ reviewStateJson: '{"comment":"a"}' }))
  expect(edits.nextSave()).toBeUndefined()
  expect(edits.withoutReview()).toHaveLength(1)
})

test('long reviews are fetched once for each of their revisions, and no more than a service keeps together', () => {
  const edits = new SessionEdits('local')
  const ids = ['a', 'b', 'c', 'd', 'e', 'f']
  const listed = ids.map(id => record({ id, reviewStateJson: '' }))
  // Four of them make 60 MiB, which is below the limit of 64, so a fifth is still asked for. With
  // 75 MiB the sixth has to wait.
  const long = 'x'.repeat(15 * 1024 * 1024)
  const fetched = () => {
    const [missing] = edits.withoutReview()
    if (missing) edits.receiveReview(missing, long)
    return missing?.id
  }
  edits.receiveAll(listed)
  expect(ids.map(fetched)).toEqual(['a', 'b', 'c', 'd', 'e', undefined])

  // The record is newer but its review revision is not, so the text already fetched is kept.
  const closed = record({ id: 'a', revision: 2, reviewStateJson: '', closed: true })
  edits.receiveAll([closed, ...listed.slice(1)])
  expect([fetched(), edits.find('a')!.reviewStateJson]).toEqual([undefined, long])
  // The service has given up the closed one, and what it says of another one is late.
  edits.receiveAll(listed.slice(1))
  expect(fetched()).toBe('f')
  edits.receiveReview(record({ id: 'f', reviewRevision: 2 }), 'late')
  expect(edits.find('f')!.reviewStateJson).toBe(long)
})

test('what a service has lost is saved again, and a late answer is none of it', () => {
  const edits = new SessionEdits('local')
  const typed = record({ revision: 7, reviewRevision: 7, reviewStateJson: '{"comment":"abc"}' })
  const before = record({ revision: 4, reviewRevision: 4, reviewStateJson: '{"comment":"a"}' })
  // The last record is an older revision of `a`. While the connection has held, it is just a late
  // answer and is ignored.
  edits.receiveAll([typed, { ...typed, id: 'b' }, { ...typed, id: 'c', closed: true }, before])
  expect(edits.nextSave()).toBeUndefined()

  // From here on, the same older revision means that the service has fallen back to it.
  edits.connectionLost()
  edits.receiveAll([{ ...before, reviewStateJson: '' }])
  expect(edits.find('a')).toBe(typed)
  // `b` is missing from the list and open, so it is to be saved anew; the closed `c` is let go.
  expect(edits.withUnsavedReview().map(({ id }) => id)).toEqual(['a', 'b'])
  // Its long text comes on its own.
  expect(edits.withoutReview()).toHaveLength(1)
  // With its text known, this record becomes what the edit of `a` begins with, and the save can go
  // ahead.
  edits.receive(before)
  const saves = ['a', 'b'].map(() => {
    const save = edits.nextSave()!
    edits.saved(save, { ...save.record, revision: save.latest.revision + 1 })
    return [save.id, save.latest.revision, save.record.reviewStateJson]
  })
  // `a` goes on from revision 4, which the service still has, and `b` from 0, like a new tab.
  expect(saves).toEqual([
    ['a', 4, typed.reviewStateJson],
    ['b', 0, typed.reviewStateJson],
  ])
  expect(edits.nextSave()).toBeUndefined()
  expect(edits.find('c')).toBeUndefined()
})

test.each([false, true])(
  'a machine with other tabs each time has only its last ones (reconnected: %s)',
  isLost => {
    const edits = new SessionEdits('local')
    for (let round = 0; round < 5; round++) {
      edits.receiveAll(Array.from({ length: 150 }, (_, index) => record({ id: `${round} ${index}` })))
      if (isLost) edits.connectionLost()
    }
    // Without a loss, tabs pile up until 300 are missing, which is over 200, and then go together.
    // After a loss the first 150 become edits, and with 150 more missing the limit is passed
    // again.
    expect(edits.records().length).toBeLessThanOrEqual(2 * 150)
    expect(edits.find('4 0')).toBeDefined()
  },
)
