import { isConnectionLostError, isControlLeaseError } from '../../../../domain/service/service-failures'

/** What the queue needs of its pane. A lease is named by its epoch; null stands for none. */
interface InputTarget {
  /** `sequence` counts the bytes of the pane's input up to and with these. */
  send(leaseEpoch: string, data: Uint8Array, sequence: bigint, terminalId: string | undefined): Promise<void>
  acquireLease(): Promise<string | null>
  /** Also told of actions that have failed, and of input that was refused because too much waits already. */
  recoverLease(error: unknown): Promise<string | null>
  isConnected(): boolean
}

/** Something that must happen between two writes, such as the paste of an image. */
export type InputAction = (leaseEpoch: string) => Promise<void>

export type UnsentInput = readonly (Omit<Write, 'order'> | InputAction)[]

const MAX_PENDING_INPUT_BYTES = 4 * 1024 * 1024
const MAX_INPUT_WRITE_BYTES = 256 * 1024
const MAX_INPUT_WRITES_IN_FLIGHT = 16

interface Write {
  order: number
  data: Uint8Array
  sequence: bigint
  /** The terminal for which it was typed, if one has been seen. */
  terminalId: string | undefined
  /** For a write that may have arrived all the same: the lease under which it was sent, and what was heard instead. */
  unanswered?: { leaseEpoch: string; failure: unknown }
}

/**
 * The input of one pane on its way to the service, in order and without loss. What is refused because another client
 * took control waits until control is back, and then goes first.
 */
export class TerminalInputQueue {
  readonly #target: InputTarget
  #leaseEpoch: string | null = null
  #waiting: (Write | InputAction)[] = []
  #refused: Write[] = []
  #inFlight = 0
  /** Of all writes that wait, are on their way or were refused. */
  #unsentBytes = 0
  #nextOrder = 0
  #sequence = 0n
  #isActing = false
  #isRecovering = false
  /** Why control has to be recovered once nothing is on its way any more. */
  #failure: { error: unknown } | undefined
  #tellUnsent: ((unsent: UnsentInput) => void) | undefined

  constructor(target: InputTarget) {
    this.#target = target
  }

