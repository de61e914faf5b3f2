/*
 * Checks TerminalInputQueue with writes and lease recoveries that stay open until the test settles
 * them, so that it can choose every order of answers. Typed text goes in through type, the queue's
 * writes appear in sent, and its requests for control or reports of failure appear in recoveries.
 * The last test replaces these hand-driven answers with a small service whose control changes at
 * random, and compares all that was received with all that was typed.
 */
import * as fc from 'fast-check'
import { expect, test } from 'vitest'
import { TerminalInputQueue } from './terminal-input-queue'

const KIB = 1024
const LOST = 'CONTROL_LEASE_REQUIRED: terminal control must be reacquired'

/**
 * One write of the queue. Its sequence is the number of the last byte it carries, counted over all
 * input so far.
 */
interface Sent {
  leaseEpoch: string
  text: string
  sequence: bigint
  accept(): Promise<void>
  refuse(reason: string): Promise<void>
}

/** A queue whose writes and recoveries wait for the test. */
function startQueue() {
  let isConnected = true
  const sent: Sent[] = []
  const recoveries: { reason: string; finish(leaseEpoch: string | null): Promise<void> }[] = []
  const recover = (reason: string) =>
    new Promise<string | null>(resolve =>
      recoveries.push({ reason, finish: leaseEpoch => settledAfter(() => resolve(leaseEpoch)) }),
    )
  const queue = new TerminalInputQueue({
    send: (leaseEpoch, data, sequence) =>
      new Promise((resolve, reject) =>
        sent.push({
          leaseEpoch,
          text: new TextDecoder().decode(data),
          sequence,
          // Answers and then waits for a timer, so that the queue has already reacted when the
          // test goes on.
          accept: () => settledAfter(resolve),
          refuse: reason => settledAfter(() => reject(new Error(reason))),
        }),
      ),
    acquireLease: () => recover('acquire'),
    recoverLease: error => recover((error as Error).message),
    isConnected: () => isConnected,
  })
  const type = (text: string) => queue.submit(new TextEncoder().encode(text))
  const disconnect = () => {
    isConnected = false
  }
  return { queue, type, sent, recoveries, disconnect }
}

async function settledAfter(act: () => void): Promise<void> {
  act()
  await new Promise(resolve => setTimeout(resolve))
}

test('a long input is cut, and its sequences count its bytes', () => {
  const { queue, type, sent } = startQueue()
  queue.setLease('1')
  // The 300 KiB go out as 256 and 44, and the caller gets the sequence of the last byte. Empty
  // input has none and gives null.
  expect(type('x'.repeat(300 * KIB))).toBe(BigInt(300 * KIB))
  expect(sent.map(({ text, sequence }) => [text.length, sequence])).toEqual([
    [256 * KIB, BigInt(256 * KIB)],
    [44 * KIB, BigInt(300 * KIB)],
  ])
  expect(type('')).toBeNull()
})

test('what is typed while sixteen writes are on their way becomes one', async () => {
  const { queue, type, sent } = startQueue()
  queue.setLease('1')
  for (let index = 0; index < 16; index++) type('a')
  for (const letter of 'bcdef') type(letter)
  expect(sent.length).toBe(16)
  await sent[0]!.accept()
  // The sixteen single letters took sequences 1 to 16, so the five that were joined end at 21. One
  // accepted write is enough to let them go.
  expect(sent[16]).toMatchObject({ text: 'bcdef', sequence: 21n })
})

test('more than 4 MiB are refused whole', () => {
  const { queue, type, recoveries } = startQueue()
  queue.setLease('1')
  const sequence = type('x'.repeat(4 * KIB * KIB - 4))!
  // Four bytes are still free, and five are refused as a whole instead of being cut. The refusal
  // uses up no sequence, so the next four bytes end exactly 4 further on.
  expect(type('12345')).toBeNull()
  expect(recoveries.map(({ reason }) => reason)).toEqual([
    'Terminal input buffer is full. Wait for the connection before entering more text.',
  ])
  expect(type('1234')).toBe(sequence + 4n)
})

test('refused writes go first when control is back, with their sequences', async () => {
  const { queue, type, sent, recoveries } = startQueue()
  queue.setLease('1')
  for (const letter of 'abc') type(letter)
  // The writes are refused out of order, and recovery must wait for the last of them. Only then is
  // it known what has to go again.
  await sent[2]!.refuse(LOST)
  await sent[0]!.refuse(LOST)
  type('typed meanwhile')
  expect(recoveries).toEqual([])
  await sent[1]!.refuse(LOST)
  expect(recoveries.map(({ reason }) => reason)).toEqual([LOST])
  await recoveries[0]!.finish('2')
  // Three letters and the fifteen bytes typed meanwhile make one write that ends at sequence 18.
  expect(sent.slice(3)).toMatchObject([{ leaseEpoch: '2', text: 'abctyped meanwhile', sequence: 18n }])
})

test('input for a pane that is gone is not sent again, and without control all of it is dropped', async () => {
  const { queue, type, sent, recoveries } = startQueue()
  queue.setLease('1')
  type('lost')
  await sent[0]!.refuse('ENTITY_NOT_FOUND: terminal pane is stale')
  type('dropped')
  // A null means that control was not regained. What waited is dropped, and the next input asks
  // for control afresh.
  await recoveries[0]!.finish(null)
  expect(sent.length).toBe(1)
  type('new')
  await recoveries[1]!.finish('2')
  expect(recoveries[1]!.reason).toBe('acquire')
  expect(sent[1]).toMatchObject({ text: 'new', leaseEpoch: '2' })
})

