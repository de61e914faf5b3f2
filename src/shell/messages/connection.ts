/*
 * Turns a wire that only carries messages into questions with answers. A question gets a number
 * and waits under it in a map until a reply or refusal with that number comes back; what is told
 * expects nothing back. Questions and tellings from the other side go to the services given at
 * construction. Each side counts for itself, so both may use number 1 at once: an answer is looked
 * up only among the questions asked here.
 */
import { errorMessage } from '../../domain/error-message'
import { MessageWire } from './message-wire'

/** What one side does for the other. */
export interface Services {
  /**
   * May return a value or a promise. A throw or a rejection reaches the asker as a refusal.
   */
  answer(channel: string, args: unknown[]): unknown
  hear(channel: string, args: unknown[]): void
}

/** The other side can no longer answer. */
export class DocumentEnded extends Error {}

type Message =
  | ['ask', id: number, channel: string, ...args: unknown[]]
  | ['tell', channel: string, ...args: unknown[]]
  | ['reply', id: number, value: unknown]
  | ['refusal', id: number, reason: string]

interface OpenCall {
  resolve: (value: unknown) => void
  reject: (reason: Error) => void
}

/** One side of the connection between a window's page and the core; both sides can ask and tell. */
export class Connection {
  readonly receive: (data: string | Uint8Array) => void
  readonly #wire: MessageWire
  readonly #services: Services
  readonly #openCalls = new Map<number, OpenCall>()
  #lastId = 0

  constructor(send: (data: string | Uint8Array) => void, services: Services) {
    this.#wire = new MessageWire(send, message => this.#take(message as Message))
    this.#services = services
    this.receive = data => this.#wire.receive(data)
  }

  ask(channel: string, args: unknown[]): Promise<unknown> {
    const id = ++this.#lastId
    return new Promise((resolve, reject) => {
      // Stored before it is posted, so that even an answer that comes during the sending finds it.
      this.#openCalls.set(id, { resolve, reject })
      // The channel is the lane: a later message of the same channel waits behind one whose large
      // arrays are still crossing.
      this.#post(channel, ['ask', id, channel, ...args])
    })
  }

  tell(channel: string, args: unknown[]): void {
    this.#post(channel, ['tell', channel, ...args])
  }

  /**
   * Open questions have no time limit, so without this their callers would wait forever.
   */
  end(reason: string): void {
    for (const { reject } of this.#openCalls.values()) reject(new DocumentEnded(reason))
    this.#openCalls.clear()
  }

  #take(message: Message): void {
    switch (message[0]) {
      case 'ask': {
        const [, id, channel, ...args] = message
        this.#answer(id, channel, args)
        break
      }
      case 'tell': {
        const [, channel, ...args] = message
        this.#services.hear(channel, args)
        break
      }
      case 'reply':
        this.#close(message[1])?.resolve(message[2])
        break
      case 'refusal':
        // Only the text of the error crosses, so its class is lost here.
        this.#close(message[1])?.reject(new Error(message[2]))
    }
  }

  async #answer(id: number, channel: string, args: unknown[]): Promise<void> {
    // A lane for each reply: a large one holds up no other, and the number pairs them in whatever
    // order they arrive.
    const lane = `reply ${id}`
    try {
      // Packing happens inside the try as well, so a value that JSON cannot write, such as a
      // cyclic one, becomes a refusal.
      this.#post(lane, ['reply', id, await this.#services.answer(channel, args)])
    } catch (error) {
      this.#post(lane, ['refusal', id, errorMessage(error)])
    }
  }

  /**
   * Removes the call as it hands it out; a second answer, or one after the end, finds nothing and
   * is dropped.
   */
  #close(id: number): OpenCall | undefined {
    const call = this.#openCalls.get(id)
    this.#openCalls.delete(id)
    return call
  }

  #post(lane: string, message: Message): void {
    this.#wire.post(lane, message)
  }
}