  /** The count of bytes up to the end of this input, or null when nothing was taken. */
  submit(data: Uint8Array, terminalId?: string): bigint | null {
    if (this.#isClosed || data.length === 0) return null
    if (this.#unsentBytes + data.length > MAX_PENDING_INPUT_BYTES) {
      const reason = 'Terminal input buffer is full. Wait for the connection before entering more text.'
      this.#target.recoverLease(new Error(reason)).catch(() => {})
      return null
    }
    for (let start = 0; start < data.length; start += MAX_INPUT_WRITE_BYTES) {
      const piece = data.subarray(start, start + MAX_INPUT_WRITE_BYTES)
      this.#sequence += BigInt(piece.length)
      this.#waiting.push({ order: this.#nextOrder++, data: piece, sequence: this.#sequence, terminalId })
    }
    this.#unsentBytes += data.length
    this.#proceed()
    return this.#sequence
  }

  /** Runs when all earlier input has arrived, and holds back all later input until it has ended. */
  enqueueAction(action: InputAction): void {
    if (this.#isClosed) return
    this.#waiting.push(action)
    this.#proceed()
  }

  /** Without a lease, waiting input takes control back: a part of it may have arrived already. */
  setLease(leaseEpoch: string | null): void {
    this.#leaseEpoch = leaseEpoch
    this.#proceed()
  }

  /** Takes no more input. Answers with what has not arrived, once nothing is on its way any more. */
  close(): Promise<UnsentInput> {
    return new Promise(resolve => {
      this.#tellUnsent = resolve
      this.#proceed()
    })
  }

  #proceed(): void {
    if (this.#isClosed) this.#finish()
    while (this.#waiting.length > 0 && !this.#isClosed && !this.#isRecovering && !this.#isActing) {
      const next = this.#waiting[0]!
      if (this.#leaseEpoch === null) {
        // Writes that are still on their way may need control to be recovered themselves.
        if (this.#inFlight === 0) this.#acquire()
        return
      }
      if (typeof next !== 'function') {
        if (this.#inFlight === MAX_INPUT_WRITES_IN_FLIGHT) return
        this.#send(this.#leaseEpoch, this.#takeWrite(next))
      } else {
        if (this.#inFlight > 0) return
        this.#waiting.shift()
        this.#act(this.#leaseEpoch, next)
      }
    }
  }

  #acquire(): void {
    this.#isRecovering = true
    this.#target.acquireLease().then(
      leaseEpoch => this.#resume(leaseEpoch),
      error => this.#recover(error),
    )
  }

  /** Joins the write with those that directly follow it. */
  #takeWrite(first: Write): Write {
    let size = 0
    let count = 0
    let last = first
    for (const entry of this.#waiting) {
      if (typeof entry === 'function' || entry.terminalId !== first.terminalId) break
      if (size + entry.data.length > MAX_INPUT_WRITE_BYTES) break
      size += entry.data.length
      count++
      last = entry
    }
    const writes = this.#waiting.splice(0, count) as Write[]
    if (count === 1) return first
    const data = new Uint8Array(size)
    let end = 0
    for (const write of writes) {
      data.set(write.data, end)
      end += write.data.length
    }
    return { ...first, data, sequence: last.sequence }
  }

  async #send(leaseEpoch: string, write: Write): Promise<void> {
    this.#inFlight++
    try {
      await this.#target.send(leaseEpoch, write.data, write.sequence, write.terminalId)
      this.#unsentBytes -= write.data.length
    } catch (error) {
      this.#refuse(write, leaseEpoch, error)
    }
    this.#inFlight--
    if (!this.#failure) this.#proceed()
    else if (this.#inFlight === 0) this.#recover(this.#failure.error)
  }

  #refuse(write: Write, leaseEpoch: string, error: unknown): void {
    const wasControlLost = isControlLeaseError(error)
    if (wasControlLost) this.#refused.push(write)
    else if (isConnectionLostError(error))
      this.#refused.push({ ...write, unanswered: { leaseEpoch, failure: error } })
    else this.#unsentBytes -= write.data.length
    if (!this.#failure || !wasControlLost) this.#failure = { error }
    this.#isRecovering = true
    this.#leaseEpoch = null
  }

  async #act(leaseEpoch: string, action: InputAction): Promise<void> {
    this.#isActing = true
    try {
      await action(leaseEpoch)
    } catch (error) {
      if (isControlLeaseError(error)) {
        this.#waiting.unshift(action)
        this.#isRecovering = true
        this.#leaseEpoch = null
        this.#recover(error)
      } else {
        // It fails alone: what was typed behind it has nothing to do with that.
        this.#target.recoverLease(error).catch(() => {})
      }
    }
    this.#isActing = false
    this.#proceed()
  }

  async #recover(error: unknown): Promise<void> {
    this.#failure = undefined
    if (this.#isClosed) this.#finish()
    const isGivenBack = isConnectionLostError(error) || (this.#isClosed && isControlLeaseError(error))
    if (!isGivenBack) this.#resume(await this.#target.recoverLease(error).catch(() => null))
  }

  #resume(leaseEpoch: string | null): void {
    // The pane closes as soon as the page hears of a break, and gives back what it has.
    if (this.#isClosed || !this.#target.isConnected()) return
    this.#isRecovering = false
    this.#leaseEpoch = leaseEpoch
    this.#waiting.unshift(...this.#takeRefused())
    if (leaseEpoch === null) this.#forgetWaiting()
    else this.#proceed()
  }

  #takeRefused(): Write[] {
    return this.#refused.splice(0).sort((one, other) => one.order - other.order)
  }

  get #isClosed(): boolean {
    return this.#tellUnsent !== undefined
  }

  #finish(): void {
    if (this.#inFlight === 0 && !this.#isActing)
      this.#tellUnsent?.([...this.#takeRefused(), ...this.#waiting])
  }

  #forgetWaiting(): void {
    for (const entry of this.#waiting) {
      if (typeof entry !== 'function') this.#unsentBytes -= entry.data.length
    }
    this.#waiting = []
  }
}
