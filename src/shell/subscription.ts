/** Ends one subscription; a second call does nothing. */
export type Off = () => void

/** Subscribes a listener to an event that carries a value. */
export type On<Value = void> = (listener: (value: Value) => void) => Off

export interface Event<Value> {
  on: On<Value>
  emit(value: Value): void
}

export function createEvent<Value = void>(): Event<Value> {
  const subscriptions = new Set<{ listener: (value: Value) => void }>()
  return {
    on(listener) {
      // The same function may listen twice, and each Off ends its own subscription.
      const subscription = { listener }
      subscriptions.add(subscription)
      return () => subscriptions.delete(subscription)
    },
    emit(value) {
      for (const { listener } of [...subscriptions]) listener(value)
    },
  }
}

/** An event whose values wait for the first listener. */
export function createPatientEvent<Value>(): Event<Value> {
  const event = createEvent<Value>()
  let waiting: Value[] | undefined = []
  return {
    on(listener) {
      const off = event.on(listener)
      const values = waiting ?? []
      waiting = undefined
      values.forEach(event.emit)
      return off
    },
    emit(value) {
      if (waiting) waiting.push(value)
      else event.emit(value)
    },
  }
}

/** Turns something on for as long as anybody holds it. Each hold ends with the function that it gives. */
export function createHold(turn: (on: boolean) => void): () => Off {
  const holds = new Set<symbol>()
  return () => {
    const hold = Symbol()
    holds.add(hold)
    if (holds.size === 1) turn(true)
    return () => {
      if (holds.delete(hold) && holds.size === 0) turn(false)
    }
  }
}