test('an action waits for earlier input and holds back later input', async () => {
  const { queue, type, sent } = startQueue()
  queue.setLease('1')
  type('before')
  let end = () => {}
  let epoch = ''
  queue.enqueueAction(leaseEpoch => {
    epoch = leaseEpoch
    return new Promise(resolve => {
      end = resolve
    })
  })
  type('after')
  // The empty epoch shows that the action has not begun while the write before it is unanswered.
  expect([sent.length, epoch]).toEqual([1, ''])
  await sent[0]!.accept()
  expect([sent.length, epoch]).toEqual([1, '1'])
  await settledAfter(end)
  expect(sent[1]!.text).toBe('after')
})

test('an action that fails takes nothing with it, and one that has lost control runs again', async () => {
  const { queue, type, sent, recoveries } = startQueue()
  queue.setLease('1')
  // The first run loses control and is repeated under the new lease. The second fails for a reason
  // of its own, which is reported, and the text behind it goes out without waiting for that report
  // to be dealt with.
  const failures = [LOST, 'The picture is too large.']
  const epochs: string[] = []
  queue.enqueueAction(async leaseEpoch => {
    epochs.push(leaseEpoch)
    throw new Error(failures.shift())
  })
  type('behind it')
  await settledAfter(() => {})
  expect([sent, recoveries.map(({ reason }) => reason)]).toEqual([[], [LOST]])
  await recoveries[0]!.finish('2')
  expect(recoveries[1]!.reason).toBe('The picture is too large.')
  expect([epochs, sent]).toMatchObject([['1', '2'], [{ leaseEpoch: '2', text: 'behind it' }]])
})

test('what has not arrived when the user leaves is given back in order', async () => {
  const { queue, type, sent } = startQueue()
  queue.setLease('1')
  for (const letter of 'abc') type(letter)
  // Without a lease the next letter stays in the queue, while the three writes before it are still
  // on their way. Closing waits for their answers and leaves out the one that was accepted.
  queue.setLease(null)
  type('d')
  const closing = queue.close()
  expect(type('too late')).toBeNull()
  await sent[2]!.refuse(LOST)
  await sent[0]!.accept()
  await sent[1]!.refuse(LOST)
  const unsent = await closing
  expect(unsent.map(entry => 'data' in entry && new TextDecoder().decode(entry.data))).toEqual([
    'b',
    'c',
    'd',
  ])
})

test('a write whose line has broken keeps its place, and waits for the end of the pane', async () => {
  const { queue, type, sent, recoveries } = startQueue()
  queue.setLease('1')
  for (const letter of 'ab') type(letter)
  await sent[0]!.accept()
  // Nobody knows whether this write arrived, so it is neither sent again nor dropped. It is given
  // back with the lease under which it was sent.
  await sent[1]!.refuse('CONNECTION_LOST: Service connection closed.')
  type('c')
  expect(recoveries).toEqual([])
  expect(await queue.close()).toMatchObject([
    { sequence: 2n, unanswered: { leaseEpoch: '1' } },
    { sequence: 3n },
  ])
})

test('what waits for control when the line breaks is given back, too', async () => {
  const { queue, type, recoveries, disconnect } = startQueue()
  type('a')
  disconnect()
  // The same null as above, but with the line down it does not mean that control was denied, so
  // the input is kept.
  await recoveries[0]!.finish(null)
  expect(await queue.close()).toMatchObject([{ sequence: 1n }])
})

test('however often control changes, every byte arrives once and in order', async () => {
  await fc.assert(
    fc.asyncProperty(fc.array(fc.nat(5), { maxLength: 60 }), async steps => {
      let epoch = 1
      let received = ''
      let submitted = ''
      const later = () => new Promise(resolve => setTimeout(resolve))
      const acquire = async () => {
        // The epoch is read after the wait, so a change of control in the meantime is already
        // taken into account.
        await later()
        return String(epoch)
      }
      const queue = new TerminalInputQueue({
        async send(leaseEpoch, data) {
          await Promise.resolve()
          // A write under an outdated lease is refused before its text counts as received, so
          // sending it again cannot double it.
          if (leaseEpoch !== String(epoch)) throw new Error(LOST)
          received += new TextDecoder().decode(data)
          await later()
        },
        acquireLease: acquire,
        recoverLease: acquire,
        isConnected: () => true,
      })
      for (const [index, step] of steps.entries()) {
        // Of the numbers 0 to 5, 0 takes control away, 1 lets time pass and the other four type.
        if (step === 0) {
          epoch++
          queue.setLease(null)
        } else if (step === 1) await later()
        else {
          // The step's index makes each text different, so a lost, doubled or misplaced one shows
          // in the comparison.
          const text = `${index},`
          submitted += text
          queue.submit(new TextEncoder().encode(text))
        }
      }
      // If text were lost for good, this loop would not end and the test would run into its time
      // limit.
      while (received.length < submitted.length) await later()
      expect(received).toBe(submitted)
    }),
    { numRuns: 50 },
  )
})
